// Notices around each question, and filters that decide what a selection takes.
#pragma once

#include "host/db/EntityName.h"
#include "host/db/ObjectId.h"
#include "host/ge/Matrix3d.h"
#include "host/ge/PointsAndVectors.h"
#include "host/rx/ErrorStatus.h"
#include "host/rx/ReactorList.h"

class XoApDocument;
class XoDbFullSubentPath;

// A keyword answer has status -5005 and the global keyword; `status` is what the input function answers.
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

// What a filter may do with the batch of objects that a selection is about to take or drop. Indices count the new ids;
// removals never shift them.
class XoEdSelectionService {
public:
    virtual ~XoEdSelectionService() = default;
    virtual Volo::ErrorStatus remove(int index) = 0;
    virtual XoArray<XoDbEntityName> nestedNames(int index) const = 0;  // innermost first, the entity itself included
    virtual Volo::ErrorStatus setHighlightPath(int index, const XoDbFullSubentPath& path) = 0;
    virtual XoDbObjectId viewport(int index) const = 0;  // null outside a layout viewport
};
// The viewport of the object that the running filter call is about.
XoDbObjectId xoedGetSelectionServiceVportId(const XoEdSelectionService& service, int index);

class XoEdSSGetFilter : public XoEdInputContextReactor {
public:
    enum Flags : int { kSinglePick = 1, kNested = 4, kPickfirst = 32 };

    virtual void addFilter(int /*flags*/, XoEdSelectionService& /*service*/, const XoDbObjectIdArray& /*current*/,
                           const XoDbObjectIdArray& /*added*/) {}
    virtual void removeFilter(int /*flags*/, XoEdSelectionService& /*service*/, const XoDbObjectIdArray& /*current*/,
                              const XoDbObjectIdArray& /*removed*/) {}
    // The object under the cursor, and the path to highlight, which may be emptied.
    virtual void rolloverFilter(const XoDbFullSubentPath& /*underCursor*/, XoDbFullSubentPath& /*highlight*/) {}
};

// `kinds`: 15 stands for all four of point, keyword, selection and nested input.
bool addSSgetFilterInputContextReactor(XoApDocument* document, XoEdSSGetFilter* filter, int kinds = 15);
bool removeSSgetFilterInputContextReactor(XoApDocument* document, XoEdSSGetFilter* filter);
