// The edit of a block's or a reference's objects in another place: an object of the drawing, so undo and files keep it.
#pragma once

#include <memory>
#include <vector>

#include "host/db/Object.h"

class XoDbWorkSetIterator;

class XoDbLongTransaction : public XoDbObject {
    XO_CLASS(XoDbLongTransaction)

public:
    enum Type : int { kSameDrawing = 0, kExternalReference = 1 };

    int type() const { return m_type; }
    XoDbObjectId originBlock() const { return m_originBlock; }
    XoDbObjectId destinationBlock() const { return m_destinationBlock; }
    XoDbObjectId throughReference() const { return m_throughReference; }  // shows the origin block there; may be null
    // The transform from the origin block to the destination, as it was at the check-out.
    const XoGeMatrix3d& placement() const { return m_transform; }
    // The objects other than entities and blocks that the check-out copied, such as styles.
    const XoDbObjectIdArray& copiedDefinitions() const { return m_definitions; }
    // The factor by which an application has scaled the sizes of the copies; 1 until one sets it.
    double sizeFactor() const { return m_sizeFactor; }
    Volo::ErrorStatus setSizeFactor(double factor);

    bool workSetHas(XoDbObjectId id, bool includeRemoved = false) const;
    Volo::ErrorStatus addToWorkSet(XoDbObjectId id);
    Volo::ErrorStatus removeFromWorkSet(XoDbObjectId id);
    // Objects made in the destination block since the check-out belong to it by themselves; erased ones count as
    // removed. Secondary members lie in blocks that came along. The caller owns it.
    XoDbWorkSetIterator* workSet(bool includeRemoved = false, bool includeSecondary = false) const;

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;
    Volo::ErrorStatus subErase(bool erasing) override;
    void subRestored() override { markOriginals(!isErased()); }

private:
    friend class XoDbWorkSetIterator;
    friend class XoApLongTransactionManager;
    struct Member {
        XoDbObjectId id, origin;  // origin null: made during the edit
        bool isRemoved = false, isSecondary = false;
    };
    void markOriginals(bool areCheckedOut) const;  // while a copy is edited the original isn't drawn
    const Member* find(XoDbObjectId id) const;
    bool joinedLater(XoDbObjectId id) const;

    std::vector<Member> m_members;
    std::vector<std::pair<XoDbObjectId, XoDbObjectId>> m_blocks;  // that came along, with their originals
    XoDbObjectIdArray m_definitions;
    double m_sizeFactor = 1;
    XoDbObjectId m_originBlock, m_destinationBlock, m_throughReference;
    XoGeMatrix3d m_transform;      // from the origin block to the destination
    int64_t m_firstNewHandle = 0;  // objects from here on were made during the edit
    int32_t m_type = kSameDrawing;
};

// The transaction that is going on in the drawing, null without one.
XoDbObjectId xodbCurrentLongTransaction(const XoDbDatabase& database);

class XoDbWorkSetIterator {
public:
    bool done() const { return m_at >= m_members.size(); }
    void step() { ++m_at; }
    XoDbObjectId id() const { return m_members[m_at].id; }
    XoDbObjectId originId() const { return m_members[m_at].origin; }
    bool isRemoved() const { return m_members[m_at].isRemoved; }
    bool isSecondary() const { return m_members[m_at].isSecondary; }

private:
    friend class XoDbLongTransaction;
    std::vector<XoDbLongTransaction::Member> m_members;
    size_t m_at = 0;
};
