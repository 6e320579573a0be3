// Asks for one entity, also inside block references, external references and, through the viewports of a sheet, in the
// model.
#pragma once

#include "host/ge/Matrix3d.h"
#include "ui/prompts/PrEntity.h"

struct resbuf;

class ZelUiPrNestedEntity : public ZelUiPrEntity {
public:
    enum NestingKind : int32_t { kNotNested = 0, kNested = 1, kInOtherDrawing = 2 };
    using ZelUiPrEntity::ZelUiPrEntity;

    // Attributes and vertices stand for what they belong to. When block references are wanted, the outermost one around
    // the pick is taken; else the classes decide. Objects that can't be used for other reasons end it.
    int go() override;
    void rolloverFilter(const XoDbFullSubentPath& underCursor, XoDbFullSubentPath& highlight) override;

    void setChooseLevel(bool on) { m_choosesLevel = on; }  // the user says which of the nested objects he means
    void setThroughViewports(bool on) { m_seesThroughViewports = on; }
    bool workSetOnly() const { return m_isWorkSetOnly; }  // on at first: only what a long transaction has checked out
    Volo::ErrorStatus setWorkSetOnly(bool on);

    // --- Of the pick ---
    const XoDbObjectIdArray& containers() const { return m_containers; }  // block references, outermost first
    const XoGeMatrix3d& blockToWorld() const { return m_blockToWorld; }   // from the block that holds the object
    const XoGeMatrix3d& worldToBlock() const { return m_worldToBlock; }
    bool hasViewport() const { return !m_viewport.isNull(); }
    XoDbObjectId viewport() const { return m_viewport; }  // picked through
    int32_t nestingKind() const;
    int64_t marker() const { return m_marker; }  // of the part that was hit
    bool allowsBlockReferences() const;

    // Names as the host gives them, innermost first. A viewport at their end is told apart.
    void setContainersFromList(const resbuf* names, XoDbObjectIdArray& containers);

private:
    struct Pick {
        XoDbObjectId id;
        XoDbObjectIdArray containers;
    };
    Volo::ErrorStatus resolve(Pick& pick) const;  // WrongClass is told to the user
    static bool chooseLevel(Pick& pick);

    bool m_choosesLevel = false, m_seesThroughViewports = false, m_isWorkSetOnly = true;
    XoDbObjectIdArray m_containers;
    XoGeMatrix3d m_blockToWorld, m_worldToBlock;
    int64_t m_marker = 0;
    XoDbObjectId m_viewport;
};

// The entity that an attribute or a vertex belongs to; others belong to themselves.
XoDbObjectId zelWholeEntity(XoDbObjectId id);
