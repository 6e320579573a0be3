// Array, which copies objects repeatedly, perpendicular to a reference line.
#include "base/app/Application.h"
#include "base/app/Messages.h"
#include "base/app/Settings.h"
#include "base/display/DisplayObjects.h"
#include "base/session/RegDefs.h"
#include "base/units/Units.h"
#include "host/db/Database.h"
#include "host/db/TransactionScope.h"
#include "host/db/cloning/IdMapping.h"
#include "host/db/cloning/TransformedCopies.h"
#include "host/db/entities/Lines.h"
#include "host/db/objects/Dictionary.h"
#include "host/db/objects/Group.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/ed/WinMsg.h"
#include "tools/arranging/ArrayJig.h"
#include "tools/arranging/StreamAxisExtent.h"
#include "tools/drafting/DraftingTexts.h"
#include "tools/drafting/DraftingTools.h"
#include "util/text/CoreTexts.h"

using namespace ZelDrafting;
using Volo::ErrorStatus;
using XoDb::OpenMode;

namespace {

constexpr const wchar_t *kSection = L"ZelLineworkArray", *kSpacingKey = L"ZelArraySpacing",
                        *kMeasureToEdgeKey = L"ZelArrayMeasureToEdge";
constexpr Zel::RoundLength kDefaultSpacing{36, 1000};
constexpr int64_t kMostNewObjects = 1'000'000;

// For each group, those of its members that are copied.
using GroupMembers = std::map<XoDbObjectId, XoDbObjectIdArray>;

void loadSettings(ZelArrayLayout& layout) {
    layout.spacing = kDefaultSpacing.in();
    if (const ZelRegistryInfo* const settings = zelBaseAppSettings()) {
        layout.spacing = Zel::readLength(*settings, kSection, kSpacingKey, layout.spacing);
        layout.measureToEdge = settings->getBool(kSection, kMeasureToEdgeKey, true);
    }
}

void saveSettings(const ZelArrayLayout& layout) {
    if (ZelRegistryInfo* const settings = zelBaseAppSettings()) {
        Zel::writeLength(*settings, kSection, kSpacingKey, layout.spacing);
        settings->setBool(kSection, kMeasureToEdgeKey, layout.measureToEdge);
    }
}

// Objects that draw nothing have the size 0. Returns false without a display configuration.
bool measureOriginals(const XoDbObjectIdArray& ids, ZelArrayLayout& layout) {
    const auto configuration = ZelUiCmdDraftingTools::openCurrentDisplayObject();
    if (!configuration)
        return false;
    const auto measure = [&](const XoGeVector3d& axis, double& from, double& to) {
        ZelStreamAxisExtent extent(xodbWorkingDatabase(), {layout.basePoint, axis});
        extent.pushContext(configuration->get());
        for (const XoDbObjectId id : ids)
            extent.measure(id);
        if (!extent.isEmpty()) {
            from = extent.minParam;
            to = extent.maxParam;
        }
    };
    measure(layout.arrayDirection, layout.minCorner.x, layout.maxCorner.x);
    measure(layout.lineDirection, layout.minCorner.y, layout.maxCorner.y);
    measure(layout.arrayDirection.crossProduct(layout.lineDirection), layout.minCorner.z, layout.maxCorner.z);
    return true;
}

// An object counts for the first group that it belongs to. A copy of a member names the group without being a member.
GroupMembers groupsOf(const XoDbObjectIdArray& ids) {
    std::map<XoDbObjectId, std::unordered_set<XoDbObjectId>> allMembers;
    const auto isMember = [&](XoDbObjectId id, XoDbObjectId reactor) {
        const auto [entry, isNew] = allMembers.try_emplace(reactor);
        if (isNew)
            if (const XoDbOpened<XoDbGroup> group(reactor); group)
                for (const XoDbObjectId member : group->members())
                    entry->second.insert(member);
        return entry->second.contains(id);
    };
    GroupMembers groups;
    for (const XoDbObjectId id : ids) {
        const XoDbOpened<XoDbEntity> entity(id);
        if (!entity)
            continue;
        const XoDbObjectIdArray& reactors = entity->persistentReactors();
        const auto group = std::ranges::find_if(reactors, [&](XoDbObjectId reactor) { return isMember(id, reactor); });
        if (group != reactors.end())
            groups[*group].append(id);
    }
    return groups;
}

// Copies are changed even on a locked layer: otherwise they would stay on top of their originals.
XoDbOpened<XoDbEntity> openCopy(XoDbObjectId original, const XoDbIdMapping& mapping) {
    return XoDbOpened<XoDbEntity>(mapping.valueOf(original), OpenMode::ForWrite, {.onLockedLayer = true});
}

ErrorStatus groupCopies(XoDbObjectId sourceGroup, const XoDbObjectIdArray& originals, const XoDbIdMapping& mapping) {
    XoDbObjectIdArray copies;
    for (const XoDbObjectId original : originals) {
        if (const auto copy = openCopy(original, mapping)) {
            copy->removePersistentReactor(sourceGroup);
            copies.append(copy->id());
        }
    }
    if (copies.isEmpty())
        return ErrorStatus::Ok;  // none of the members can be moved
    const XoDbOpened<XoDbDictionary> groups(sourceGroup.database()->dictionaryId(XoDbHostDictionary::Groups),
                                            OpenMode::ForWrite);
    auto group = std::make_unique<XoDbGroup>();
    XoDbObjectId id;
    ErrorStatus status = groups ? groups->add(L"*", group.get(), id) : groups.status();
    if (status != ErrorStatus::Ok)
        return status;
    status = group->append(copies);
    group.release()->close();
    return status;
}

// Objects that can't be moved are taken out of `ids`, so they are reported only once.
ErrorStatus addCopy(XoDbObjectIdArray& ids, const GroupMembers& groups, const XoGeVector3d& offset) {
    XoDbIdMapping mapping;
    zelBaseReportStatus(xodbCopyTransformed(ids, currentSpaceId(), XoGeMatrix3d::translation(offset), mapping));
    ErrorStatus status = ErrorStatus::Ok;
    for (const auto& [group, members] : groups)
        if (status == ErrorStatus::Ok)
            status = groupCopies(group, members, mapping);
    return status;
}

}  // namespace

