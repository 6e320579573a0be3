/*
 * Gathers root classes, two by their descriptors and the rest by name, then walks the class
 * registry and clears the drawing's instance count of each class that derives from at least one
 * root.
 */
#include "base/purge/ProductClasses.h"

#include "base/entity/DbEntity.h"
#include "host/db/Database.h"

namespace {

// Classes of the product family that derive from none of its base classes.
constexpr const wchar_t* kFurtherClasses[] = {L"XoZelBinRecord",
                                              L"ZelDbNotificationTracker",
                                              L"ZelDbMassElemLoftExtDictObject",
                                              L"ZelDbRefEditStatusTracker",
                                              L"ZelDbStdStyleChangeTracker",
                                              L"ZelDbMvBlockRefAnnoScaleContextData",
                                              L"VunDbLabelCurveAnnoScaleContextData"};

}  // namespace

void Zel::forgetProductClasses(XoDbDatabase& db) {
    std::vector<const XoRxClass*> roots = {ZelDbEntity::desc(), ZelDbObject::desc()};
    // A name that finds no class is skipped, so the list may name classes that are not registered
    // at the moment.
    for (const wchar_t* const name : kFurtherClasses)
        if (const XoRxClass* const record = xorxFindClass(name))
            roots.push_back(record);
    // The search stops at the first matching root, so a class that derives from several roots is
    // still cleared once.
    for (const XoRxClass* const record : xorxAllClasses())
        if (std::any_of(roots.begin(), roots.end(),
                        [record](const XoRxClass* root) { return record->isDerivedFrom(root); }))
            db.clearDbInstanceCount(record);
}
