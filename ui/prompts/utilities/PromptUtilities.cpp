/*
 * Asks the user for yes or no, objects, points, files and symbol names, and turns the host's
 * replies into the results that command modules expect. The public functions are mostly thin:
 * yes/no answers meet in takeYesNo, single picks in pickEntity, names in askSymbolName and file
 * choices in getFileNavDialog. The kinds of result differ, from PromptResult to 1 or 0, bool and
 * ErrorStatus, so check which one a function uses before testing it. getPoints writes to the
 * caller's array while it runs, so points picked before a failure remain there.
 */
#include "ui/prompts/utilities/PromptUtilities.h"

#include "base/app/Messages.h"
#include "base/data/Access.h"
#include "base/geometry/EntityGeometry.h"
#include "host/ap/FileDialog.h"
#include "host/ap/HostServices.h"
#include "host/db/Database.h"
#include "host/db/entities/Arcs.h"
#include "host/db/entities/Polyline.h"
#include "host/db/entities/Splines.h"
#include "host/db/tables/SymbolNames.h"
#include "host/ed/input/GetInput.h"
#include "host/gi/Color.h"
#include "host/gs/Screen.h"
#include "ui/prompts/EntityPick.h"
#include "ui/prompts/KeywordChoice.h"
#include "ui/prompts/PrEntity.h"
#include "ui/prompts/PrEntitySet.h"
#include "ui/prompts/PromptValues.h"
#include "util/text/CoreTexts.h"
#include "util/text/SharedTexts.h"

using Volo::ErrorStatus;

namespace {

constexpr int32_t kPressEnter = 11714, kFileNotFound = 11734, kNoSuchObject = 11758, kNameObject = 11759,
                  kPickObject = 11760, kNameNotValid = 11773, kTooFewPoints = 11811, kNoOutline = 11896,
                  kSelectObject = 11841, kNextPoint = 11844, kFirstPoint = 11845, kNameNotUsable = 11862;
constexpr int kInverting = XoGsScreen::kExclusiveOr;  // drawing twice erases it
constexpr int32_t kEraseSelected = 11764;
constexpr ZelKeywordTexts kYes{11548, ZelSharedText::kYes}, kNo{11547, ZelSharedText::kNo};
// The order of the rows carries meaning: takeYesNo reads index 0 as Yes, and getYesNo passes 0 or
// 1 as the default. Swapping the rows would invert the answers.
constexpr Zelu::KeywordRow kYesNo[] = {{L"Yes", kYes}, {L"No", kNo}};

int takeYesNo(std::optional<int> choice, bool& answer) {
    if (!choice)
        return PromptResult::Cancelled;
    answer = choice == 0;
    return PromptResult::Value;
}

// Lets callers add exactly one blank before the keyword list: "Erase? " becomes "Erase?". Text
// that consists only of blanks ends up empty, which the loop checks before it calls back().
std::wstring withoutTrailingBlanks(std::wstring text) {
    while (!text.empty() && std::iswspace(static_cast<wint_t>(text.back())))
        text.pop_back();
    return text;
}

bool pickEntity(const wchar_t* prompt, XoDbEntityName& name) {
    XoGePoint3d point;
    const ZelRmCString text = prompt ? ZelRmCString(prompt) : zelText(kSelectObject);
    // A miss and a cancelled pick are not told apart: whatever differs from Normal prints the same
    // message and returns false.
    const bool isPicked = xoedEntSel(text.c_str(), name, point) == XoResult::Normal;
    if (!isPicked)
        zelPrintFailure(ZelPickText::kNothingThere);
    return isPicked;
}

// Supplies the line break and the colon itself, so callers pass the bare text: "Name" is shown as
// "Name: " on a new line.
int askText(const ZelRmCString& message, bool allowsBlanks, ZelRmCString& answer) {
    return xoedGetString(allowsBlanks, (L"\n" + message + L": ").c_str(), answer);
}

void drawChain(const XoArray<XoGePoint3d>& points, int color) {
    // Starting at 1 makes an empty array or a single point draw nothing; four points give three
    // segments.
    for (size_t i = 1; i < points.size(); ++i)
        xoedGrDraw(points[i - 1], points[i], color, 0);
}

// A null database counts as one that allows extended names.
bool hasExtendedNames(const XoDbDatabase* database) {
    return !database || database->header().integer(XoDbSetting::ExtendedNames) != 0;
}

// Repeats the question until the reply is a valid name whose existence matches mustExist. The name
// is written only on acceptance, so a cancelled question leaves the caller's text as it was.
int askSymbolName(const ZelRmCString& message, const XoRxClass* recordClass, ZelRmCString& name, XoDbDatabase* database,
                  bool mustExist, bool allowsBar) {
    ZelRmCString answer;
    while (askText(message, hasExtendedNames(database), answer) == XoResult::Normal) {
        XoDbObjectId record;
        if (xodbSNValid(answer.c_str(), allowsBar, database) != XoResult::Normal) {
            // One comparison serves both directions. With mustExist true, the lookup has to return
            // Ok; with false, any other status accepts the name. For a new layer name that is
            // already taken, true == false fails and the user is asked again.
            zelPrint(kNameNotValid, answer);
        } else if ((Zel::findRecord(recordClass, answer.c_str(), database, record) == ErrorStatus::Ok) == mustExist) {
            name = answer;
            return PromptResult::Value;
        } else {
            zelPrint(kNameNotUsable, answer);
        }
    }
    return PromptResult::Cancelled;
}

}  // namespace

