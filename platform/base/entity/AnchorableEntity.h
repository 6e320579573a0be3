// A product entity that can have an anchor, which ties its position to another object.
//
// The anchor is a separate object that the entity owns. While the entity is not in a drawing, neither is its anchor.
// clone and copyFrom also copy the anchor. Erasing the entity doesn't erase the anchor.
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
    XoDbObjectId anchorId() const { return m_anchorId; }  // null without an anchor or outside a drawing

    // Replaces the current anchor and moves the entity to the new anchor's position. Returns NotApplicable if this kind
    // of entity cannot be anchored, and InvalidInput if the anchor's host itself follows this entity.
    Volo::ErrorStatus setAnchor(std::unique_ptr<ZelDbAnchor> anchor);
    Volo::ErrorStatus checkAnchor(const ZelDbAnchor* anchor) const;  // returns Ok if setAnchor would not refuse it
    // Removes the anchor, if there is one. The entity keeps its position.
    Volo::ErrorStatus releaseAnchor();

    // Opens the anchor for read, or returns null if there is none. Calls can be nested. Each successful call needs a
    // call of closeAnchor; ZelOpenedAnchor takes care of that. The entity's other functions can be used in between.
    ZelDbAnchor* openAnchor() const;
    void closeAnchor() const;

    // Moves the entity to its anchor's position. With `redraw`, it is redrawn even if it doesn't move.
    Volo::ErrorStatus updateFromAnchor(bool redraw = false);
    // Moves the entity to the position of the given anchor, which must be open for write.
    Volo::ErrorStatus applyAnchor(ZelDbAnchor& anchor);
    // Makes the anchor discard the data that it derived from its former host. Call it after changing the anchor's host.
    Volo::ErrorStatus refreshAnchor();

    // An anchored entity stays on its host. The anchor's new position there is calculated from the point.
    Volo::ErrorStatus setLocation(const XoGePoint3d& location) override;
    Volo::ErrorStatus transformedCopy(const XoGeMatrix3d& matrix, XoDbEntity*& copy) const override;
    void follow(XoDbObjectId cause) override;
    void draw(ZelStreamVolo& stream) override;  // also draws the anchor's graphics, such as a leader

    // The box that anchors use to align the entity, in its own coordinates. It doesn't depend on the current view.
    virtual XoDbExtents anchoredExtents() const;
    // Resizes the entity so that anchoredExtents gets this size. Where a component is 0, the size is kept. The default
    // does nothing and returns Ok.
    virtual Volo::ErrorStatus fitToSize(const XoGeVector3d& size);
    // By default, returns the line along the entity's X axis through the middle of its base.
    std::unique_ptr<XoGeCurve3d> getCurve() const override;
    bool hasEdgeOnCurve() const override { return false; }
    Volo::ErrorStatus copyFrom(const XoRxObject* other) override;

protected:
    // The anchor is updated at the end of the command, because the same command can also move the host.
    Volo::ErrorStatus subTransformBy(const XoGeMatrix3d& matrix) override;
    // Return the box around what `draw` draws, or by default around what the entity's representations draw. The box and
    // the direction are in own coordinates.
    XoDbExtents extentsSeenFrom(const XoGeVector3d& toViewer) const;
    XoDbExtents extentsSeenFrom(const XoGeVector3d& toViewer, const ZelDispItem::Graphics& draw) const;
    // Returns the box seen from above, with the height of the model, since bodies are flat in the plan.
    XoDbExtents extentsWithHeight(const ZelDispItem::Graphics& draw) const;
    // Replaces the zero components of `size` by those of `present`, for fitToSize.
    static XoGeVector3d sizeOrPresent(const XoGeVector3d& size, const XoGeVector3d& present);
    static bool isSize(const XoGeVector3d& size);  // positive and finite in all directions

    void subAppended() override;
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    Volo::ErrorStatus adoptAnchor(std::unique_ptr<ZelDbAnchor> anchor);
    void queueAnchorUpdate() const;
    void reportAsHeld() const;  // when the command ends

    XoDbObjectId m_anchorId;
    std::unique_ptr<ZelDbAnchor> m_freeAnchor;  // the anchor while the entity is not in a drawing
    mutable ZelDbAnchor* m_openAnchor = nullptr;
    mutable int m_openCount = 0;
};

// Opens the anchor of an entity until the end of the scope. The pointer is null if the entity has no anchor of the
// class or if the anchor cannot be opened in the mode.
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
