// Which objects the product's objects in a drawing refer to, and which objects refer to a given one.
//
// The graph is built at the first query. Afterwards a changed object is only marked, and read again before the next
// query. References of objects that a product entity owns, such as its anchor, count as references of the entity.
#pragma once

#include <map>
#include <unordered_map>
#include <unordered_set>

#include "base/relations/Relations.h"
#include "host/db/Reactors.h"

class ZelRelationGraph : public XoDbDatabaseReactor {
public:
    explicit ZelRelationGraph(XoDbDatabase* db);

    // These functions append to their results.
    void related(XoDbObjectId id, ZelRelations& out);    // what the object refers to
    void relatedTo(XoDbObjectId id, ZelRelations& out);  // what refers to the object, which can be in another drawing
    // Adds the objects that the listed ones refer to by relations of this kind, directly or through others.
    void addRelated(XoDbObjectIdArray& ids, ZelRelationKind kind);
    void referringTo(XoDbObjectId id, XoDbObjectIdArray& ids);
    // Adds the objects that look different when those in `changed` do: the users of a style or a component, and so on.
    void usersOfLooks(std::unordered_set<XoDbObjectId> changed, XoDbObjectIdArray& ids);
    void objectsOfClass(const XoRxClass* objectClass, XoDbObjectIdArray& ids);  // without erased objects
    // Gets the results that were made from a section source, and the objects that the source shows.
    void linkedObjects(XoDbObjectId source, XoDbObjectIdArray& results, XoDbObjectIdArray& shown);

    void readAgain(XoDbObjectId id) { m_marked.insert(id); }  // for relations that change without an event
    Volo::ErrorStatus update(const XoDbObjectIdArray& ids);   // also updates their followers
    void show(XoDbObjectId id);                               // prints its relations
    void dump();                                              // prints those of all objects
    // The same including indirect references. The references of an object are printed once.
    void showEnhanced(XoDbObjectId id);
    void dumpEnhanced();

    void objectAppended(XoDbDatabase*, const XoDbObject* object) override { mark(object); }
    void objectReAppended(XoDbDatabase*, const XoDbObject* object) override { mark(object); }
    void objectUnAppended(XoDbDatabase*, const XoDbObject* object) override { mark(object); }
    void objectModified(XoDbDatabase*, const XoDbObject* object) override { mark(object); }
    void objectErased(XoDbDatabase*, const XoDbObject* object, bool) override { mark(object); }

private:
    struct Source {
        XoDbObjectId subject;  // itself, or the entity that owns it
        ZelRelations relations;
    };
    struct Backward {
        XoDbObjectId subject;
        ZelRelationKind kind;
    };
    void mark(const XoDbObject* object);
    void showBelow(XoDbObjectId id, const std::wstring& indent, std::unordered_set<XoDbObjectId>& shown);
    void dumpWith(void (ZelRelationGraph::*showOne)(XoDbObjectId));
    void bringUpToDate();
    void read(XoDbObjectId id);
    void replaceRelations(XoDbObjectId id, Source& source, const ZelRelations& relations);
    void forget(XoDbObjectId id);

    XoDbDatabase* m_database;
    bool m_isBuilt = false;
    XoDbObjectIdArray m_objects;  // product objects that were ever read, in that order
    std::unordered_set<XoDbObjectId> m_known;
    std::unordered_map<XoDbObjectId, Source> m_sources;
    std::unordered_map<XoDbObjectId, XoDbObjectIdArray> m_owned;  // sources by subject, itself included
    std::unordered_map<XoDbObjectId, std::multimap<XoDbObjectId, Backward>> m_backward;  // by source
    std::unordered_set<XoDbObjectId> m_marked;
};
