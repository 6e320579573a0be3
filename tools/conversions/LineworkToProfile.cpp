// ZelConvertLineworkToProfileDef: stores closed curves in a new or an existing profile definition.
#include <optional>

#include "base/app/Messages.h"
#include "base/profiles/ProfileDef.h"
#include "base/units/Ucs.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "profiles/definitions/ProfileFromCurves.h"
#include "tools/conversions/ConversionCommands.h"
#include "tools/conversions/ConversionTexts.h"
#include "tools/conversions/LineworkProfile.h"
#include "ui/cmd/keywords/KeywordArray.h"
#include "ui/prompts/KeywordChoice.h"
#include "ui/prompts/PrValues.h"
#include "ui/prompts/utilities/PromptUtilities.h"
#include "util/dialogs/DefinitionDialogs.h"
#include "util/text/CoreTexts.h"

using Volo::ErrorStatus;
using namespace ZelConversion;

namespace {

// Returns false after a cancel. A curve that cannot be used is reported and left out.
bool askForRing(Text message, ZelLineworkProfile& linework) {
    XoDbObjectId curve;
    if (!Zelu::selectCurve(zelText(message), curve))
        return false;
    // Tested before the curve is added, so that its ring is not tried against itself and the user
    // reads the actual reason.
    if (linework.curves().contains(curve))
        zelPrintFailure(Text::CurveUsedAlready);
    else if (const auto outcome = linework.add(curve); outcome != ZelLineworkProfile::Outcome::Added)
        zelPrintFailure(outcome == ZelLineworkProfile::Outcome::NoRing ? Text::NoRing : Text::RingCrossesOther);
    return true;
}

// The user may add rings before giving the point.
std::optional<XoGePoint2d> askForInsertionPoint(ZelLineworkProfile& linework) {
    constexpr Zelu::KeywordRow kKeywords[] = {{L"Add", Keyword::kAdd}, {L"Centroid", Keyword::kCentroid}};
    const ZelKeywordArray keywords = Zelu::keywordsOf(kKeywords);
    const std::wstring message = xoFormat(zelText(Text::AskInsertionPoint), keywords.displayList());
    ZelUiPrPoint prompt(message, keywords.initGetString());
    // Enter then gives an empty result instead of being refused, and counts as a choice of the
    // centroid below.
    prompt.setNullAllowed(true);

    int result = prompt.go();
    // Only Add repeats the question; Centroid is a keyword too, but it ends the loop. An unusable
    // curve does not end it, because askForRing returns false only after a cancel.
    for (; result == PromptResult::Keyword && std::wstring_view(prompt.input()) == L"Add"; result = prompt.go())
        if (!askForRing(Text::SelectFurtherCurve, linework))
            return std::nullopt;
    // The point comes in UCS coordinates and goes over the world into the linework's plane. Its
    // height above the plane is dropped: (3, 5, 2) becomes (3, 5).
    if (result == PromptResult::Value)
        return (linework.worldToPlane() * Zel::ucsToWcs(prompt.point())).convert2d();
    // Computed after the loop, so rings that were added meanwhile count in the centroid.
    if (result == PromptResult::Keyword || result == PromptResult::Empty)
        return linework.profile().centroid();
    return std::nullopt;
}

// No value means a cancel. The answer is the position in the list of choices, so New has to stay
// the first row.
std::optional<bool> askWhetherNew() {
    constexpr Zelu::KeywordRow kChoices[] = {{L"New", Keyword::kNew}, {L"Existing", Keyword::kExisting}};
    const std::optional<int> choice = Zelu::askChoice(Text::AskNewOrExisting, kChoices, 0, Zelu::ListedKeywords::All);
    return choice ? std::optional(*choice == 0) : std::nullopt;
}

// Takes the profile by value, since the rings are changed before they are stored.
void storeInExistingDefinition(ZelGeProfile profile, ZelDict& definitions) {
    XoDbObjectIdArray ids;
    definitions.ids(ids);
    if (ids.isEmpty())
        return zelPrintFailure(Text::NoDefinitions);
    ZelUiDlgGenericDefIdParams request(&definitions, XoDbObjectId(), 0);
    request.setCaption(zelText(Text::ChooserTitle));
    request.setPrompt(zelText(Text::ChooserLabel));
    if (XoApHostDialogZelUiDlgGenericDefId::instance()->showDialog(&request) != ErrorStatus::Ok)
        return;
    const XoDbOpened<ZelDbProfileDef> definition(request.selectedId(), XoDb::OpenMode::ForWrite);
    if (!definition)
        return zelBaseReportStatus(definition.status());
    // The rings come from plain curves, so each gets the value that the chosen definition
    // prescribes before it goes in.
    for (int i = 0; i < profile.ringCount(); ++i)
        profile.ringAt(i)->setValue(definition->ringValue());
    zelBaseReportStatus(definition->setProfile(profile, profile.insertionPoint()));
}

}  // namespace

// The first curve must give a ring, otherwise the command ends after the message from askForRing.
// The insertion point is asked for next.
void ZelUiCmdPlineExt::convertToProfileDef() {
    ZelLineworkProfile linework;
    if (!askForRing(Text::SelectCurve, linework) || linework.profile().isEmpty())
        return;
    const std::optional<XoGePoint2d> insertionPoint = askForInsertionPoint(linework);
    ZelDbProfileDefDictionary definitions(xodbWorkingDatabase());
    if (!insertionPoint || !definitions.open())
        return;
    // Copied only now, because the question for the insertion point may have added rings to the
    // linework.
    ZelGeProfile profile = linework.profile();
    profile.setInsertionPoint(*insertionPoint);

    ZelRmCStringArray names;
    definitions.names(names);
    // With no definitions in the drawing, the question is skipped and a new one is made. The
    // condition only tests whether there is an answer; Existing is an answer that holds false, and
    // a cancel does nothing.
    if (const std::optional<bool> isNew = names.isEmpty() ? std::optional(true) : askWhetherNew()) {
        if (*isNew)
            zelBaseReportStatus(storeInNewProfileDef(profile, *insertionPoint, Text::AskProfileName));
        else
            storeInExistingDefinition(profile, definitions);
    }
}
