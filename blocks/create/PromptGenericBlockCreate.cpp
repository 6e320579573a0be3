/*
 * Drags one reference through up to three phases and stores a clone of it after each complete
 * pass. In dragPhase(), sampler() turns input into a raw point or a current number, and update()
 * writes that to the reference. A keyword ends the drag, runs its handler and starts the same
 * phase again, with prompt and keywords prepared anew because the handler may have changed the
 * reference. Rotations are stored relative to m_angleOffset and shown to the user with it added.
 */
#include "blocks/create/PromptGenericBlockCreate.h"

#include <numbers>

#include "app/CoreApp.h"
#include "app/Entry.h"
#include "base/blocks/MaskBlockRef.h"
#include "base/blocks/MvBlockRef.h"
#include "base/data/Append.h"
#include "base/session/RegDefs.h"
#include "base/units/Ucs.h"
#include "blocks/create/BlockCreateTexts.h"
#include "host/ap/DocumentManager.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/entities/Lines.h"
#include "host/db/objects/AnnotationScales.h"
#include "host/ed/WinMsg.h"
#include "host/ed/input/UnitText.h"
#include "ui/prompts/KeywordChoice.h"
#include "ui/prompts/PrEntity.h"
#include "ui/prompts/PrValues.h"
#include "util/text/CoreTexts.h"

using Volo::ErrorStatus;
using XoDb::OpenMode;
namespace Text = ZelBlockCreateText;

namespace {

constexpr double kSmallestChange = 1e-8;  // of a dragged angle or scale

// In the order of the jig's enum Keyword.
constexpr Zelu::KeywordRow kKeywords[] = {
    {L"NAme", Text::kName},         {L"X", Text::kX},         {L"Y", Text::kY},       {L"Z", Text::kZ},
    {L"Rotation", Text::kRotation}, {L"Match", Text::kMatch}, {L"Undo", Text::kUndo}, {L"Base", Text::kBase},
};

// The values are indexes into kMatchKeywords, since askWhatToMatch() casts the chosen row to this
// type. Keep both in the same order.
enum Matched : int { kMatchName, kMatchX, kMatchY, kMatchZ, kMatchRotation, kMatchAll };
constexpr Zelu::KeywordRow kMatchKeywords[] = {
    {L"Name", Text::kMatchName},         {L"X", Text::kMatchX},     {L"Y", Text::kMatchY}, {L"Z", Text::kMatchZ},
    {L"Rotation", Text::kMatchRotation}, {L"All", Text::kMatchAll},
};

constexpr const wchar_t *kNameKey = L"BlkDefName", *kRotationKey = L"Rotation";
constexpr const wchar_t *kScaleOnScreenKey = L"SetScaleOnScreen", *kRotationOnScreenKey = L"SetRotationOnScreen";
// Pairs each stored key with its factor, so that loading and saving walk the same table and cannot
// mix up the axes.
constexpr struct {
    const wchar_t* key;
    double XoGeScale3d::*factor;
} kScaleKeys[] = {{L"Xscale", &XoGeScale3d::sx}, {L"Yscale", &XoGeScale3d::sy}, {L"Zscale", &XoGeScale3d::sz}};

std::optional<Matched> askWhatToMatch() {
    const std::optional<int> choice = Zelu::askChoice(Text::kAskWhatToMatch, kMatchKeywords, kMatchAll);
    return choice ? std::optional(static_cast<Matched>(*choice)) : std::nullopt;
}

// Copies what was asked for and keeps the rest. With kMatchY, a block scaled (1, 1, 1) and a
// source scaled (2, 3, 4), the block ends up with (1, 3, 1).
void takeProperties(ZelDbBlockRef& block, const ZelDbBlockRef& source, Matched matched) {
    const auto wants = [&](Matched property) { return matched == property || matched == kMatchAll; };
    const XoGeScale3d &own = block.blockRefScale(), &other = source.blockRefScale();
    block.blockRefSetScale(
        {wants(kMatchX) ? other.sx : own.sx, wants(kMatchY) ? other.sy : own.sy, wants(kMatchZ) ? other.sz : own.sz});
    if (wants(kMatchName))
        block.setDefinition(source.blockRefDefinitionId());
    if (wants(kMatchRotation))
        block.blockRefSetRotation(source.blockRefRotation());
}

void appendBasePoints(XoDbObjectId blockId, XoDbObjectId layer, std::vector<XoGeVector3d>& offsets) {
    const XoDbOpened<XoDbBlockTableRecord> block(blockId);
    if (!block)
        return;
    // Offsets run from the point to the block's origin, so adding one to a picked position gives
    // the place of the origin. A point at (2, 0) in a block with its origin at (0, 0) gives (-2,
    // 0).
    for (const XoDbObjectId id : block->entityIds())
        if (const XoDbOpened<XoDbPoint> point(id); point && point->layerId() == layer)
            offsets.push_back(block->origin() - point->position());
}

// An entity without the protocol extension counts as not annotative.
bool isAnnotative(const XoDbEntity& entity) {
    const auto* const extension = xoCast<XoDbAnnotativeObjectPE>(entity.queryX(XoDbAnnotativeObjectPE::desc()));
    return extension && extension->annotative(&entity);
}

// A scale is a plain number, also in drawings that show lengths in feet and inches.
std::wstring scaleText(double scale) {
    return xodbRToS(scale, static_cast<int>(XoDbDistanceUnits::Decimal));
}

// Returns the same direction as an angle from 0 up to a full turn.
double withinOneTurn(double angle) {
    constexpr double kTurn = 2 * std::numbers::pi;
    // The remainder lies between minus and plus half a turn: 270 degrees becomes -90 and is lifted
    // back to 270. A tiny negative rounding error becomes 0 instead of almost a full turn, which
    // would read as 360 degrees in the prompt.
    const double nearest = std::remainder(angle, kTurn);
    return nearest < -kSmallestChange ? nearest + kTurn : std::max(nearest, 0.0);
}

}  // namespace

