/*
 * Asks the command-line questions that come before a section is generated, starting from defaults
 * kept in the user's profile. The class works on a copy of the request: it lists the names in the
 * drawing, fills gaps from the profile, and then asks for a point or runs a menu of keywords until
 * the user generates or cancels. After success the copy replaces the request and the choices are
 * saved; after a cancel both stay as they were. The free functions below hold the single questions
 * and the reading and writing of the profile. Styles and display sets are stored there by name and
 * turned into ids through the lists, so the lists must be filled first.
 */
#include "graphics/sections/GenerateSectionPrompter.h"

#include "base/app/Application.h"
#include "base/app/Settings.h"
#include "base/display/DisplayManager.h"
#include "base/sections/Section2dResult.h"
#include "base/sections/Section2dStyle.h"
#include "base/session/RegDefs.h"
#include "base/session/Session.h"
#include "base/units/Ucs.h"
#include "graphics/sections/SectionTexts.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/ed/input/GetInput.h"
#include "ui/prompts/PrEntitySet.h"
#include "ui/prompts/PrValues.h"
#include "util/text/CoreTexts.h"
#include "util/text/SharedTexts.h"

namespace Text = ZelSectionText;

namespace {

constexpr const wchar_t* kProfileSection = L"GenerateSection";
constexpr const wchar_t *kStyleKey = L"StyleName", *kCopyStyleKey = L"CopyStyleName", *kDisplaySetKey = L"DisplaySet";
// Pairs each key with its coordinate, so that reading and writing loop over the same table and
// can't get out of step.
constexpr std::pair<const wchar_t*, double XoGePoint3d::*> kPointKeys[] = {
    {L"InsertPointX", &XoGePoint3d::x}, {L"InsertPointY", &XoGePoint3d::y}, {L"InsertPointZ", &XoGePoint3d::z}};

// The reverse of find(). An id that is not in the list, a null one included, gives an empty name,
// which then serves as an empty default in a prompt or as empty text in the profile.
ZelRmCString nameIn(const ZelStrObjIdList& names, XoDbObjectId id) {
    for (int i = 0; i < names.length(); ++i)
        if (names.idAt(i) == id)
            return names.nameAt(i);
    return {};
}

// `point` is only written for XoResult::Normal, in world coordinates.
int askPoint(int32_t message, const wchar_t* keywords, XoGePoint3d& point, std::wstring& keyword) {
    XoGePoint3d inUcs;
    // Sets the keywords for the prompt that follows, so nothing that asks the user may come
    // between the two calls.
    xoedInitGet(0, keywords);
    const int status = xoedGetPoint(nullptr, zelText(message).c_str(), inUcs);
    // For any other status the point keeps its value. That is how Enter, which gives
    // XoResult::None, accepts the point remembered from the profile. The keyword text is fetched
    // by a separate call and stays empty unless the status is Keyword.
    if (status == XoResult::Normal)
        point = Zel::ucsToWcs(inUcs);
    else if (status == XoResult::Keyword)
        xoedGetInput(keyword);
    return status;
}

}  // namespace

// --- The stage ---

bool ZelGenerateSectionPrompter::run() {
    if (!m_request)
        return false;
    // There is nothing to ask without the command line, nor when the dialog is to open for an
    // existing result. An existing result without the dialog still gets the menu.
    if (!m_request->commandLine || (m_request->dialog && !m_request->resultId.isNull()))
        return true;
    // The prompts below change this same object through m_working, so the reference sees their
    // answers.
    ZelUiDlgGenerateSectionParams& working = m_working.emplace(*m_request);
    listNames();
    // Must follow listNames(), since the names in the profile are looked up in the two lists.
    readGenerateSectionProfile(working.mode, working.insertionPoint, m_styles, working.styleId, working.copyStyleId,
                               m_displaySets, working.displaySetId);
    // If the dialog is to follow, the point is the only question here; otherwise the whole menu is
    // run.
    if (!(working.dialog ? promptInsertionPoint() : promptOptions()))
        return false;
    *m_request = working;
    writeGenerateSectionProfile(working.mode, working.insertionPoint, m_styles, working.styleId, working.copyStyleId,
                                m_displaySets, working.displaySetId);
    return true;
}

