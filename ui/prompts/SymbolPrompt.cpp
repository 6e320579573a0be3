/*
 * Asks for a name, lists the names of the table on request, and looks the answer up in the working
 * database. The default name and the record found stay in the object after the run, the one for
 * the next question and the other for objectId.
 */
#include "ui/prompts/SymbolPrompt.h"

#include "base/data/Access.h"
#include "host/db/Database.h"
#include "host/ed/input/GetInput.h"
#include "util/text/CoreTexts.h"

using Volo::ErrorStatus;

namespace {
constexpr int32_t kAskWithDefault = 11936, kAsk = 11937;
}

ZelUiPromptSymbol::ZelUiPromptSymbol(const ZelRmCString& kindName, XoRxClass* recordClass)
    : ZelUiPrompt(kindName), m_kindName(kindName), m_recordClass(recordClass) {}

void ZelUiPromptSymbol::setDefaultName(const wchar_t* name, bool isShown) {
    m_defaultName = name;
    m_showsDefault = isShown;
}

bool ZelUiPromptSymbol::defaultName(ZelRmCString& name) const {
    name = m_defaultName;
    return !name.isEmpty();
}

ErrorStatus ZelUiPromptSymbol::objectId(XoDbObjectId& record) const {
    record = m_record;
    return record.isNull() ? ErrorStatus::NotApplicable : ErrorStatus::Ok;
}

int ZelUiPromptSymbol::run() {
    const std::wstring text = m_showsDefault ? xoFormat(zelText(kAskWithDefault), m_kindName, m_defaultName)
                                             : xoFormat(zelText(kAsk), m_kindName);
    ZelRmCString answer;
    while (xoedGetString(false, text.c_str(), answer) == XoResult::Normal) {
        // Only the first character counts, so "?*" lists all the names too.
        if (answer.starts_with(L'?')) {
            listNames();
            continue;
        }
        // Enter keeps the earlier default, which is then looked up like a typed name.
        if (!answer.isEmpty())
            m_defaultName = answer;
        find(m_defaultName);
        // Enter gives Empty even if the default was found; the record is set nevertheless.
        return answer.isEmpty() || m_record.isNull() ? PromptResult::Empty : PromptResult::Value;
    }
    // A cancel doesn't touch the default or the record of the previous run.
    return PromptResult::Cancelled;
}

void ZelUiPromptSymbol::listNames() const {
    ZelRmCStringArray names;
    Zel::recordNames(m_recordClass, xodbWorkingDatabase(), names);
    xoutPrint(L"\n");  // ends the line that the user typed
    for (const ZelRmCString& name : names)
        xoutPrintf(L"%s\n", name);
}

void ZelUiPromptSymbol::find(const ZelRmCString& name) {
    m_record = {};
    Zel::findRecord(m_recordClass, name.c_str(), xodbWorkingDatabase(), m_record);  // stays null on failure
}
