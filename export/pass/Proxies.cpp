/*
 * Swaps live proxy entities for block references that show their picture. The pieces of the proxy,
 * or the edges of its box, go into an unnamed block, a reference to that block joins the proxy's
 * owner, and the proxy is erased last. The pass notes these references as its own.
 */
#include "export/pass/Proxies.h"

#include "base/app/Messages.h"
#include "base/data/BlockAppend.h"
#include "host/db/Opened.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/entities/VertexPolylines.h"
#include "host/db/filing/ProxyObjects.h"

using Volo::ErrorStatus;

namespace {

// A proxy without this bit in its flags is left as it is.
constexpr int kMayBeErased = 1;

// The outline takes the properties of the reference that shows it.
Zel::NewEntities outlineOf(const XoDbExtents& box) {
    const XoGePoint3d low = box.minPoint(), high = box.maxPoint();
    const auto rectangleAt = [&](double z) {
        return std::vector<XoGePoint3d>{{low.x, low.y, z}, {high.x, low.y, z}, {high.x, high.y, z}, {low.x, high.y, z}};
    };
    const std::vector<XoGePoint3d> bottom = rectangleAt(low.z), top = rectangleAt(high.z);
    Zel::NewEntities outline;
    outline.push_back(std::make_unique<XoDb3dPolyline>(bottom, true));
    outline.push_back(std::make_unique<XoDb3dPolyline>(top, true));
    // Both rectangles run round the corners in the same order, so top[i] lies straight above
    // bottom[i]. Four uprights and two closed loops make six polylines.
    for (size_t i = 0; i < bottom.size(); ++i)
        outline.push_back(std::make_unique<XoDb3dPolyline>(std::vector{bottom[i], top[i]}, false));
    for (const auto& polyline : outline)
        polyline->setColor(XoCmColor::byBlock());
    return outline;
}

Zel::NewEntities pictureOf(const XoDbProxyEntity& proxy) {
    XoArray<XoDbEntity*> made;
    const ErrorStatus status = proxy.explode(made);
    // The pieces get an owner before the status is looked at, so those of a half-done explode are
    // freed when the outline replaces them. If the extents fail too, whatever was made is
    // returned.
    Zel::NewEntities pieces(made.begin(), made.end());
    XoDbExtents box;
    if (status != ErrorStatus::Ok && proxy.getGeomExtents(box) == ErrorStatus::Ok)
        return outlineOf(box);
    return pieces;
}

}  // namespace

ErrorStatus ZelExport::explodeProxyEntity(XoDbObjectId id, XoDbObjectId& referenceId) {
    const XoDbOpened<XoDbProxyEntity> proxy(id, XoDb::OpenMode::ForWrite);
    if (!proxy || !(proxy->proxyFlags() & kMayBeErased))
        return proxy.status();
    XoDbObjectId block;
    if (const ErrorStatus status = Zel::makeUnnamedBlock(id.database(), pictureOf(*proxy), block);
        status != ErrorStatus::Ok)
        return status;
    // At the origin, the pieces keep the coordinates that they had in the proxy's owner.
    auto reference = std::make_unique<XoDbBlockReference>(XoGePoint3d::kOrigin, block);
    reference->setDatabaseDefaults(id.database());
    reference->takeProperties(proxy.get());
    const ErrorStatus status = Zel::appendOneToBlock(proxy->ownerId(), std::move(reference), &referenceId);
    return status == ErrorStatus::Ok ? proxy->erase() : status;
}

void ZelExport::explodeProxies(Pass& pass) {
    for (const XoDbObjectId proxy : liveObjects(pass.database, XoDbProxyEntity::desc())) {
        XoDbObjectId reference;
        zelBaseReportStatus(explodeProxyEntity(proxy, reference));
        // A failed proxy is reported and the loop goes on with the next one.
        if (!reference.isNull())
            pass.inserted.insert(reference);
    }
}