int Zelu::getYesNo(const wchar_t* message, bool& answer, bool defaultYes) {
    const auto withList = [text = withoutTrailingBlanks(ZelRmCString(message))](const ZelRmCString& list) {
        return text + L" " + list;
    };
    // The default is an index into kYesNo, hence 0 for Yes and 1 for No. The lambda holds its own
    // trimmed copy of the message and joins it to the list that askChoice hands over.
    return takeYesNo(askChoice(withList, keywordsOf(kYesNo), defaultYes ? 0 : 1, ListedKeywords::All), answer);
}

int Zelu::getYesNo(const wchar_t* message, bool& answer) {
    return getYesNo(message, answer, false);
}

int Zelu::getYesNo(bool& answer) {
    return getYesNo(zelText(kEraseSelected).c_str(), answer);
}

int Zelu::getYesNoPrompt(const wchar_t* message, bool& answer) {
    const ZelKeywordArray keywords = keywordsOf(kYesNo);
    const std::wstring text = withoutTrailingBlanks(ZelRmCString(message)) + L" " + keywords.displayList();
    ZelUiPromptKeyWord prompt(text, keywords.initGetString());
    int index = 0;
    // The index is read only if both conditions hold. A reply that matches no keyword therefore
    // ends as Cancelled, just like a prompt that was broken off.
    const bool isAnswered = prompt.go() == PromptResult::Value && keywords.findGlobal(prompt.input(), index);
    return takeYesNo(isAnswered ? std::optional(index) : std::nullopt, answer);
}

int Zelu::getEntity(XoDbObjectId& id) {
    ZelUiPrEntity prompt(zelText(kPickObject));
    // Makes Enter come back as Empty, which is the way to the typed entry below.
    prompt.setNullAllowed(true);
    prompt.setRejectLocked(true);
    const int result = prompt.go();
    if (result == PromptResult::Value) {
        id = prompt.objectId();
        return 1;
    }
    ZelRmCString text;
    // The order of the conditions matters: the text question appears only after Empty, so a
    // cancelled pick returns 0 at once instead of asking a second time.
    if (result != PromptResult::Empty || askText(zelText(kNameObject), false, text) != XoResult::Normal ||
        text.isEmpty())
        return 0;
    const XoDbObjectId named = Zel::objectByText(text.c_str(), xodbWorkingDatabase());
    if (named.isNull()) {
        zelPrintFailure(kNoSuchObject);
        return 0;
    }
    id = named;
    return 1;
}

bool Zelu::pickEntityId(const wchar_t* prompt, XoDbObjectId& id) {
    XoDbEntityName name{};
    if (!pickEntity(prompt, name))
        return false;
    // Reached only after a successful pick. pickEntity has already told the user about a miss, so
    // the status reported here concerns just the conversion from name to id.
    const ErrorStatus status = xodbGetObjectId(id, name);
    zelBaseReportStatus(status);
    return status == ErrorStatus::Ok;
}

XoDbEntity* Zelu::pickAndOpenEntity(const wchar_t* prompt, XoDb::OpenMode mode) {
    XoDbEntityName name{};
    XoDbObjectId id;
    XoDbEntity* entity = nullptr;
    // Short-circuiting keeps the steps in order: no conversion without a pick, and no opening
    // without an id.
    if (pickEntity(prompt, name) && xodbGetObjectId(id, name) == ErrorStatus::Ok)
        xodbOpenObject(entity, id, mode);  // stays null on failure
    return entity;
}

// Filters twice. The prompt admits four classes of curve, then isProfileCurve checks the picked
// one, so a polyline can pass the first test and fail the second. In that case a message appears
// and a new prompt starts.
int Zelu::selectCurve(const ZelRmCString& message, XoDbObjectId& id) {
    while (true) {
        ZelUiPrEntitySetSingle prompt(message);
        for (XoRxClass* const curveClass :
             {XoDbPolyline::desc(), XoDbCircle::desc(), XoDbEllipse::desc(), XoDbSpline::desc()})
            prompt.addAllowedClass(curveClass);
        if (prompt.go() != PromptResult::Value)
            return 0;
        if (Zel::isProfileCurve(prompt.selectedIds().front())) {
            id = prompt.selectedIds().front();
            return 1;
        }
        zelPrint(kNoOutline);
    }
}

