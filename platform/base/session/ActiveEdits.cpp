/*
 * Answers whether a running edit holds back a save, a command or a trim. The queries about a
 * drawing read flags from its ZelDatabaseDataZelBase, while the trim commands are one list for all
 * drawings, which zelBaseAddTrimCommand fills.
 */
#include "base/session/ActiveEdits.h"

#include "base/app/Messages.h"
#include "base/session/Session.h"

namespace {

constexpr const wchar_t* kMessageSource = L"ZelBase80";
constexpr int32_t kCommandBarred = 13500;

std::set<std::wstring, XoLessNoCase> trimCommands;

}  // namespace

bool zelBaseActiveEditBlocksSave(const ZelDbInplaceEditor* edit) {
    return edit != nullptr;
}
bool zelBaseLiveSectionEditActive(const XoDbDatabase* db) {
    const ZelDatabaseDataZelBase* data = zelBaseSession()->databaseData(db);
    return data && data->liveSectionEdit;
}

bool zelBaseInPlaceEditClaimsCommand(const XoDbDatabase* db, const wchar_t* name, int32_t& kind) {
    using namespace ZelInPlaceClaim;
    static const std::map<std::wstring, int32_t> kClaimed = {
        {L"MATCHPROP", kFiltersPicks}, {L"CLOSE", kLeavesDrawing},   {L"QUIT", kLeavesDrawing},
        {L"BEDIT", kLeavesDrawing},    {L"REFEDIT", kLeavesDrawing}, {L"REFCLOSE", kLeavesDrawing},
        {L"EXPLODE", kTakesApart},     {L"BLOCK", kTakesApart},      {L"-BLOCK", kTakesApart},
        {L"WBLOCK", kTakesApart},      {L"-WBLOCK", kTakesApart},    {L"GROUP", kTakesApart}};
    // This map compares case, unlike the trim commands, so the name must come in upper case as
    // listed, with its hyphen if it has one. It must not be null.
    const auto at = kClaimed.find(name);
    if (at == kClaimed.end() || !zelBaseInPlaceEditActive(db))
        return false;
    // `kind` is written only when the command is claimed; otherwise the caller's value stays.
    kind = at->second;
    return true;
}

// Without a session, or without data for the drawing, nothing is barred.
bool zelBaseProductCommandsBarred(const XoDbDatabase* db) {
    const ZelDatabaseDataZelBase* data = zelBaseSession() ? zelBaseSession()->databaseData(db) : nullptr;
    return data && data->productCommandsBarred;
}

void zelBaseBarredCommandNotice() {
    Zel::printFailure(kMessageSource, kCommandBarred);
}
// The drawing is ignored, since the list applies to all of them.
bool zelBaseIsTrimCommand(const XoDbDatabase*, const wchar_t* name) {
    return trimCommands.contains(std::wstring(name));
}
void zelBaseAddTrimCommand(const wchar_t* name) {
    trimCommands.insert(name);
}
