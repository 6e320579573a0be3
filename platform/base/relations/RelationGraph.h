// Which objects of a drawing the product's objects name, and who names them.
//
// It is made from the drawing when it is asked for the first time, and kept by notices afterwards: an object that
// changed is only marked, and read again before the next question. What a product entity owns (its anchors) counts as
// the entity's own.
#pragma once

#include <map>
#include <unordered_map>
#include <unordered_set>

#include "base/relations/Relations.h"
#include "host/db/Reactors.h"

class ZelRelationGraph : public XoDbDatabaseReactor {
public:
    explicit ZelRelationGraph(XoDbDatabase* db);

    // All of these append.
    void related(XoDbObjectId id, ZelRelations& out);               // what the object names
    void relatedTo(XoDbObjectId id, ZelRelations& out);             // who names it, also in other drawings
    void addRelated(XoDbObjectIdArray& ids, ZelRelationKind kind);  // and what the new ones name, each once
    void referringTo(XoDbObjectId id, XoDbObjectIdArray& ids);
    void objectsOfClass(const XoRxClass* objectClass, XoDbObjectIdArray& ids, bool exactly = false,
                        bool erasedToo = false);
    // What was made from a section source, and the objects that it shows.
    void linkedObjects(XoDbObjectId source, XoDbObjectIdArray& results, XoDbObjectIdArray& shown);

    void readAgain(XoDbObjectId id) { m_marked.insert(id); }  // for relations that change without a notice
    Volo::ErrorStatus update(const XoDbObjectIdArray& ids);   // reads them again; what follows them follows
    void show(XoDbObjectId id);                               // prints its relations
    void dump();                                              // prints those of all objects
    // The same, and what the named ones name in turn, each object once.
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
