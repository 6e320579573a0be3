/*
 * Zooms by measuring objects in world coordinates and running the host's zoom command on the
 * resulting window. A list of ids is wrapped into a container, the container is measured under a
 * display configuration, and its box goes to zoomToBox, which converts the corners to the UCS and
 * passes them as text. An empty list and a locked viewport are refused before anything is measured
 * or changed.
 */
#include "util/view/ZoomToObjects.h"

#include "base/display/CollectingStreams.h"
#include "base/display/DisplayManager.h"
#include "base/session/Session.h"
#include "base/units/Ucs.h"
#include "host/db/Opened.h"
#include "host/db/entities/Viewport.h"
#include "host/db/objects/Layout.h"
#include "system/text/Format.h"
#include "util/commands/Commands.h"
#include "util/documents/SysVarStack.h"

using Volo::ErrorStatus;

namespace {

constexpr wchar_t kEcho[] = L"CMDECHO";

XoDbObjectId configurationInUse(XoDbDatabase* database) {
    ZelDisplayManager* const manager = zelBaseDisplayManager(zelBaseSession(), database);
    return manager ? manager->currentConfiguration() : XoDbObjectId();
}

// Without a viewport that can be opened, the answer is false and the zoom goes ahead.
bool isViewportLocked() {
    const XoDbOpened<XoDbViewport> viewport(xoedGetCurViewportObjectId());
    return viewport && viewport->isLocked();
}

XoDbExtents measure(const ZelObjectContainer& objects, XoDbObjectId configurationId) {
    ZelStreamExtents stream(configurationId.database());
    const XoDbOpened<ZelDbDispRepConfig> configuration(configurationId);
    if (!configuration)
        return {};
    stream.pushContext(configuration.get());
    for (const ZelObjectEntry& entry : objects.entries) {
        const XoDbOpened<XoDbEntity> entity(entry.id);
        // An object that can't be opened is left out, and the others are still measured.
        if (!entity)
            continue;
        // Places an object from inside a block where it appears in the world. Without the matching
        // pop, the transform would also apply to the next entry.
        stream.pushModelTransform(entry.toWorld());
        stream.streamEntity(entity.get());
        stream.popModelTransform();
    }
    stream.popContext();
    return stream.extents();
}

ZelRmCString cornerText(const XoGePoint3d& middle, const XoGePoint3d& corner, double factor) {
    // With a factor of 1.1, a side from 0 to 10 has its middle at 5 and becomes -0.5 to 10.5.
    const XoGePoint3d scaled = middle + (corner - middle) * factor;
    return xoFormat(L"%f,%f,%f", scaled.x, scaled.y, scaled.z);
}

}  // namespace

ZelZoomOptions::ZelZoomOptions(XoDbDatabase* database) : displayConfiguration(configurationInUse(database)) {}

ErrorStatus Zelu::zoomToObject(ZelZoomOptions& options, const ZelObjectContainer& objects) {
    if (objects.entries.empty())
        return ErrorStatus::InvalidInput;
    if (isViewportLocked())
        return ErrorStatus::LockFailed;
    // The replacement is stored in the caller's options, so later calls with them use the same
    // configuration.
    if (options.displayConfiguration.isNull())
        options.displayConfiguration = configurationInUse(xodbWorkingDatabase());
    const XoDbExtents extents = measure(objects, options.displayConfiguration);
    if (extents.isEmpty())
        return ErrorStatus::NoExtents;

    zoomToBox(extents, options.zoomFactor, options.sendAsText);
    return ErrorStatus::Ok;
}

void Zelu::zoomToBox(const XoDbExtents& box, double factor, bool sendAsText) {
    const XoGePoint3d first = Zel::wcsToUcs(box.minPoint()), second = Zel::wcsToUcs(box.maxPoint());
    const XoGePoint3d middle = first + (second - first) / 2;
    const ZelRmCString corners[] = {cornerText(middle, first, factor), cornerText(middle, second, factor)};
    int echo = 0;
    // The old value has to be read before it is overwritten. If either step fails, nothing is
    // restored below.
    const bool isSilenced = getSysVar(kEcho, echo) == ErrorStatus::Ok && setSysVar(kEcho, 0) == ErrorStatus::Ok;
    if (sendAsText)
        for (const ZelRmCString& text : {ZelRmCString(L"_.zoom"), ZelRmCString(L"_Window"), corners[0], corners[1]})
            sendStringToCurrentDocument(text, true, false);
    else
        sendCommandWithAllArgs(XoRb::Text, L"_.ZOOM", XoRb::Text, L"_Window", XoRb::Text, corners[0].c_str(),
                               XoRb::Text, corners[1].c_str(), XoRb::None);
    if (isSilenced)
        setSysVar(kEcho, echo);
}

ErrorStatus Zelu::zoomToObjects(ZelZoomOptions& options, const XoDbObjectIdArray& ids) {
    ZelObjectContainer objects;
    for (const XoDbObjectId id : ids)
        objects.entries.push_back({id, {}});
    return zoomToObject(options, objects);
}
