/*
 * Connects the host's drag loop with the prompt that owns the jig. sampler() reads a new value
 * into `current`, filters out repeated ones and lets the owner refuse it; update() then records
 * the accepted sample and informs the owner. The preview entity has no geometry of its own and
 * asks the owner to draw instead. It is created with the jig and put on a layer that is on.
 */
#include "ui/prompts/jigs/PromptJig.h"

#include "base/data/Access.h"
#include "base/display/StreamXoGi.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/tables/SymbolTables.h"
#include "host/gi/DrawingPass.h"
#include "ui/prompts/jigs/JigClient.h"

void ZelUiEntityForPromptDynamic::draw(ZelStreamVolo& stream) {
    m_owner.jigDraw(stream);
}

bool ZelUiEntityForPromptDynamic::subWorldDraw(XoGiWorldDraw* context) {
    const int type = context->regenType();
    const bool isForSight = type == kXoGiStandardDisplay || type == kXoGiHideOrShade || type == kXoGiRender;
    // An aborted pass, or one that is not for display, reports success without reaching draw().
    return context->regenAbort() || !isForSight || ZelDbEntity::subWorldDraw(context);
}

ZelUiJigForPromptDynamic::ZelUiJigForPromptDynamic(ZelUiPrJigBase& owner)
    : m_owner(owner), m_preview(std::make_unique<ZelUiEntityForPromptDynamic>(owner)) {
    m_preview->setDatabaseDefaults();
    moveToShownLayer(*m_preview);
}

int32_t ZelUiJigForPromptDynamic::sampler() {
    // The settings are handed over again for each sample, so a change made during the drag counts
    // from the next one.
    setUserInputControls(inputControls);
    if (cursorType != -1)
        setSpecialCursorType(cursorType);
    setKeywordList(keywords.c_str());

    int32_t status = kNoChange;
    switch (kind) {
        case Point:
            status = acquirePoint(current.point);
            break;
        case PointFromBase:
            status = acquirePoint(current.point, basePoint);
            break;
        case Distance:
            status = acquireDist(current.distance);
            break;
        case DistanceFromBase:
            status = acquireDist(current.distance, basePoint);
            break;
        case Angle:
            status = acquireAngle(current.angle);
            break;
        case AngleFromBase:
            status = acquireAngle(current.angle, basePoint);
            break;
    }
    // Keywords, Enter and cancelling end here, so the owner is asked only about real values.
    if (status != kNormal)
        return status;
    // Reporting no change for a cursor at rest spares the owner a needless call.
    if (isUnchanged())
        return kNoChange;
    int32_t isRefused = 0;
    m_owner.jigSampler(isRefused);
    // A refused sample stays in `current` but does not reach `m_previous`, which only update()
    // sets.
    return isRefused ? kNoChange : kNormal;
}

bool ZelUiJigForPromptDynamic::isUnchanged() const {
    switch (kind) {
        case Point:
        case PointFromBase:
            return current.point.isEqualTo(m_previous.point);
        case Distance:
        case DistanceFromBase:
            return current.distance == m_previous.distance;
        // The two angle kinds end up here.
        default:
            return current.angle == m_previous.angle;
    }
}

bool ZelUiJigForPromptDynamic::update() {
    m_previous = current;
    m_owner.jigUpdate();
    return true;
}

XoEdDimDataArray* ZelUiJigForPromptDynamic::dimData(double viewScale) {
    return m_owner.jigDimData(viewScale);
}

Volo::ErrorStatus ZelUiJigForPromptDynamic::setDimValue(const XoEdDimData* data, double value) {
    return m_owner.jigSetDimValue(data, value);
}

void moveToShownLayer(XoDbEntity& entity) {
    // `unknown` is the answer for a layer whose state can't be read. The entity's own layer then
    // counts as on, so nothing changes, while a candidate counts as off and is skipped.
    const auto isOff = [](XoDbObjectId layer, bool unknown) {
        bool off = false, frozen = false;
        return Zel::layerState(layer, off, frozen) ? off : unknown;
    };
    const XoDbDatabase* const db = xodbWorkingDatabase();
    if (!db || !isOff(entity.layerId(), false))
        return;
    // The current layer comes first and so takes precedence. It turns up again among the records,
    // which does no harm.
    XoDbObjectIdArray candidates{db->header().id(XoDbSetting::CurrentLayer)};
    if (const XoDbOpened<XoDbSymbolTable> layers(db->tableId(XoDbTable::Layers)); layers)
        candidates.append(layers->records());
    for (XoDbObjectId layer : candidates)
        if (!isOff(layer, true)) {
            entity.setLayerId(layer);
            return;
        }
}
