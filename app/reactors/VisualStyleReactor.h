// Redraws the product's objects when a viewport gets another visual style, because some depend on it.
#pragma once

#include <map>
#include <optional>

#include "host/db/Reactors.h"

class ZelVisualStyleReactor : public XoDbDatabaseReactor {
    XO_CLASS(ZelVisualStyleReactor)

public:
    explicit ZelVisualStyleReactor(XoDbDatabase* db);  // attaches itself; `db` can be null

    std::map<XoDbObjectId, bool> watchedObjects;  // see ZelDatabaseDataZelCore::addVisualStyleWatch

    void objectOpenedForModify(XoDbDatabase* db, const XoDbObject* object) override;
    void objectModified(XoDbDatabase* db, const XoDbObject* object) override;

private:
    XoDbDatabase* m_database;
    std::optional<XoDbObjectId> m_formerStyle;  // of the viewport being changed
};
