// Offers the faces of product entities to the host's search for a dynamic UCS. Each document has one filter.
//
// The nearest hit of a search is kept in the drawing's ZelDynamicUcs until the host asks for its face.
#pragma once

#include "host/ed/input/InputPoint.h"

class ZelEdDynamicUCSSubSelectFilter : public XoEdSubSelectFilter {
public:
    static constexpr uint32_t kFaceSearch = 0x80;  // Without this flag, a hit test is the host's test for hatches.

    explicit ZelEdDynamicUCSSubSelectFilter(XoApDocument* document) : m_document(document) {}

    bool servesClass(const XoRxClass* entityClass) const override;
    // Returns false between commands, and if the same ray has already hit a nearer face.
    bool hitTest(XoDbEntity* entity, uint32_t flags, const XoGePoint3d& from, const XoGeVector3d& direction) override;
    // Appends the recorded face, numbered as by ZelSubentityPicker, and ends the search. Returns KeyNotFound if the
    // recorded face belongs to another entity.
    Volo::ErrorStatus selectSubentities(XoDbEntity* entity, const XoGePoint3d& from, const XoGeVector3d& direction,
                                        XoArray<XoDbFullSubentPath>& paths) override;

private:
    bool isIdle() const;

    XoApDocument* m_document;
};
