#include "util/selection/Pickfirst.h"

#include "host/db/Database.h"
#include "util/selection/SelectionSet.h"

using Volo::ErrorStatus;

bool Zelu::setPickfirstIds(const XoDbObjectIdArray& ids) {
    xoedSSSetFirst(nullptr, nullptr);
    return setPickfirstAndGrips(ids) == XoResult::Normal;
}

bool Zelu::setPickfirstId(XoDbObjectId id) {
    return setPickfirstIds({id});
}

int Zelu::setPickfirstAndGrips(const XoDbObjectIdArray& ids) {
    ZelVoloSelSet set;
    set.makeEmpty();
    for (XoDbObjectId id : ids)
        set.add(id);  // objects that can't be selected are skipped
    return xoedSSSetFirst(&set.name(), &set.name());
}

void Zelu::getPickfirstIds(XoDbObjectIdArray& ids) {
    ids.clear();
    XoEdSetName gripped{}, pickfirst{};
    if (xoedSSGetFirst(gripped, pickfirst) != XoResult::Normal)
        return;
    int32_t length = 0;
    xoedSSLength(pickfirst, length);  // stays 0 if there is no set
    for (int32_t i = 0; i < length; ++i) {
        XoDbEntityName entity;
        XoDbObjectId id;
        if (xoedSSName(pickfirst, i, entity) != XoResult::Normal || xodbGetObjectId(id, entity) != ErrorStatus::Ok)
            break;
        ids.append(id);
    }
    xoedSSFree(gripped);
    xoedSSFree(pickfirst);
}

bool Zelu::allIdsEqual(const XoDbObjectIdArray& ids) {
    return !ids.isEmpty() && std::all_of(ids.begin(), ids.end(), [&](XoDbObjectId id) { return id == ids.front(); });
}
bool Zelu::allIdsEqual(const XoArray<int64_t>& ids) {
    return !ids.isEmpty() && std::all_of(ids.begin(), ids.end(), [&](int64_t id) { return id == ids.front(); });
}
