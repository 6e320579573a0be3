// What changes selected objects as a whole.
#include "host/db/Opened.h"
#include "host/db/cloning/RelinkCopies.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/ed/Ucs.h"
#include "host/ed/commands/HostCommands.h"
#include "host/ed/input/GetInput.h"
#include "system/process/Output.h"

namespace {

// Objects that refuse are counted and told of once.
void changeEach(const XoDbObjectIdArray& ids, const std::function<Volo::ErrorStatus(XoDbEntity&)>& change) {
    int refused = 0;
    Volo::ErrorStatus firstProblem = Volo::ErrorStatus::Ok;
    for (const XoDbObjectId id : ids) {
        const XoDbOpened<XoDbEntity> entity(id, XoDb::OpenMode::ForWrite);
        const Volo::ErrorStatus status = entity ? change(*entity) : entity.status();
        if (status != Volo::ErrorStatus::Ok && refused++ == 0)
            firstProblem = status;
    }
    if (refused > 0)
        xoutPrintf(L"\n%d of %d objects stayed as they were: %s", refused, ids.size(),
                   voloErrorStatusText(firstProblem));
}

void eraseObjects() {
    XoDbObjectIdArray ids;
    if (XoEdAsk::forObjects(ids))
        changeEach(ids, [](XoDbEntity& entity) { return entity.erase(); });
}

void moveObjects() {
    XoDbObjectIdArray ids;
    XoGePoint3d base, target;
    if (!XoEdAsk::forObjects(ids))
        return;
    xoedInitGet(XoInit::NoEmpty, nullptr);
    if (XoEdAsk::forPoint(nullptr, L"\nSpecify base point: ", base) != XoResult::Normal)
        return;
    const int result =
        XoEdAsk::forPoint(&base, L"\nSpecify second point or <use first point as displacement>: ", target);
    if (result != XoResult::Normal && result != XoResult::None)
        return;
    const XoGeVector3d offset = result == XoResult::Normal ? xoedUcsToWorld(target) - xoedUcsToWorld(base)
                                                           : xoedUcsToWorld(base) - xoedUcsToWorld({});
    changeEach(ids, [&](XoDbEntity& entity) { return entity.transformBy(XoGeMatrix3d::translation(offset)); });
}

void explodeObjects() {
    XoDbObjectIdArray ids;
    if (!XoEdAsk::forObjects(ids))
        return;
    changeEach(ids, [](XoDbEntity& entity) {
        XoArray<XoDbEntity*> parts;
        XoDbObjectIdArray originals, copies;
        const auto* const reference = xoCast<XoDbBlockReference>(&entity);
        if (const auto status = reference ? reference->explode(parts, originals) : entity.explode(parts);
            status != Volo::ErrorStatus::Ok)
            return status;
        std::vector<std::unique_ptr<XoDbEntity>> owned(parts.begin(), parts.end());
        const bool isItsOnlyPart = owned.size() == 1 && owned[0]->isA() == entity.isA() && !reference;
        if (isItsOnlyPart)
            return Volo::ErrorStatus::NotApplicable;  // a line stays that line
        const XoDbOpened<XoDbBlockTableRecord> block(entity.blockId(), XoDb::OpenMode::ForWrite);
        if (!block)
            return block.status();
        for (auto& part : owned) {
            XoDbObjectId id;
            if (const auto status = block->append(part.get(), id); status != Volo::ErrorStatus::Ok)
                return status;
            part.release()->close();
            copies.append(id);
        }
        const auto status = reference ? xodbRelinkCopies(originals, copies) : Volo::ErrorStatus::Ok;
        return status == Volo::ErrorStatus::Ok ? entity.erase() : status;
    });
}

// There is no printer: the command lists what it would send and waits for the user.
void print3d() {
    XoDbObjectIdArray ids;
    if (!XoEdAsk::forObjects(ids))
        return;
    xoutPrintf(L"\n%d object(s) to print:", ids.length());
    for (const XoDbObjectId id : ids)
        xoutPrintf(L"\n  %s", id.runtimeClass()->dxfName());
    std::wstring answer;
    xoedGetString(false, L"\nPress Enter to continue: ", answer);
}

constexpr XoEdHostCommand kEditCommands[] = {
    {L"ERASE", XoEdCommandFlag::UsePickfirst, &eraseObjects},
    {L"MOVE", XoEdCommandFlag::UsePickfirst, &moveObjects},
    {L"EXPLODE", XoEdCommandFlag::UsePickfirst, &explodeObjects},
    {L"3DPRINT", XoEdCommandFlag::UsePickfirst, &print3d},
};

}  // namespace

constinit const XoEdHostCommands xoedEditCommands = kEditCommands;
