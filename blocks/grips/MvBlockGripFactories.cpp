/*
 * Fills the grip array of a multi-view block reference according to the edit state it is in.
 * createGrips checks the object and its annotation scales, packs the call into a ZelMvGripRequest
 * and runs the factory's addGrips, once or once for each scale. The attribute factories first
 * gather the shown attributes as records and work from those. New grips pass through append, which
 * drops those that do not accept the view direction. addMvBlockGrips hands one factory per state
 * to the grip manager; the select grip is attached to the reference's class separately and has its
 * own call to detach it.
 */
#include "blocks/grips/MvBlockGripFactories.h"

#include "app/subsystems/Blocks.h"
#include "base/blocks/MvBlockRef.h"
#include "base/grip/GripManager.h"
#include "blocks/grips/GripParts.h"
#include "util/text/CoreTexts.h"

using namespace ZelBlockGrips;
using Volo::ErrorStatus;

namespace {

// The class extension holds the address of this object, so it must exist for as long as the
// extension is attached.
ZelDbMvBlockRefSelectGrip selectGrip;

void append(std::unique_ptr<ZelGrip> grip, const ZelMvGripRequest& request, ZelGripPointArray2& grips) {
    // A rejected grip is destroyed together with its pointer; an accepted one is handed over to
    // the array.
    if (grip->accept(request.viewDirection))
        grips.emplace_back(grip.release());
}

// The arguments are evaluated before the class is tested, so a caller's ++variant counts even when
// no grip results. The numbers of later grips therefore do not depend on which classes are
// enabled.
template <class Grip, class... Arguments>
void add(const ZelMvGripRequest& request, ZelGripPointArray2& grips, const Arguments&... arguments) {
    if (request.factory->isGripClassEnabled(Grip::desc()))
        append(std::make_unique<Grip>(request, arguments...), request, grips);
}

void addLocation(std::unique_ptr<ZelGripLocation> grip, const ZelMvGripRequest& request, ZelGripPointArray2& grips) {
    // The test names the base class for all location grips, so disabling ZelGripLocation also
    // removes the two kinds that are bound to a scale.
    if (!request.factory->isGripClassEnabled(ZelGripLocation::desc()))
        return;
    placeGrip(*grip, insertionPointOf(request.reference), request.reference);
    grip->addStandardEditModes(&request.reference, request.viewDirection, false);
    append(std::move(grip), request, grips);
}

void addPlainLocation(const ZelMvGripRequest& request, ZelGripPointArray2& grips) {
    addLocation(std::make_unique<ZelGripLocation>(request.factory, &request.reference), request, grips);
}

// Text that hangs on its left edge has a grip on the right one, and the other way round. Centred text has both.
void addWidthGrips(const ZelMvGripRequest& request, const ZelMvAttributeRecord& record, int32_t& variant,
                   ZelGripPointArray2& grips) {
    using Width = ZelGripMvBlockRefAttributeWidth;
    // Centred text uses two variants, left before right: if variant comes in as 6, its grips get 7
    // and 8. A mode other than left, right or centre adds no grip and uses no number.
    const int mode = record.horizontalMode;
    if (record.isMultiLine && (mode == XoDbText::kRight || mode == XoDbText::kCenter))
        add<Width>(request, grips, record, ++variant, Width::Side::Left);
    if (record.isMultiLine && (mode == XoDbText::kLeft || mode == XoDbText::kCenter))
        add<Width>(request, grips, record, ++variant, Width::Side::Right);
}

void addJustificationGrips(const ZelMvGripRequest& request, const ZelMvAttributeRecord& record, int32_t& variant,
                           ZelGripPointArray2& grips) {
    // The record must name an attribute that the reference still has, because the result is used
    // without a test. Callers pass records gathered in the same call.
    const XoDbAttribute& text = *request.reference.attribute(record.key.viewBlock, record.key.index)->text;
    const auto points = ZelJustification::pointsOf(text);
    const int current = ZelJustification::of(text);
    // Without points the loop makes no pass. The justification that the text already has gets no
    // grip and uses no variant, so the numbers stay consecutive. The points are in the coordinates
    // of the block until toWorld is applied.
    for (int i = 0; points && i < ZelJustification::kCount; ++i)
        if (i != current)
            add<ZelGripMvBlockRefAttributeJustification>(request, grips, record, ++variant, i,
                                                         record.toWorld * (*points)[i]);
}

template <class Factory>
void addFactory(ZelEditState* state) {
    auto factory = std::make_unique<Factory>();
    // The state is set before the manager receives the factory, so the manager never holds one
    // without its state.
    factory->setEditState(state);
    ZelGripManager::instance().addFactory(factory.release());
}

}  // namespace

// --- What the factories share ---

ZelGripFactoryMvBlockRefBase::ZelGripFactoryMvBlockRefBase()
    : ZelGripFactory(kZelCoreName, ZelDbMvBlockRef::desc(), 0) {}