// Reacts to the release because a key that is held down repeats its WM_KEYDOWN. The callback gets
// no jig to work on, so it goes through the command line, and the word has to match the "Base" row
// of kKeywords.
void mvBlockCtrlKeyWatch(const XoWindowMessage* message) {
    if (message && message->message == WM_KEYUP && message->wParam == kXoEdControlKey)
        xoapDocManager()->executeString(xoapCurrentDocument(), L"_Base\n", false, true, true);
}

// Begins the definition of a member function of the jig.
#define ZEL_BLOCK_JIG(Result)        \
    template <class TDb, class TCom> \
    Result ZelUiPromptGenericBlockCreateEx<TDb, TCom>

template <class TDb, class TCom>
ZelUiPromptGenericBlockCreateEx<TDb, TCom>::ZelUiPromptGenericBlockCreateEx(const ZelBlockKind& kind)
    : Parent(kind.dictionaryKey, kind.definitionClass()), m_kind(kind), m_keywords(Zelu::keywordsOf(kKeywords)) {
    // Nothing has been placed yet, and onUndo() relies on there being a last placement.
    m_keywords.enable(false, kUndo, kUndo);
    const auto object = block();
    if (!object)
        return;
    XoDbDatabase* const db = object->ownerId().database();
    Zel::setUpNewEntity(*object, db);
    XoDbObjectIdArray definitions;
    ZelDict(kind.dictionaryKey, kind.definitionClass(), db).ids(definitions);
    if (!definitions.isEmpty())
        object->setDefinition(definitions.front());
    m_angleOffset = Zel::ucsAngle(db);
    // Gives the user's angle 0: with the UCS turned by 30 degrees, the stored rotation is -30, and
    // adding the offset gives 0 again.
    object->blockRefSetRotation(-m_angleOffset);
    this->reportChange();
}

template <class TDb, class TCom>
ZelUiPromptGenericBlockCreateEx<TDb, TCom>::~ZelUiPromptGenericBlockCreateEx() {
    // Otherwise the watch would outlive the jig and go on entering "Base" at later releases of the
    // key.
    watchCtrlKey(false);
}

ZEL_BLOCK_JIG(void)::afterMatch(const ZelDbEntity&, ZelDbEntity& object) {
    static_cast<TDb&>(object).releaseAnchor();
}

// --- The drag ---

