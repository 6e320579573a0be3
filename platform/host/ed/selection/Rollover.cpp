/*
 * Keeps the highlight in step with the first hit of a waiting prompt. Each update builds a path
 * from the hit, lets the selection filters change it, drops it for a locked layer if the user
 * wants that, and then swaps the highlight. Every instance remembers its own path in order to undo
 * it, while one path shared by all answers current().
 */
#include "host/ed/selection/Rollover.h"

#include "host/ap/Document.h"
#include "host/db/Opened.h"
#include "host/db/entities/Entity.h"
#include "host/ed/Variables.h"
#include "host/ed/input/InputContext.h"
#include "host/ed/input/InputWait.h"

namespace {

constexpr int kNoLockedLayers = 1;  // A flag of "PREVIEWFILTER".

XoDbFullSubentPath& shown() {
    static XoDbFullSubentPath path;
    return path;
}

}  // namespace

const XoDbFullSubentPath& XoEdRollover::current() {
    return shown();
}

void XoEdRollover::update() {
    XoDbFullSubentPath under;
    if (!m_wait.hits().empty()) {
        const XoGsHit& hit = m_wait.hits().front();
        // The path runs from the outermost container to the entity, so its front is the object to
        // open.
        under.objectIds = hit.containers;
        under.objectIds.append(hit.entity);
        under.subentId = {hit.marker ? XoDbSubentId::kEdge : XoDbSubentId::kNone, hit.marker};
    }
    XoDbFullSubentPath path = under;
    if (!path.objectIds.empty()) {
        m_wait.document()->inputPointManager()->askFilters(
            [&](XoEdSSGetFilter& filter) { filter.rolloverFilter(under, path); });
    }
    // Checked again, because a filter may have emptied the path.
    if (!path.objectIds.empty() &&
        (XoRxVariablesDictionary::theDictionary()->getInt16(L"PREVIEWFILTER") & kNoLockedLayers)) {
        if (const XoDbOpened<XoDbEntity> entity(path.objectIds.front()); entity && entity->isOnLockedLayer())
            path = {};
    }
    highlight(path);
}

void XoEdRollover::highlight(const XoDbFullSubentPath& path) {
    if (path == m_path)
        return;
    if (!m_path.objectIds.empty()) {
        if (const XoDbOpened<XoDbEntity> entity(m_path.objectIds.front()); entity)
            entity->unhighlight(m_path);
    }
    m_path = path;
    shown() = path;
    if (!path.objectIds.empty()) {
        if (const XoDbOpened<XoDbEntity> entity(path.objectIds.front()); entity)
            entity->highlight(path);
    }
}
