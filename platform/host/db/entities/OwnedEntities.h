// Entities that belong to another entity, such as the vertices of an XoDb2dPolyline or the attributes of a block
// reference. They are added to a drawing together with their owner, followed by a sequence end.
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

    // Takes ownership of the entity. If the owner is in a drawing, the entity is added to it and stays open for write,
    // and `id` receives its id.
    Volo::ErrorStatus append(XoDbEntity& owner, XoDbEntity* entity, XoDbObjectId* id = nullptr);
    void placeIn(XoDbEntity& owner);  // call from the owner's subAppended
    // Skips erased entities and those that can't be opened.
    void forEach(XoDb::OpenMode mode, const std::function<void(XoDbEntity&)>& call) const;
    void cloneFrom(const XoDbOwnedEntities& other);  // the copies are outside a drawing
    // Erases the owner's entities and gives it copies of the other ones.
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
