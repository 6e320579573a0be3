// Reactors that are notified before and after each prompt, and filters for the objects that the user selects.
#pragma once

#include "host/db/EntityName.h"
#include "host/db/ObjectId.h"
#include "host/ge/Matrix3d.h"
#include "host/ge/PointsAndVectors.h"
#include "host/rx/ErrorStatus.h"
#include "host/rx/ReactorList.h"

class XoApDocument;
class XoDbFullSubentPath;

// `status` is the XoResult that the input function returns. For XoResult::Keyword, `keyword` is the global name.
class XoEdInputContextReactor : public XoListedReactor {
public:
    virtual ~XoEdInputContextReactor() = default;

    virtual void beginPoint(const XoGePoint3d* /*basePoint*/, const wchar_t* /*prompt*/) {}
    virtual void endPoint(int /*status*/, const XoGePoint3d& /*ucsPoint*/, const wchar_t* /*keyword*/) {}
    virtual void beginKeyword(const wchar_t* /*prompt*/) {}
    virtual void endKeyword(int /*status*/, const wchar_t* /*keyword*/) {}
    virtual void beginSelection(const wchar_t* /*mode*/) {}
    virtual void endSelection(int /*status*/, const XoDbObjectIdArray& /*ids*/) {}
    virtual void beginNestedPick(const wchar_t* /*prompt*/) {}
    virtual void endNestedPick(int /*status*/, XoDbObjectId /*entity*/, const XoGePoint3d& /*ucsPoint*/,
                               const XoGeMatrix3d& /*blockToWorld*/, const wchar_t* /*keyword*/) {}
    virtual void beginQuiescent() {}
};

// Lets a filter change the objects that are about to be added to a selection or removed from it. An index refers to the
// list of ids that the filter gets, and stays valid when other objects are removed.
class XoEdSelectionService {
public:
    virtual ~XoEdSelectionService() = default;
    virtual Volo::ErrorStatus remove(int index) = 0;
    // The entity and its containers, innermost first.
    virtual XoArray<XoDbEntityName> nestedNames(int index) const = 0;
    virtual Volo::ErrorStatus setHighlightPath(int index, const XoDbFullSubentPath& path) = 0;
    virtual XoDbObjectId viewport(int index) const = 0;  // Null unless it was selected through a layout viewport.
};
XoDbObjectId xoedGetSelectionServiceVportId(const XoEdSelectionService& service, int index);

class XoEdSSGetFilter : public XoEdInputContextReactor {
public:
    enum Flags : int { kSinglePick = 1, kNested = 4, kPickfirst = 32 };

    virtual void addFilter(int /*flags*/, XoEdSelectionService& /*service*/, const XoDbObjectIdArray& /*current*/,
                           const XoDbObjectIdArray& /*added*/) {}
    virtual void removeFilter(int /*flags*/, XoEdSelectionService& /*service*/, const XoDbObjectIdArray& /*current*/,
                              const XoDbObjectIdArray& /*removed*/) {}
    // `highlight` is the path to highlight. A filter can change it, or empty it to highlight nothing.
    virtual void rolloverFilter(const XoDbFullSubentPath& /*underCursor*/, XoDbFullSubentPath& /*highlight*/) {}
};

// `kinds`: 15 stands for all four of point, keyword, selection and nested input.
bool addSSgetFilterInputContextReactor(XoApDocument* document, XoEdSSGetFilter* filter, int kinds = 15);
bool removeSSgetFilterInputContextReactor(XoApDocument* document, XoEdSSGetFilter* filter);