ZEL_BLOCK_JIG(void)::doDrag() {
    // Enter or Escape at the insertion point ends the loop. kModeless skips the remaining phases
    // and the commit, and starts again at the insertion point with the same reference. In the
    // number phases Enter does not end the run, because settleNumber() turns it into kNormal.
    for (int32_t met = XoEdJig::kNormal; met == XoEdJig::kNormal || met == XoEdJig::kModeless;) {
        met = dragPhase(Phase::InsertionPoint);
        if (met == XoEdJig::kNormal && m_scaleOnScreen.isOn())
            met = dragPhase(Phase::Scale);
        if (met == XoEdJig::kNormal && m_rotationOnScreen.isOn())
            met = dragPhase(Phase::Rotation);
        if (met == XoEdJig::kNormal)
            commit();
    }
}

// Returns kNormal, kModeless, kEmpty or kCancel.
ZEL_BLOCK_JIG(int32_t)::dragPhase(Phase phase) {
    m_phase = phase;
    // A status that is neither an enabled keyword nor one of the four results simply drags again.
    // Losing the reference counts as a cancel.
    while (const auto object = block()) {
        prepareKeywords(*object);
        preparePrompt(*object);
        const int32_t met = this->drag();
        if (int keyword = 0; met > 0 && m_keywords.findEnabled(met, keyword))
            runKeyword(keyword);
        else if (met == XoEdJig::kNormal || met == XoEdJig::kModeless || met == XoEdJig::kEmpty ||
                 met == XoEdJig::kCancel)
            return met;
    }
    return XoEdJig::kCancel;
}

ZEL_BLOCK_JIG(void)::prepareKeywords(const ZelDbBlockRef& block) {
    // Stores the new definition before comparing, since rebuildBasePoints() reads m_definitionId.
    // The points are rebuilt only on a change, as a rebuild also drops the base point in use.
    if (std::exchange(m_definitionId, block.blockRefDefinitionId()) != block.blockRefDefinitionId())
        rebuildBasePoints();
    const bool offersBase = m_phase == Phase::InsertionPoint && !m_basePoints.empty();
    m_keywords.enable(!m_createdIds.isEmpty(), kUndo, kUndo);
    m_keywords.enable(offersBase, kBase, kBase);
    // A value that is going to be dragged is not offered as a keyword as well; the first call
    // covers the range from X to Z.
    m_keywords.show(!m_scaleOnScreen.isOn(), kXScale, kZScale);
    m_keywords.show(!m_rotationOnScreen.isOn(), kRotation, kRotation);
    watchCtrlKey(offersBase);
}

ZEL_BLOCK_JIG(void)::preparePrompt(const ZelDbBlockRef& block) {
    // Taken before the drag starts, so Enter restores the value shown in the prompt and not the
    // last one under the cursor. For the scale, that is the X factor.
    m_confirmedScale = block.blockRefScale().sx;
    m_confirmedAngle = withinOneTurn(block.blockRefRotation() + m_angleOffset);
    const ZelRmCString list = m_keywords.displayList();
    const std::wstring text =
        m_phase == Phase::Scale      ? xoFormat(zelText(Text::kDragScale), list, scaleText(m_confirmedScale))
        : m_phase == Phase::Rotation ? xoFormat(zelText(Text::kDragRotation), list, xodbAngToS(m_confirmedAngle))
                                     : xoFormat(zelText(Text::kDragInsertionPoint), list);
    this->setDispPrompt(xoFormat(L"\n%s: ", text).c_str());
}

// The flag follows what the host reports. A failed registration is tried again at the next call,
// and a watch that could not be removed still counts as registered.
ZEL_BLOCK_JIG(void)::watchCtrlKey(bool on) {
    if (on && !m_isWatchRegistered)
        m_isWatchRegistered = xoedRegisterWatchWinMsg(&mvBlockCtrlKeyWatch);
    else if (!on && m_isWatchRegistered)
        m_isWatchRegistered = !xoedRemoveWatchWinMsg(&mvBlockCtrlKeyWatch);
}

ZEL_BLOCK_JIG(int32_t)::sampler() {
    // Has to come before the acquire call, which reads its input against this list.
    this->setKeywordList(m_keywords.initGetString().c_str());
    return m_phase == Phase::InsertionPoint ? samplePoint()
           : m_phase == Phase::Scale        ? sampleScale()
                                            : sampleRotation();
}