void ZelUiCmdDraftingTools::lineworkArray() {
    XoDbObjectIdArray ids;
    if (isWallEndcapEditing() || !selectObjects(ArrayObjects, ids))
        return;
    const auto line = pickReferenceLine(ArrayEdge, ArrayTooltip, true);
    if (!line)
        return;
    ZelArrayLayout start{
        .basePoint = line->middle(), .lineDirection = line->direction(), .arrayDirection = line->left()};
    loadSettings(start);
    if (!measureOriginals(ids, start))
        return;

    XoDbLine dragged(line->start, line->end);
    dragged.setVisible(false);
    ZelArrayJig jig(dragged, start);
    if (jig.run() == ZelArrayJig::Result::Cancelled || jig.layout().count < 1)
        return;
    if (int64_t{jig.layout().count} * ids.length() > kMostNewObjects)
        return zelBaseReportStatus(ErrorStatus::OutOfRange);

    const GroupMembers groups = groupsOf(ids);
    XoDbTransactionScope transaction(*xodbWorkingDatabase());
    ErrorStatus status = transaction.status();
    for (int32_t copy = 1; copy <= jig.layout().count && status == ErrorStatus::Ok && !ids.isEmpty(); ++copy) {
        if (xoedUsrBrk()) {
            transaction.abort();
            return zelPrint(ArrayStopped);
        }
        status = addCopy(ids, groups, jig.layout().offsetOf(copy));
    }
    status == ErrorStatus::Ok ? transaction.end() : transaction.abort();
    zelBaseReportStatus(status);
    saveSettings(jig.layout());
}
