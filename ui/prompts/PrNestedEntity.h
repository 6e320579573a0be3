// Asks for one entity, which may be inside a block reference or an external reference or, if picked through a viewport
// of a sheet, in model space.
#pragma once

#include "host/ge/Matrix3d.h"
#include "ui/prompts/PrEntity.h"

struct resbuf;

class ZelUiPrNestedEntity : public ZelUiPrEntity {
public:
    enum NestingKind : int32_t { kNotNested = 0, kNested = 1, kInOtherDrawing = 2 };
    using ZelUiPrEntity::ZelUiPrEntity;

    // For an attribute or a vertex, takes the entity that it belongs to. If block references are allowed, takes the
    // outermost one around the pick. Asks again after a miss or a wrong class; returns Cancelled if the object can't be
    // used for another reason.
    int go() override;
    void rolloverFilter(const XoDbFullSubentPath& underCursor, XoDbFullSubentPath& highlight) override;

    void setChooseLevel(bool on) { m_choosesLevel = on; }  // asks which of the nested objects is meant
    void setThroughViewports(bool on) { m_seesThroughViewports = on; }
    // On by default; only accepts objects that a long transaction has checked out.
    bool workSetOnly() const { return m_isWorkSetOnly; }
    Volo::ErrorStatus setWorkSetOnly(bool on);

    // --- The picked object ---
    const XoDbObjectIdArray& containers() const { return m_containers; }  // block references, outermost first
    const XoGeMatrix3d& blockToWorld() const { return m_blockToWorld; }   // from the block that contains the object
    const XoGeMatrix3d& worldToBlock() const { return m_worldToBlock; }
    bool hasViewport() const { return !m_viewport.isNull(); }
    XoDbObjectId viewport() const { return m_viewport; }  // through which the object was picked
    int32_t nestingKind() const;
    int64_t marker() const { return m_marker; }  // identifies the part that was hit
    bool allowsBlockReferences() const;

    // `names` is the host's list, innermost first. With setThroughViewports, a viewport at its end is stored as the
    // picked viewport instead.
    void setContainersFromList(const resbuf* names, XoDbObjectIdArray& containers);

private:
    struct Pick {
        XoDbObjectId id;
        XoDbObjectIdArray containers;
    };
    Volo::ErrorStatus resolve(Pick& pick) const;  // prints a message for WrongClass
    static bool chooseLevel(Pick& pick);

    bool m_choosesLevel = false, m_seesThroughViewports = false, m_isWorkSetOnly = true;
    XoDbObjectIdArray m_containers;
    XoGeMatrix3d m_blockToWorld, m_worldToBlock;
    int64_t m_marker = 0;
    XoDbObjectId m_viewport;
};

// Returns the entity that an attribute or a vertex belongs to; for all others, the entity itself.
XoDbObjectId zelWholeEntity(XoDbObjectId id);