ZEL_BLOCK_JIG(int32_t)::samplePoint() {
    this->setUserInputControls(XoEdJig::kEmptyAccepted | XoEdJig::k3d | XoEdJig::kBlankEnds);
    const XoGePoint3d before = m_rawPoint;
    const int32_t met = this->acquirePoint(m_rawPoint);
    // An unmoved cursor is reported as no change, so the reference is not updated for nothing.
    return met == XoEdJig::kNormal && m_rawPoint.isEqualTo(before) ? int32_t{XoEdJig::kNoChange} : met;
}

// Stores an acquired number in `current` and returns the sampler's status. Enter takes the confirmed value.
static int32_t settleNumber(int32_t met, double sampled, double confirmed, double& current) {
    if (met != XoEdJig::kNormal && met != XoEdJig::kEmpty)
        return met;
    // With a current value of 2, a sample of 2 gives kNoChange and one of 2.5 gives kNormal. Enter
    // gives kNormal even if the value stays the same, so that the phase can finish.
    const double before = std::exchange(current, met == XoEdJig::kEmpty ? confirmed : sampled);
    const bool isSame = met == XoEdJig::kNormal && std::abs(current - before) <= kSmallestChange;
    return isSame ? XoEdJig::kNoChange : XoEdJig::kNormal;
}

ZEL_BLOCK_JIG(int32_t)::sampleScale() {
    this->setUserInputControls(XoEdJig::kEmptyAccepted | XoEdJig::kNoZero | XoEdJig::kNoNegative | XoEdJig::kBlankEnds);
    double scale = 0;
    const int32_t met = this->acquireDist(scale);
    // A cursor on the base of the distance would shrink the reference to nothing. Returning here
    // leaves m_currentScale as it was.
    if (met == XoEdJig::kNormal && std::abs(scale) <= XoGeContext::gTol.equalPoint)
        return XoEdJig::kNoChange;
    return settleNumber(met, scale, m_confirmedScale, m_currentScale);
}

ZEL_BLOCK_JIG(int32_t)::sampleRotation() {
    this->setUserInputControls(XoEdJig::kOrtho | XoEdJig::kEmptyAccepted | XoEdJig::kBlankEnds);
    double angle = 0;
    // The angle is measured around the picked point, which is also where a base point in use is
    // held.
    const int32_t met = this->acquireAngle(angle, m_rawPoint);
    return settleNumber(met, angle, m_confirmedAngle, m_currentAngle);
}

ZEL_BLOCK_JIG(bool)::update() {
    const auto object = block();
    if (!object)
        return false;
    if (m_phase == Phase::Scale) {
        object->blockRefSetScale(XoGeScale3d(m_currentScale));
        this->reportChange();
    } else if (m_phase == Phase::Rotation) {
        object->blockRefSetRotation(m_currentAngle - m_angleOffset);
        this->reportChange(ZelProperty::kRotation);
    }
    // Scale and rotation also change where the base point lies relative to the origin, so the
    // reference must be placed again, after the new values are set.
    if (m_phase == Phase::InsertionPoint || m_basePointIndex >= 0)
        placeAtCursor(*object);
    return true;
}

// Keeps the base point, if one is in use, at the picked point.
ZEL_BLOCK_JIG(void)::placeAtCursor(ZelDbBlockRef& block) {
    m_insertionPoint = m_rawPoint;
    // The offset is in the block's own coordinates and has to be scaled and turned first. For a
    // pick at (10, 0), an offset of (-2, 0) and a scale of 3 without rotation, the origin goes to
    // (4, 0) and the base point stays at (10, 0).
    if (m_basePointIndex >= 0)
        m_insertionPoint += block.definitionToWorld() * m_basePoints[static_cast<size_t>(m_basePointIndex)];
    block.setLocation(m_insertionPoint);
    this->reportChange(ZelProperty::kLocation);
}

ZEL_BLOCK_JIG(void)::rebuildBasePoints() {
    m_basePoints.clear();
    // An old index could point past the end of the new list or at an unrelated point.
    m_basePointIndex = -1;
    XoDbObjectId layer;
    // A kind without viewBlocks, or a drawing without the layer, has no base points, and
    // prepareKeywords() then does not offer "Base".
    if (m_kind.viewBlocks &&
        Zel::findRecord(XoDbLayerTableRecord::desc(), L"DefPoints", xodbWorkingDatabase(), layer) == ErrorStatus::Ok)
        for (const XoDbObjectId viewBlock : m_kind.viewBlocks(m_definitionId))
            appendBasePoints(viewBlock, layer, m_basePoints);
}

