// A product entity that can carry an anchor, which ties its place to another object.
//
// The anchor is an object of its own that the entity owns. While the entity is outside a drawing, so is its anchor.
// Clones and copyFrom get their own copy of it, and erasing the entity leaves it readable.
#pragma once

#include "base/entity/DbEntity.h"

class ZelDbAnchor;

class ZelDbAnchorableEntity : public ZelDbEntity {
    XO_CLASS(ZelDbAnchorableEntity)

public:
    ZelDbAnchorableEntity();
    ~ZelDbAnchorableEntity() override;

    virtual bool canBeAnchored() const { return true; }
    bool isAnchored() const { return m_freeAnchor || !m_anchorId.isNull(); }
    XoDbObjectId anchorId() const { return m_anchorId; }  // null without an anchor, and outside a drawing

    // Replaces the present anchor and places the entity at once. Returns NotApplicable if it cannot be anchored,
    // and InvalidInput if the host follows this entity.
    Volo::ErrorStatus setAnchor(std::unique_ptr<ZelDbAnchor> anchor);
    // Removes the anchor, if there is one. The entity stays where it is.
    Volo::ErrorStatus releaseAnchor();

    // Opens the anchor for read; returns null without one. Calls nest, and each that succeeds is paired with
    // closeAnchor. The entity's other functions may be used in between. ZelOpenedAnchor does the pairing.
    ZelDbAnchor* openAnchor() const;
    void closeAnchor() const;

    // Places the entity where its anchor says. With `redraw` it is drawn again even if it did not move.
    Volo::ErrorStatus updateFromAnchor(bool redraw = false);
    // The same with the given anchor, which must be writable.
    Volo::ErrorStatus applyAnchor(ZelDbAnchor& anchor);
    // Lets the anchor drop what it knows of its former host. Call it after giving the anchor another host.
    Volo::ErrorStatus refreshAnchor();

    // An anchored entity keeps its host, and the anchor works out its new position from the point.
    Volo::ErrorStatus setLocation(const XoGePoint3d& location) override;
    // The anchor works out its new position at the end of the command, when the host has been moved too or not at all.
    Volo::ErrorStatus transformBy(const XoGeMatrix3d& matrix) override;
    void follow(XoDbObjectId cause) override;
    void draw(ZelStreamVolo& stream) override;  // with what the anchor adds, such as a leader

    // The box by which anchors align the entity, in own coordinates. It does not depend on the current view.
    virtual XoDbExtents anchoredExtents() const;
    // Gives that box the size. A zero component leaves that direction as it is. By default nothing changes.
    virtual Volo::ErrorStatus fitToSize(const XoGeVector3d& size);
    // By default the line along the entity's X axis through the middle of its base.
    std::unique_ptr<XoGeCurve3d> getCurve() const override;
    Volo::ErrorStatus copyFrom(const XoRxObject* other) override;

protected:
    XoDbExtents extentsSeenFrom(const XoGeVector3d& toViewer) const;  // both in own coordinates
    static XoGeVector3d sizeOrPresent(const XoGeVector3d& size, const XoGeVector3d& present);  // for fitToSize

    void subAppended() override;
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    Volo::ErrorStatus adoptAnchor(std::unique_ptr<ZelDbAnchor> anchor);
    void queueAnchorUpdate() const;

    XoDbObjectId m_anchorId;
    std::unique_ptr<ZelDbAnchor> m_freeAnchor;  // while the entity is outside a drawing
    mutable ZelDbAnchor* m_openAnchor = nullptr;
    mutable int m_openCount = 0;
};

// The anchor of an entity, open for the length of a scope. It is null if the entity has no anchor of that class, or if
// it cannot be opened in that mode.
//
//   if (const ZelOpenedAnchor<ZelDbNodeAnchor> anchor(*entity, XoDb::OpenMode::ForWrite); anchor) ...
template <class Anchor = ZelDbAnchor>
class ZelOpenedAnchor {
public:
    explicit ZelOpenedAnchor(const ZelDbAnchorableEntity& entity, XoDb::OpenMode mode = XoDb::OpenMode::ForRead)
        : m_entity(entity), m_opened(entity.openAnchor()), m_anchor(xoCast<Anchor>(m_opened)) {
        const bool needsUpgrade = m_anchor && mode == XoDb::OpenMode::ForWrite && !m_anchor->isWritable();
        if (needsUpgrade && m_anchor->upgradeOpen() != Volo::ErrorStatus::Ok)
            m_anchor = nullptr;
    }
    ~ZelOpenedAnchor() {
        if (m_opened)
            m_entity.closeAnchor();
    }
    ZelOpenedAnchor(const ZelOpenedAnchor&) = delete;
    ZelOpenedAnchor& operator=(const ZelOpenedAnchor&) = delete;

    explicit operator bool() const { return m_anchor != nullptr; }
    Anchor* operator->() const { return m_anchor; }
    Anchor& operator*() const { return *m_anchor; }
    Anchor* get() const { return m_anchor; }

private:
    const ZelDbAnchorableEntity& m_entity;
    ZelDbAnchor* m_opened;
    Anchor* m_anchor;
};