ErrorStatus ZelGripFactoryMvBlockRefBase::createGrips(XoDbEntity* object, double gripSize,
                                                      const XoGeVector3d& viewDirection, ZelGripPointArray2& grips) {
    auto* const reference = xoCast<ZelDbMvBlockRef>(object);
    if (!reference)
        return ErrorStatus::NullObject;
    // An annotative reference needs at least one scale and any other reference must have none. If
    // the two disagree, the factories that work by scale add no grips but still report Ok.
    const bool areScalesConsistent = reference->isAnnotative() == (reference->scaleCount() > 0);
    if (servesEachScale() && !areScalesConsistent)
        return ErrorStatus::Ok;
    const ZelMvGripRequest request{this, *reference, viewDirection.normal(), gripSize};
    // Grips bound to a scale take the current one when they are constructed, so they have to be
    // made inside this loop. Outside a layout one pass is enough, for the scale that is current at
    // that moment.
    if (servesEachScale() && reference->isAnnotative() && isInLayout(reference->database())) {
        for (XoDbEntityScaleIterator scales(*reference); !scales.done(); scales.next())
            addGrips(request, grips);
    } else {
        addGrips(request, grips);
    }
    return ErrorStatus::Ok;
}

ErrorStatus ZelGripFactoryMvBlockRefBase::createGrips2(XoDbEntity* object, double gripSize,
                                                       const XoGeVector3d& viewDirection, ZelGripPointArray2& grips) {
    auto* const reference = xoCast<ZelDbMvBlockRef>(object);
    if (!reference)
        return ErrorStatus::NullObject;
    addPlainLocation({this, *reference, viewDirection.normal(), gripSize}, grips);
    // The loop walks a copy because push_back may move the array's elements, and because the
    // entries added here must not be visited again. A grip with the shared flag ends up in the
    // array twice.
    for (const ZelRefPtr<ZelGrip>& grip : ZelGripPointArray2(grips))
        if (grip->appearance().flags & kSharedFlag)
            grips.push_back(grip);
    return ErrorStatus::Ok;
}

// --- No edit state ---

void ZelGripFactoryMvBlockRef::gripClasses(XoArray<XoRxClass*>& classes) {
    classes.insert(classes.end(), {ZelGripLocation::desc(), ZelGripMvBlockRefEditAttributes::desc()});
}

// In a layout, an annotative reference with three scales comes through here three times, which
// gives up to three grips of each kind, each bound to its own scale.
void ZelGripFactoryMvBlockRef::addGrips(const ZelMvGripRequest& request, ZelGripPointArray2& grips) {
    ZelDbMvBlockRef& reference = request.reference;
    if (reference.isAnnotative())
        addLocation(std::make_unique<ZelGripMvBlockRefLocation>(this, reference), request, grips);
    else
        addPlainLocation(request, grips);
    // With a single scale the reference has just the ordinary location grip. From two scales on, a
    // second grip moves the representation at the current scale alone.
    if (reference.scaleCount() > 1)
        addLocation(std::make_unique<ZelGripMvBlockRefScaleRepLocation>(this, reference), request, grips);
    if (!ZelMvAttributeRecord::shownBy(reference, request.viewDirection).empty())
        add<ZelGripMvBlockRefEditAttributes>(request, grips, ZelGripButton::Enter);
}

// --- Attributes ---

void ZelGripFactoryMvBlockRefAttribute::addGrips(const ZelMvGripRequest& request, ZelGripPointArray2& grips) {
    makeAttributeGrips(request, ZelMvAttributeRecord::shownBy(request.reference, request.viewDirection), grips);
}

void ZelGripFactoryMvBlockRefEditAttributes::gripClasses(XoArray<XoRxClass*>& classes) {
    classes.insert(classes.end(),
                   {ZelGripMvBlockRefAttributeLocation::desc(), ZelGripMvBlockRefAttributeRotation::desc(),
                    ZelGripMvBlockRefEditAttributes::desc(), ZelGripMvBlockRefAttributeWidth::desc(),
                    ZelGripMvBlockRefEditAttributeJustification::desc()});
}