// Clears first, so a second run doesn't list names twice. If the styles can't be opened or there
// is no current display configuration, that list stays empty and its lookups find nothing.
void ZelGenerateSectionPrompter::listNames() {
    m_styles.clear();
    m_displaySets.clear();
    XoDbDatabase* database = xodbWorkingDatabase();
    if (ZelDbSection2dStyleDictionary styles(database); styles.open())
        styles.fill(m_styles);
    ZelDisplayManager* manager = zelBaseDisplayManager(zelBaseSession(), database);
    if (manager && !manager->currentConfiguration().isNull())
        manager->sets().fill(m_displaySets);
}

bool ZelGenerateSectionPrompter::promptInsertionPoint() {
    std::wstring keyword;
    const int status = askPoint(Text::kInsertionPointOrDialog, L"Dialog", m_working->insertionPoint, keyword);
    // Overwrites the flag: the dialog opens only if its keyword is given, while a point or Enter
    // goes on without it.
    m_working->dialog = keyword == L"Dialog";
    return status == XoResult::Normal || status == XoResult::None || m_working->dialog;
}

// The mode is looked at again in each round, so New and Replace change which prompt comes next.
bool ZelGenerateSectionPrompter::promptOptions() {
    Next next = Next::AskAgain;
    while (next == Next::AskAgain) {
        // Declared inside the loop so that it starts empty. After a cancelled prompt it is still
        // empty, and follow() turns an empty keyword into Next::Cancel; a keyword left from the
        // round before would be carried out again.
        std::wstring keyword;
        const int status =
            m_working->mode == ZelSectionMode::kReplace ? promptReplaceKeyword(keyword) : promptNewPoint(keyword);
        next = status == XoResult::Normal || status == XoResult::None ? Next::Generate : follow(keyword);
    }
    return next == Next::Generate;
}

// A typed keyword arrives here as Normal, which promptOptions would take as the signal to
// generate. It is therefore returned as Keyword, as askPoint does. Enter gives None and generates
// with the present settings.
int ZelGenerateSectionPrompter::promptReplaceKeyword(std::wstring& keyword) const {
    const bool is3d = m_working->kind == ZelSectionKind::k3d;
    xoedInitGet(0, is3d ? L"Objects Display Replace New" : L"Style Objects Display Replace New");
    const int status = xoedGetKword(zelText(is3d ? Text::kReplacing3d : Text::kReplacing2d).c_str(), keyword);
    return status == XoResult::Normal ? XoResult::Keyword : status;
}

int ZelGenerateSectionPrompter::promptNewPoint(std::wstring& keyword) {
    const bool is3d = m_working->kind == ZelSectionKind::k3d;
    return askPoint(is3d ? Text::kPlacing3d : Text::kPlacing2d,
                    is3d ? L"Type Objects Display Replace" : L"Type Style Objects Display Replace",
                    m_working->insertionPoint, keyword);
}

// The present kind is the default, and it stays if the prompt is cancelled.
void ZelGenerateSectionPrompter::promptKind() {
    const wchar_t* present = m_working->kind == ZelSectionKind::k3d ? L"3D" : L"2D";
    XoEdPromptKeyword prompt;
    prompt.setMessageAndKeywords(xoFormat(zelText(Text::kKind), present).c_str(), L"2D 3D");
    prompt.setDefaultKeyword(present);
    if (prompt.go() == XoEdPromptResult::Normal)
        m_working->kind = prompt.keyword() == L"3D" ? ZelSectionKind::k3d : ZelSectionKind::k2d;
}