ZEL_BLOCK_JIG(void)::commit() {
    XoDbObjectId id;
    // The drawing gets a clone, so the dragged reference keeps its values for the next placement.
    // If adding fails, the id stays null and there is nothing to undo.
    zelBaseReportStatus(this->addToDrawing(std::unique_ptr<XoDbEntity>(xoCast<XoDbEntity>(block()->clone())), id));
    if (!id.isNull()) {
        m_createdIds.append(id);
        onCommitted(id);
    }
    loadSaveSettings(false);
}

// --- Keywords ---

ZEL_BLOCK_JIG(void)::runKeyword(int keyword) {
    using Jig = ZelUiPromptGenericBlockCreateEx;
    // Indexed by Keyword, like the rows of kKeywords. A new keyword needs the same position in the
    // enum, the rows and this table.
    constexpr void (Jig::*kHandlers[])() = {&Jig::onName,     &Jig::onXScale, &Jig::onYScale, &Jig::onZScale,
                                            &Jig::onRotation, &Jig::onMatch,  &Jig::onUndo,   &Jig::onBase};
    // With its bounds sanitizer on, gcc 12 miscompiles a call made directly through an array element.
    const auto handler = kHandlers[keyword];
    (this->*handler)();
}

ZEL_BLOCK_JIG(void)::onName() {
    ZelStrObjIdList names;
    ZelDict(m_kind.dictionaryKey, m_kind.definitionClass(), xodbWorkingDatabase()).fill(names);
    promptForStyleName(names, this->properties(), TCom::kDefinitionName, zelText(Text::kDefinitionWord));
    this->reportChange(TCom::kDefinition);
}

ZEL_BLOCK_JIG(void)::onXScale() {
    askScale(Text::kAskXScale, ZelBlockProperty::kXScale);
}
ZEL_BLOCK_JIG(void)::onYScale() {
    askScale(Text::kAskYScale, ZelBlockProperty::kYScale);
}
ZEL_BLOCK_JIG(void)::onZScale() {
    askScale(Text::kAskZScale, ZelBlockProperty::kZScale);
}

ZEL_BLOCK_JIG(void)::askScale(int32_t message, int32_t property) {
    // The 1 stands in if the property cannot be read.
    XoVariant factor(1.0);
    this->properties()->get(property, factor);
    const double present = factor.toReal().value_or(1);
    // Refuses zero alone, whereas sampleScale() also asks for no negative numbers.
    ZelUiPrDistDef prompt(zelText(message), {}, PromptMode::NoZero, present, scaleText(present));
    prompt.appendBlankToMessage();
    if (prompt.go() == PromptResult::Value)
        this->properties()->put(property, prompt.value());
}

ZEL_BLOCK_JIG(void)::onRotation() {
    ZelUiPrAngleDef prompt(zelText(Text::kAskRotation), {}, PromptAngleMode::Any, XoGePoint3d(),
                           currentSettings().rotation);
    prompt.appendBlankToMessage();
    // The answer is relative to the UCS. With an offset of 90 degrees, an answer of 0 is stored as
    // -90.
    if (prompt.go() == PromptResult::Value)
        this->properties()->put(ZelProperty::kRotation, prompt.value() - m_angleOffset);
}

ZEL_BLOCK_JIG(void)::onMatch() {
    ZelUiPrEntity pick(zelText(m_kind.matchMessage));
    pick.addAllowedClass(TDb::desc());
    // The second question is asked only after a successful pick; giving up either one leaves the
    // reference unchanged.
    const auto matched = pick.go() == PromptResult::Value ? askWhatToMatch() : std::nullopt;
    const XoDbOpened<ZelDbBlockRef> source(pick.objectId());
    if (!matched || !source)
        return;
    takeProperties(*block(), *source, *matched);
    this->reportChange();
}

ZEL_BLOCK_JIG(void)::onUndo() {
    // The reference was placed by this run, so a locked layer does not protect it.
    const XoDbOpened<ZelDbBlockRef> placed(m_createdIds.back(), OpenMode::ForWrite, {.onLockedLayer = true});
    if (!placed)
        return zelBaseReportStatus(placed.status());
    // Copy first, then erase: the dragged reference takes over the placed one's values, so the
    // user can place it again.
    block()->copyFrom(placed.get());
    this->reportChange();
    zelBaseReportStatus(placed->erase());
    m_createdIds.pop_back();
}

