// Groups of geometric constraints. They are only stored: this host has no constraint solver.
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
    static void endEvaluation(XoDbObjectId action);  // notifies the callbacks
};

class XoDbAssocPersSubentIdPE : public XoRxObject {
    XO_CLASS(XoDbAssocPersSubentIdPE)

public:
    // Returns 1 for a block reference, whose parts belong to the entities of its block, and 0 for other objects.
    virtual int nesting(const XoDbObject* object) const;
};

// A node of a constraint group: a geometric constraint, or the geometry that it applies to.
class XoConstraintGroupNode {
public:
    int id = 0;
    std::vector<XoDbFullSubentPath> paths;
    bool isGeometric = false;
};

class XoDbAssoc2dConstraintGroup : public XoDbObject {
    XO_CLASS(XoDbAssoc2dConstraintGroup)

public:
    const XoConstraintGroupNode* node(int id) const;  // null if there is none
    const std::vector<XoConstraintGroupNode>& nodes() const { return m_nodes; }
    // Adds a constraint that keeps a picked part in place. Appends the new nodes: that of the geometry and that of the
    // constraint.
    Volo::ErrorStatus addFixConstraint(const XoDbFullSubentPath& path, XoArray<int>& nodes);
    Volo::ErrorStatus deleteConstraint(int node);  // returns NotApplicable for other nodes

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    std::vector<XoConstraintGroupNode> m_nodes;
    int32_t m_lastNode = 0;
};

// Returns the constraint group of a space, which is stored in the extension dictionary of its block. Returns null if
// there is none and it should not be created.
XoDbObjectId xodbConstraintGroupId(XoDbObjectId space, bool makeIfMissing);
