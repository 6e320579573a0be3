// ZelConvertLineworkToProfileDef: stores closed curves in a new or an existing profile definition.
#include <optional>

#include "base/app/Messages.h"
#include "base/profiles/ProfileDef.h"
#include "base/units/Ucs.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "tools/conversions/ConversionCommands.h"
#include "tools/conversions/ConversionTexts.h"
#include "tools/conversions/LineworkProfile.h"
#include "ui/cmd/keywords/KeywordArray.h"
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
    if (linework.curves().contains(curve))
        zelPrint(Text::CurveUsedAlready);
    else if (const auto outcome = linework.add(curve); outcome != ZelLineworkProfile::Outcome::Added)
        zelPrint(outcome == ZelLineworkProfile::Outcome::NoRing ? Text::NoRing : Text::RingCrossesOther);
    return true;
}

// The user may add rings before giving the point.
std::optional<XoGePoint2d> askForInsertionPoint(ZelLineworkProfile& linework) {
    ZelKeywordArray keywords(kZelCoreName);
    keywords.addKeyword(Keyword::kAdd.localName, L"Add", Keyword::kAdd.displayText);
    keywords.addKeyword(Keyword::kCentroid.localName, L"Centroid", Keyword::kCentroid.displayText);
    const std::wstring message = xoFormat(zelText(Text::AskInsertionPoint), keywords.displayList());
    ZelUiPrPoint prompt(message.c_str(), keywords.initGetString().c_str());
    prompt.setNullAllowed(true);

    int result = prompt.go();
    for (; result == PromptResult::Keyword && std::wstring_view(prompt.input()) == L"Add"; result = prompt.go())
        if (!askForRing(Text::SelectFurtherCurve, linework))
            return std::nullopt;
    if (result == PromptResult::Value)
        return (linework.worldToPlane() * Zel::ucsToWcs(prompt.point())).convert2d();
    if (result == PromptResult::Keyword || result == PromptResult::Empty)
        return linework.profile().centroid();
    return std::nullopt;
}

std::optional<bool> askWhetherNew() {
    ZelKeywordArray keywords(kZelCoreName);
    keywords.addKeyword(Keyword::kNew.localName, L"New", Keyword::kNew.displayText);
    keywords.addKeyword(Keyword::kExisting.localName, L"Existing", Keyword::kExisting.displayText);
    const std::wstring message = xoFormat(zelText(Text::AskNewOrExisting), keywords.displayList());
    ZelUiPrKeyWordDef prompt(message.c_str(), keywords.initGetString().c_str(), L"New",
                             zelText(Keyword::kNew.displayText).c_str());
    if (prompt.go() != PromptResult::Value)
        return std::nullopt;
    return std::wstring_view(prompt.keyWordPicked()) == L"New";
}

ErrorStatus store(ZelGeProfile profile, ZelDbProfileDef& definition) {
    for (int i = 0; i < profile.ringCount(); ++i)
        profile.ringAt(i)->setValue(definition.ringValue());
    return definition.setProfile(profile, profile.insertionPoint());
}

void storeInNewDefinition(const ZelGeProfile& profile, ZelDict& definitions, const ZelRmCStringArray& takenNames) {
    ZelUiDlgSymbolNameParams request;
    request.takenNames = &takenNames;
    request.prompt = zelText(Text::AskProfileName);
    if (XoApHostDialogZelUiDlgSymbolName::instance()->showDialog(&request) != ErrorStatus::Ok)
        return;
    auto definition = std::make_unique<ZelDbProfileDef>();
    ErrorStatus status = store(profile, *definition);
    if (status == ErrorStatus::Ok)
        status = definitions.add(request.newName.c_str(), definition.get());
    zelBaseReportStatus(status == ErrorStatus::Ok ? definition.release()->close() : status);
}

void storeInExistingDefinition(const ZelGeProfile& profile, ZelDict& definitions) {
    XoDbObjectIdArray ids;
    definitions.ids(ids);
    if (ids.isEmpty())
        return zelPrint(Text::NoDefinitions);
    ZelUiDlgGenericDefIdParams request(&definitions, XoDbObjectId(), 0);
    request.setCaption(zelText(Text::ChooserTitle));
    request.setPrompt(zelText(Text::ChooserLabel));
    if (XoApHostDialogZelUiDlgGenericDefId::instance()->showDialog(&request) != ErrorStatus::Ok)
        return;
    const XoDbOpened<ZelDbProfileDef> definition(request.selectedId(), XoDb::OpenMode::ForWrite);
    zelBaseReportStatus(definition ? store(profile, *definition) : definition.status());
}

}  // namespace

void ZelUiCmdPlineExt::convertToProfileDef() {
    ZelLineworkProfile linework;
    if (!askForRing(Text::SelectCurve, linework) || linework.profile().isEmpty())
        return;
    const std::optional<XoGePoint2d> insertionPoint = askForInsertionPoint(linework);
    ZelDbProfileDefDictionary definitions(xodbWorkingDatabase());
    if (!insertionPoint || !definitions.open())
        return;
    ZelGeProfile profile = linework.profile();
    profile.setInsertionPoint(*insertionPoint);

    ZelRmCStringArray names;
    definitions.names(names);
    if (const std::optional<bool> isNew = names.isEmpty() ? std::optional(true) : askWhetherNew())
        *isNew ? storeInNewDefinition(profile, definitions, names) : storeInExistingDefinition(profile, definitions);
}