// Carries out one keyword and says how the menu goes on. Settings lead back to the menu; a word
// that is not listed here, or none, cancels.
ZelGenerateSectionPrompter::Next ZelGenerateSectionPrompter::follow(const std::wstring& keyword) {
    ZelUiDlgGenerateSectionParams& working = *m_working;
    if (keyword == L"Replace") {
        // The mode changes only after a result was picked, so a failed pick leads back to the
        // prompt that was shown before. A successful one generates at once, without another round.
        if (!promptSectionResultToReplace(working.kind, working.resultId, working.resultHasEdits,
                                          working.insertionPoint))
            return Next::AskAgain;
        working.mode = ZelSectionMode::kReplace;
        return Next::Generate;
    }
    if (keyword == L"New")
        working.mode = ZelSectionMode::kNew;
    else if (keyword == L"Objects")
        promptSectionObjects(working.includedObjects, working.sourceObjects, working.excludedObjects);
    else if (keyword == L"Type")
        promptKind();
    else if (keyword == L"Style")
        promptNameFromList(m_styles, working.styleId, zelText(Text::kStyleName),
                           zelText(ZelSharedText::kStylesInDrawing), zelText(ZelSharedText::kStyle));
    else if (keyword == L"Display")
        promptNameFromList(m_displaySets, working.displaySetId, zelText(Text::kDisplaySetName),
                           zelText(Text::kDisplaySetList), zelText(Text::kDisplaySet));
    else
        return Next::Cancel;
    return Next::AskAgain;
}

// --- Its questions ---

void promptNameFromList(const ZelStrObjIdList& names, XoDbObjectId& id, const ZelRmCString& message,
                        const ZelRmCString& header, const ZelRmCString& label) {
    ZelUiPrStringDef prompt(message, nameIn(names, id), /*allowSpaces=*/true);
    // Ends without changing the id if the prompt is cancelled or the answer is empty. A name that
    // is not in the list is reported and asked for again.
    while (prompt.go() == PromptResult::Value && !prompt.value().isEmpty()) {
        if (prompt.value() == L"?") {
            xoutPrintf(L"\n%s", header);
            for (int i = 0; i < names.length(); ++i)
                xoutPrintf(L"\n  %s", names.nameAt(i));
        } else if (const XoDbObjectId found = names.find(prompt.value().c_str()); found.isNull()) {
            xoutPrintf(L"\n%s %s not found", label, prompt.value());
        } else {
            id = found;
            return;
        }
    }
}

bool promptSectionResultToReplace(int32_t kind, XoDbObjectId& resultId, bool& hasEdits, XoGePoint3d& insertionPoint) {
    const bool is3d = kind == ZelSectionKind::k3d;
    ZelUiPrEntitySetSingle prompt(zelText(is3d ? Text::kSelect3dResult : Text::kSelect2dResult));
    prompt.addAllowedClass(is3d ? ZelDbSection3dResult::desc() : ZelDbSection2dResult::desc());
    if (prompt.go() != PromptResult::Value)
        return false;
    // An answer of Value alone is not enough: the selection may be empty or its first id invalid,
    // and both count as nothing picked.
    const bool isPicked = !prompt.selectedIds().isEmpty() && prompt.selectedIds().front().isValid();
    resultId = isPicked ? prompt.selectedIds().front() : XoDbObjectId();
    hasEdits = false;
    // A 3D pick ends here with hasEdits false and insertionPoint unchanged; the steps below read
    // what a 2D result stores.
    if (!isPicked || is3d)
        return isPicked;
    const XoDbOpened<ZelDbSection2dResult> result(resultId);
    if (!result)
        return false;
    insertionPoint = result->location();
    hasEdits = result->hasEdits();
    return true;
}

void promptSectionObjects(XoDbObjectIdArray& included, const XoDbObjectIdArray& sourceObjects,
                          XoDbObjectIdArray& excluded) {
    ZelUiPrEntitySet prompt(zelText(Text::kSelectObjects));
    prompt.setRejectLocked(true);
    if (!included.isEmpty())
        prompt.addObjects(included);
    const int answer = prompt.go();
    if (answer == PromptResult::Value) {
        // Start with included A, B, excluded C and source object D, and let the user select B, C,
        // D. Excluded becomes C, A, B and included B, C, D. Dropping D leaves B, C as included,
        // and removing those from excluded leaves A. Everything that was included is thus put
        // aside first and taken back if it is still selected.
        excluded.append(std::exchange(included, prompt.selectedIds()));
        std::erase_if(included, [&](XoDbObjectId id) { return sourceObjects.contains(id); });
        const std::unordered_set<XoDbObjectId> taken(included.begin(), included.end());
        std::erase_if(excluded, [&](XoDbObjectId id) { return taken.contains(id); });
    } else if (answer == PromptResult::Empty) {
        excluded = std::exchange(included, {});
    }
    // Printed after a cancel too, when both lists are as they were and the count is the old one.
    zelPrint(Text::kObjectsSelected, included.length());
}

