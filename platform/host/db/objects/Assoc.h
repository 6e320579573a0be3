// Geometric constraints as plain lists: they are kept, nothing is solved.
#pragma once

#include <vector>

#include "host/db/Object.h"
#include "host/db/SubentityPath.h"
#include "host/rx/ReactorList.h"

class XoDbAssocEvaluationCallback : public XoListedReactor {
public:
    virtual ~XoDbAssocEvaluationCallback();
    virtual void evaluationEnded(XoDbObjectId /*action*/) {}
};

struct XoDbAssocManager {
    static void addGlobalEvaluationCallback(XoDbAssocEvaluationCallback* callback, int order);
    static void removeGlobalEvaluationCallback(XoDbAssocEvaluationCallback* callback);
    static void endEvaluation(XoDbObjectId action);  // tells the callbacks
};

class XoDbAssocPersSubentIdPE : public XoRxObject {
    XO_CLASS(XoDbAssocPersSubentIdPE)

public:
    // 1 when a picked part belongs to an object inside this one, as in a block reference.
    virtual int nesting(const XoDbObject* object) const;
};

// A node of a constraint group. Geometric constraints are the kind that can be deleted.
class XoConstraintGroupNode {
public:
    int id = 0;
    std::vector<XoDbFullSubentPath> paths;
    bool isGeometric = false;
};

class XoDbAssoc2dConstraintGroup : public XoDbObject {
    XO_CLASS(XoDbAssoc2dConstraintGroup)

public:
    const XoConstraintGroupNode* node(int id) const;  // null without it
    const std::vector<XoConstraintGroupNode>& nodes() const { return m_nodes; }
    // Holds a picked part where it is: answers the nodes made, that of the geometry and the constraint.
    Volo::ErrorStatus addFixConstraint(const XoDbFullSubentPath& path, XoArray<int>& nodes);
    Volo::ErrorStatus deleteConstraint(int node);  // NotApplicable unless it is a geometric constraint

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    std::vector<XoConstraintGroupNode> m_nodes;
    int32_t m_lastNode = 0;
};

// The group of a space's XY plane, in the extension dictionary of its block; null without one that isn't to be made.
XoDbObjectId xodbConstraintGroupId(XoDbObjectId space, bool makeIfMissing);