ErrorStatus Zelu::getPoints(XoArray<XoGePoint3d>& points) {
    ZelUiPromptPoint prompt(zelText(kFirstPoint));
    prompt.nullAllowed = true;
    // Whatever is not Value ends the input, including Enter, which nullAllowed permits. The number
    // of points then decides between success and failure.
    while (prompt.go() == PromptResult::Value) {
        // A repeat of the last point would add a segment without length, so it is skipped and the
        // same question is asked again.
        if (!points.isEmpty() && prompt.point.isEqualTo(points.back()))
            continue;
        if (!points.isEmpty())
            xoedGrDraw(points.back(), prompt.point, kInverting, 0);
        points.append(prompt.point);
        prompt.basePoint = prompt.point;
        prompt.useBasePoint = true;
        prompt.setMessage(zelText(kNextPoint).c_str());
    }
    if (points.length() < 2) {
        zelPrintFailure(kTooFewPoints);
        return ErrorStatus::InvalidInput;
    }
    // Erases the preview by drawing the same segments again in the inverting colour. Picks A, B
    // and C in an array that began empty drew AB and BC, and this pass removes both. The early
    // return above needs no such pass, as one point draws no line.
    drawChain(points, kInverting);
    return ErrorStatus::Ok;
}

void Zelu::drawTemporaryPolyline(const XoArray<XoGePoint3d>& points, bool isClosed, bool alternateColor) {
    constexpr int kMagenta = 6;
    const int color = alternateColor ? kMagenta : XoCmColor::kWhite;
    drawChain(points, color);
    // Adds the closing segment, the fourth for four points. The check keeps front() and back()
    // away from an empty array.
    if (isClosed && !points.isEmpty())
        xoedGrDraw(points.front(), points.back(), color, 0);
}

ErrorStatus Zelu::getFileNavDialog(bool save, const wchar_t* title, const wchar_t* defaultName,
                                   const wchar_t* extensions, ZelRmCString& path, bool optionSixteen, bool optionFour) {
    // Bit 2 is set for every dialog, and the two options add their own bits. Opening with both
    // gives 0 | 2 | 4 | 16 = 22.
    const int flags = (save ? XoFileDialog::Save : 0) | 2 | (optionFour ? 4 : 0) | (optionSixteen ? 16 : 0);
    resbuf* list = nullptr;
    const int result = xoedGetFileNavDialog(title, defaultName, extensions, L"KWP_DEFAULTFNAME", flags, list);
    // Wrapped before the checks, so the early return leaves the list with an owner too.
    const XoResbufPtr answer(list);
    if (result != XoResult::Normal || !answer || answer->type != XoRb::Text)
        return ErrorStatus::InvalidInput;
    path = answer->text;
    return ErrorStatus::Ok;
}

ErrorStatus Zelu::getOpenFileName(const wchar_t* title, const wchar_t* defaultName, const wchar_t* extensions,
                                  ZelRmCString& path, bool optionSixteen, bool optionFour) {
    return getFileNavDialog(false, title, defaultName, extensions, path, optionSixteen, optionFour);
}

ErrorStatus Zelu::getSaveFileName(const wchar_t* title, const wchar_t* defaultName, const wchar_t* extensions,
                                  ZelRmCString& path, bool optionSixteen, bool optionFour) {
    return getFileNavDialog(true, title, defaultName, extensions, path, optionSixteen, optionFour);
}

ErrorStatus Zelu::findFile(const wchar_t* fileName, ZelRmCString& path) {
    // Null is searched for as empty text. An empty result is the sign that nothing was found.
    const std::wstring found = xoapFindFile(fileName ? fileName : L"");
    if (found.empty()) {
        Zel::showFailure(kZelCoreName, kFileNotFound, fileName);
        return ErrorStatus::InvalidInput;
    }
    path = found;
    return ErrorStatus::Ok;
}

// Both the typed text and the result of the call are dropped, so cancelling ends the wait as well.
void Zelu::waitForEnter(const wchar_t* prompt) {
    const ZelRmCString text = prompt ? ZelRmCString(prompt) : zelText(kPressEnter);
    ZelRmCString ignored;
    xoedGetString(false, text.c_str(), ignored, 256);
}

int Zelu::getNewSymbolName(const ZelRmCString& message, XoRxClass* recordClass, ZelRmCString& name,
                           XoDbDatabase* database) {
    return askSymbolName(message, recordClass, name, database, /*mustExist=*/false, /*allowsBar=*/false);
}

int Zelu::getExistingSymbolName(const ZelRmCString& message, XoRxClass* recordClass, ZelRmCString& name,
                                XoDbDatabase* database, bool allowVerticalBar) {
    return askSymbolName(message, recordClass, name, database, /*mustExist=*/true, allowVerticalBar);
}

// Gives the same answer that askSymbolName uses to decide whether a typed name may contain blanks.
// Without a working database it is true.
bool Zelu::extendedNamesAllowed() {
    return hasExtendedNames(xodbWorkingDatabase());
}