// --- The profile ---

void readGenerateSectionProfile(int32_t mode, XoGePoint3d& insertionPoint, const ZelStrObjIdList& styles,
                                XoDbObjectId& styleId, XoDbObjectId& copyStyleId, const ZelStrObjIdList& displaySets,
                                XoDbObjectId& displaySetId) {
    const ZelRegistryInfo* profile = zelBaseAppSettings();
    if (!profile)
        return;
    // A result that is being replaced already has a place, so the remembered point must not
    // overwrite it. A missing coordinate reads as 0.
    if (mode == ZelSectionMode::kNew)
        for (const auto& [key, coordinate] : kPointKeys)
            insertionPoint.*coordinate = Zel::readLength(*profile, kProfileSection, key, 0);
    // Tries two names: the remembered one, then the standard one, because the remembered style may
    // not exist in this drawing. If neither is listed, the id stays null.
    const auto readStyle = [&](const wchar_t* key, XoDbObjectId& id) {
        if (id.isNull())
            id = styles.find(profile->getText(kProfileSection, key, Zel::kStandardName).c_str());
        if (id.isNull())
            id = styles.find(Zel::kStandardName);
    };
    readStyle(kStyleKey, styleId);
    readStyle(kCopyStyleKey, copyStyleId);
    // Unlike the styles, this has no second try: the default name stands in for a missing entry,
    // but a remembered name that this drawing lacks leaves the id null.
    if (displaySetId.isNull())
        displaySetId = displaySets.find(profile->getText(kProfileSection, kDisplaySetKey, L"Section_Elev").c_str());
}

// Saves names because the lists are filled from one drawing, whereas the profile is read again for
// others, where the same name may have another id.
void writeGenerateSectionProfile(int32_t mode, const XoGePoint3d& insertionPoint, const ZelStrObjIdList& styles,
                                 XoDbObjectId styleId, XoDbObjectId copyStyleId, const ZelStrObjIdList& displaySets,
                                 XoDbObjectId displaySetId) {
    ZelRegistryInfo* profile = zelBaseAppSettings();
    if (!profile)
        return;
    if (mode == ZelSectionMode::kNew)
        for (const auto& [key, coordinate] : kPointKeys)
            Zel::writeLength(*profile, kProfileSection, key, insertionPoint.*coordinate);
    profile->setText(kProfileSection, kStyleKey, nameIn(styles, styleId).c_str());
    profile->setText(kProfileSection, kCopyStyleKey, nameIn(styles, copyStyleId).c_str());
    profile->setText(kProfileSection, kDisplaySetKey, nameIn(displaySets, displaySetId).c_str());
}

bool getPickedEntityAndPoint(const XoEdSetName& set, int32_t index, XoDbEntityName& entity, XoGePoint3d& point) {
    constexpr int kWithView = 2, kPickedByPoint = 1;
    constexpr int16_t kLayout[] = {XoRb::ListBegin, XoRb::Short, XoRb::EntityName, XoRb::Long,
                                   XoRb::ListBegin, XoRb::Short, XoRb::Point3d};
    // Indexes into kLayout, and so into `values`: 1 is the first Short, 2 the EntityName and 6 the
    // Point3d. They must be changed together with the layout.
    enum Place { kMethod = 1, kEntity = 2, kPoint = 6 };

    resbuf* list = nullptr;
    const int status = xoedSSNameXEx(list, set, index, kWithView);
    // Owns the list from here on, so it is released on each return. `values` points into it, which
    // is why the name and the coordinates are copied out before the end.
    const XoResbufPtr description(list);
    std::vector<const resbuf*> values;
    // Stops at the first entry whose type differs from the layout. Fewer than seven values
    // therefore mean another kind of description, and the fixed indexes below are used only when
    // all seven matched.
    for (const resbuf* value = list;
         value && values.size() < std::size(kLayout) && value->type == kLayout[values.size()]; value = value->next)
        values.push_back(value);
    if (status != XoResult::Normal || values.size() < std::size(kLayout) || values[kMethod]->int16 != kPickedByPoint)
        return false;
    entity = values[kEntity]->name;
    point = {values[kPoint]->point[0], values[kPoint]->point[1], values[kPoint]->point[2]};
    return true;
}
