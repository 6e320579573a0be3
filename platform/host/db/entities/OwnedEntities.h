// Entities that belong to another one: vertices of the old kinds of polylines, attributes of block references. While
// the owner is outside a drawing they are too; with it they get a place, and a sequence end follows the last one.
#pragma once

#include "host/db/OpenObject.h"
#include "host/db/entities/Entity.h"

class XoDbSequenceEnd : public XoDbEntity {
    XO_CLASS(XoDbSequenceEnd)
};

class XoDbOwnedEntities {
public:
    XoDbOwnedEntities();
    XoDbOwnedEntities(XoDbOwnedEntities&&) noexcept;
    XoDbOwnedEntities& operator=(XoDbOwnedEntities&&) noexcept;
    ~XoDbOwnedEntities();

    int count() const { return static_cast<int>(m_loose.size() + m_ids.size()); }
    const XoDbObjectIdArray& ids() const { return m_ids; }  // empty outside a drawing
    XoDbObjectId sequenceEndId() const { return m_sequenceEnd; }
    XoDbObjectIdArray idsWithEnd() const;

    // Takes the entity over. In a drawing it stays open for write, and `id` becomes its own.
    Volo::ErrorStatus append(XoDbEntity& owner, XoDbEntity* entity, XoDbObjectId* id = nullptr);
    void placeIn(XoDbEntity& owner);  // from the owner's subAppended
    // Passes over erased ones and those that can't be opened.
    void forEach(XoDb::OpenMode mode, const std::function<void(XoDbEntity&)>& call) const;
    void cloneFrom(const XoDbOwnedEntities& other);  // copies outside a drawing
    // Gives the owner copies of what another one has, in place of its own.
    void replaceFrom(XoDbEntity& owner, const XoDbOwnedEntities& other);
    void clear();

    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer);

private:
    void addSequenceEnd(XoDbEntity& owner);

    std::vector<std::unique_ptr<XoDbEntity>> m_loose;
    XoDbObjectIdArray m_ids;
    XoDbObjectId m_sequenceEnd;
};