ZEL_BLOCK_JIG(void)::onBase() {
    // Steps through the points and then back to the insertion point: with two points the index
    // goes -1, 0, 1, -1. The next update() applies it.
    if (++m_basePointIndex == static_cast<int>(m_basePoints.size()))
        m_basePointIndex = -1;
}

// --- What the next run starts with ---

ZEL_BLOCK_JIG(auto)::currentSettings() const -> Settings {
    Settings settings;
    getDispatchPropertyString(this->properties(), TCom::kDefinitionName, settings.definitionName);
    settings.isScaleOnScreen = m_scaleOnScreen.isOn();
    settings.isRotationOnScreen = m_rotationOnScreen.isOn();
    if (const auto object = block()) {
        settings.scale = object->blockRefScale();
        // Kept as the user's angle, so a remembered rotation still fits when a later run starts in
        // another UCS.
        settings.rotation = withinOneTurn(object->blockRefRotation() + m_angleOffset);
    }
    return settings;
}

ZEL_BLOCK_JIG(void)::snapshotSettings() {
    Parent::snapshotSettings();
    // This is what saveSettings() compares with, so values that were just loaded are not written
    // back.
    m_savedSettings = currentSettings();
}

ZEL_BLOCK_JIG(void)::loadSaveSettings(bool loads) {
    Parent::loadSaveSettings(loads);
    if (block() && loads)
        loadSettings();
    else if (block() && this->sourceObjectId().isNull())
        saveSettings();
}

ZEL_BLOCK_JIG(void)::loadSettings() {
    const ZelRegDefsUi store(this->document()->database(), zelCoreApp(), toolName());
    const auto object = block();
    m_scaleOnScreen.set(store.getFlag(kScaleOnScreenKey, false));
    m_rotationOnScreen.set(store.getFlag(kRotationOnScreenKey, false));
    object->blockRefSetRotation(store.getAngle(kRotationKey, 0) - m_angleOffset);
    // The name of a definition that no longer exists is refused, and the first definition stays.
    putDispatchPropertyString(this->properties(), TCom::kDefinitionName, store.getText(kNameKey, L""));
    // The stored factors are not applied to an annotative reference, which keeps the scale it has.
    if (isAnnotative(*object))
        return;
    XoGeScale3d scale;
    for (const auto& axis : kScaleKeys)
        scale.*axis.factor = store.getReal(axis.key, 1);
    object->blockRefSetScale(scale);
}

// Writes only what differs from the values that were loaded or saved last.
ZEL_BLOCK_JIG(void)::saveSettings() {
    ZelRegDefsUi store(this->document()->database(), zelCoreApp(), toolName());
    // The new baseline is set at once, so the next placement writes only what has changed since
    // this one.
    const Settings now = currentSettings(), before = std::exchange(m_savedSettings, now);
    if (now.isScaleOnScreen != before.isScaleOnScreen)
        store.setFlag(kScaleOnScreenKey, now.isScaleOnScreen);
    if (now.isRotationOnScreen != before.isRotationOnScreen)
        store.setFlag(kRotationOnScreenKey, now.isRotationOnScreen);
    if (now.definitionName != before.definitionName)
        store.setText(kNameKey, now.definitionName.c_str());
    // For an annotative reference neither the rotation nor the factors are written; the switches
    // and the name already are.
    if (isAnnotative(*block()))
        return;
    if (std::abs(now.rotation - before.rotation) > kSmallestChange)
        store.setAngle(kRotationKey, now.rotation);
    for (const auto& axis : kScaleKeys)
        if (now.scale.*axis.factor != before.scale.*axis.factor)
            store.setReal(axis.key, now.scale.*axis.factor);
}

// The member definitions are visible only in this file, so another pair of types needs its own
// line here or it will not link.
template class ZelUiPromptGenericBlockCreateEx<ZelDbMaskBlockRef, IZelMaskBlockRef>;
template class ZelUiPromptGenericBlockCreateEx<ZelDbMvBlockRef, IZelMVBlockRef>;
