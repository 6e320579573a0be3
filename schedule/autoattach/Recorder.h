// While "ZELPSDAUTOATTACH" is on, records the entities and property set definitions that a command adds, or changes in
// a way that affects which sets apply. At the end of the command they are passed to autoAttachPropertySets.
#pragma once

#include <map>
#include <unordered_map>
#include <unordered_set>

#include "base/properties/PsdFilters.h"
#include "host/db/Reactors.h"

class XoDbIdMapping;
class ZelDbEntity;

class ZelPsdAutoAttachObjectsRecorder : public XoDbDatabaseReactor {
    XO_CLASS(ZelPsdAutoAttachObjectsRecorder)

public:
    explicit ZelPsdAutoAttachObjectsRecorder(XoDbDatabase* database);  // which may be null

    const XoDbObjectIdArray& entities() const { return m_entities.ids; }
    const XoDbObjectIdArray& definitions() const { return m_definitions.ids; }
    void clearEntities();
    void clearDefinitions();
    void forgetDefinitionsThatCameAlong(const XoDbIdMapping& copies);

    void setSuspended(bool isSuspended) { m_isSuspended = isSuspended; }
    void readAutoAttachVariable();

    void objectAppended(XoDbDatabase* database, const XoDbObject* object) override;
    void objectOpenedForModify(XoDbDatabase* database, const XoDbObject* object) override;
    void objectModified(XoDbDatabase* database, const XoDbObject* object) override;

private:
    // Each id once, in the order of recording.
    struct IdList {
        XoDbObjectIdArray ids;
        std::unordered_set<XoDbObjectId> listed;
        void add(XoDbObjectId id);
    };
    enum class Variable { Unknown, Off, On };

    bool isRecording(const XoDbDatabase* database, const XoDbObject* object);
    void recordNewObject(const XoDbObject& object);
    void snapshotBeforeChange(const XoDbObject& object);
    void recordChangedObject(const XoDbObject& object);
    void recordChangedDefinition(const ZelDbPropertySetDef& definition);
    void recordChangedEntity(const ZelDbEntity& entity);
    void recordChangedStyle(const ZelDbStyle& style);
    void recordEntityOrContainers(XoDbObjectIdArray queue);
    bool haveClassificationsChanged(XoDbObjectId id, const ZelClassificationArray* present) const;

    XoDbDatabase* m_database;
    IdList m_entities, m_definitions;
    // The state of objects when they were last opened for a change.
    std::unordered_map<XoDbObjectId, const XoRxClass*> m_classes;
    std::map<XoDbObjectId, ZelPsdFilters> m_filters;
    std::map<XoDbObjectId, XoDbObjectId> m_styles;
    std::map<XoDbObjectId, ZelClassificationArray> m_classifications;
    bool m_isSuspended = false;
    Variable m_variable = Variable::Unknown;
};
