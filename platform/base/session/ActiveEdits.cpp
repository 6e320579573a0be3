#include "base/session/ActiveEdits.h"

#include "base/app/Messages.h"
#include "base/session/Session.h"

namespace {

constexpr const wchar_t* kAppName = L"ZelBase80";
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
    static const std::map<std::wstring, int32_t> kClaimed = {
        {L"MATCHPROP", 0}, {L"CLOSE", 1}, {L"QUIT", 1},   {L"BEDIT", 1},  {L"REFEDIT", 1}, {L"REFCLOSE", 1},
        {L"EXPLODE", 2},   {L"BLOCK", 2}, {L"-BLOCK", 2}, {L"WBLOCK", 2}, {L"-WBLOCK", 2}, {L"GROUP", 2}};
    const auto at = kClaimed.find(name);
    if (at == kClaimed.end() || !zelBaseInPlaceEditActive(db))
        return false;
    kind = at->second;
    return true;
}

bool zelBaseProductCommandsBarred(const XoDbDatabase* db) {
    const ZelDatabaseDataZelBase* data = zelBaseSession() ? zelBaseSession()->databaseData(db) : nullptr;
    return data && data->productCommandsBarred;
}

void zelBaseBarredCommandNotice() {
    Zel::printMessage(kAppName, kCommandBarred);
}
bool zelBaseIsTrimCommand(const XoDbDatabase*, const wchar_t* name) {
    return trimCommands.contains(std::wstring(name));
}
void zelBaseAddTrimCommand(const wchar_t* name) {
    trimCommands.insert(name);
}