// With n attributes, their locations and rotations have the variants from 1, the buttons from 2n + 1 and the widths
// from 3n + 1.
void ZelGripFactoryMvBlockRefEditAttributes::makeAttributeGrips(const ZelMvGripRequest& request, const Records& records,
                                                                ZelGripPointArray2& grips) {
    // With two attributes the locations and rotations use 1 and 2, the first button gets 5 and the
    // first width grip 7. Locations and rotations may share numbers because their classes differ.
    const auto count = static_cast<int32_t>(records.size());
    for (int32_t i = 0; i < count; ++i)
        if (!records[i].isPositionLocked)
            add<ZelGripMvBlockRefAttributeLocation>(request, grips, records[i], i + 1);
    // Text fitted between two points gets no rotation grip, even when its position is free.
    for (int32_t i = 0; i < count; ++i)
        if (!records[i].isPositionLocked && !records[i].isTwoPointFit)
            add<ZelGripMvBlockRefAttributeRotation>(request, grips, records[i], i + 1);
    add<ZelGripMvBlockRefEditAttributes>(request, grips, ZelGripButton::Exit);

    // Both counters are raised before use, so they start one below their first number. Buttons go
    // to multi-line text only, so there are at most n of them and they end before the widths
    // begin.
    int32_t buttonVariant = 2 * count, widthVariant = 3 * count;
    for (const ZelMvAttributeRecord& record : records)
        if (record.isMultiLine)
            add<ZelGripMvBlockRefEditAttributeJustification>(request, grips, record, ++buttonVariant,
                                                             ZelGripButton::Enter);
    for (const ZelMvAttributeRecord& record : records)
        addWidthGrips(request, record, widthVariant, grips);
}

// --- The justification of one attribute ---

void ZelGripFactoryMvBlockRefEditAttributeJustification::gripClasses(XoArray<XoRxClass*>& classes) {
    classes.insert(classes.end(), {ZelGripMvBlockRefAttributeLocation::desc(), ZelGripMvBlockRefAttributeWidth::desc(),
                                   ZelGripMvBlockRefEditAttributeJustification::desc(),
                                   ZelGripMvBlockRefAttributeJustification::desc()});
}

void ZelGripFactoryMvBlockRefEditAttributeJustification::makeAttributeGrips(const ZelMvGripRequest& request,
                                                                            const Records& records,
                                                                            ZelGripPointArray2& grips) {
    const auto* const state = xoCast<ZelEditStateGripEditAttributeJustification>(
        ZelGripManager::instance().editStates().state(request.reference.id()));
    // The key compares view block and index together. If the reference is in another state, or its
    // attribute is no longer shown, the search ends at records.end() and no grips are made.
    const auto record =
        state ? std::ranges::find(records, state->attribute(), &ZelMvAttributeRecord::key) : records.end();
    if (record == records.end())
        return;
    // The location has variant 1 and the exit button 2, also when a locked position leaves 1
    // unused. Justification grips follow from 3, and the width grips continue after the last of
    // them.
    int32_t variant = 1;
    if (!record->isPositionLocked)
        add<ZelGripMvBlockRefAttributeLocation>(request, grips, *record, variant);
    add<ZelGripMvBlockRefEditAttributeJustification>(request, grips, *record, ++variant, ZelGripButton::Exit);
    addJustificationGrips(request, *record, variant, grips);
    addWidthGrips(request, *record, variant, grips);
}

// --- View blocks ---

void ZelGripFactoryMvBlockRefViewBlockOffset::gripClasses(XoArray<XoRxClass*>& classes) {
    classes.append(ZelGripMvBlockRefViewblockOffset::desc());
}

void ZelGripFactoryMvBlockRefViewBlockOffset::addGrips(const ZelMvGripRequest& request, ZelGripPointArray2& grips) {
    ZelDbMvBlockRef& reference = request.reference;
    // These grips are built without add, which passes a request that their constructor does not
    // take, so the class is tested here once for all of them.
    if (Zel::attributeMode(reference.database()) == Zel::AttributeMode::None ||
        !isGripClassEnabled(ZelGripMvBlockRefViewblockOffset::desc()))
        return;
    int32_t variant = 0;
    // A view block without a reference of its own is passed over and uses no variant.
    for (const XoDbObjectId block : reference.shownViewBlocks(request.viewDirection))
        if (reference.viewBlockRef(block))
            append(std::make_unique<ZelGripMvBlockRefViewblockOffset>(this, reference, block, ++variant,
                                                                      request.viewDirection),
                   request, grips);
}

// --- For the application ---

void addMvBlockGrips() {
    // A null state marks the factory for references that are in no edit state.
    addFactory<ZelGripFactoryMvBlockRef>(nullptr);
    addFactory<ZelGripFactoryMvBlockRefEditAttributes>(new ZelEditStateGripEditAttribute);
    // This state carries the default key, a null block and index -1. The attribute to edit is read
    // from the state that the manager returns for the reference.
    addFactory<ZelGripFactoryMvBlockRefEditAttributeJustification>(new ZelEditStateGripEditAttributeJustification);
    addFactory<ZelGripFactoryMvBlockRefViewBlockOffset>(new ZelEditStateGripEditViewBlock);
}

void attachMvBlockSelectGrip() {
    ZelDbMvBlockRef::desc()->addExtension(XoDbSelectGrip::desc(), &selectGrip);
}

// Call this while selectGrip still exists, or the class is left with a pointer to a destroyed
// object.
void detachMvBlockSelectGrip() {
    ZelDbMvBlockRef::desc()->removeExtension(XoDbSelectGrip::desc());
}
