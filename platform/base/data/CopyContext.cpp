#include "base/data/CopyContext.h"

#include "base/data/DbObject.h"

ZelCopyContext::~ZelCopyContext() {
    if (xodbCloneTracker() == this)
        xodbSetCloneTracker(nullptr);
}

void ZelCopyContext::reset() {
    m_ids.clear();
    m_flag = false;
}

void ZelCopyContext::prepare(const XoDbObjectIdArray& ids, const XoRxClass*, uint32_t, bool) {
    add(ids);
}

void ZelCopyContext::add(const XoDbObjectIdArray& ids) {
    for (XoDbObjectId id : ids)
        if (!id.isNull() && !m_ids.contains(id))
            m_ids.append(id);
}

void ZelCopyContext::roots(XoDbDatabase* database, XoDbObjectIdArray& ids) {
    for (XoDbObjectId id : m_ids)
        if (id.database() == database)
            ids.append(id);
}

bool ZelCopyContext::keepsBoth(const XoDbObject& record) {
    const auto* const style = xoCast<ZelDbStyle>(&record);
    return style && !style->isFoundByName();
}
