/*
 * Changes host variables by name, for good or until a stack object ends. Typed values are
 * converted to and from a resbuf on the way, and all writes meet in setVar(), which prints
 * refusals. A push records the old value in m_entries before the new one is written; remove(),
 * takeBack() and the destructor write back from there. takeBack() returns a callback that uses the
 * same entries, so the stack must outlive it.
 */
#include "util/documents/SysVarStack.h"

#include "host/ed/Variables.h"
#include "system/process/Memory.h"
#include "util/documents/DocumentScope.h"
#include "util/documents/HostValues.h"
#include "util/text/CoreTexts.h"

using Volo::ErrorStatus;

namespace {

constexpr int32_t kVariableUnreadable = 11747, kVariableRefused = 11748;

template <class Value>
ErrorStatus read(const wchar_t* name, Value& value) {
    resbuf buffer;
    const bool isRead = xoedGetVar(name, &buffer) == XoResult::Normal && Zelu::fromBuffer(buffer, value);
    return isRead ? ErrorStatus::Ok : ErrorStatus::InvalidInput;
}

template <class Value>
ErrorStatus write(const wchar_t* name, const Value& value) {
    const resbuf buffer = Zelu::toBuffer(value);
    return ZelSysVarStack::setVar(name, &buffer);
}
// Chosen over the template for int, also from pushValue(). The host isn't asked about a number
// outside 16 bits: 32767 is passed on, while 32768 becomes a null buffer, which setVar() refuses
// with its usual message.
ErrorStatus write(const wchar_t* name, int value) {
    const resbuf buffer = Zelu::toBuffer(value);
    return ZelSysVarStack::setVar(name, Zelu::isInt16(value) ? &buffer : nullptr);
}

}  // namespace

ErrorStatus ZelSysVarStack::setVar(const wchar_t* name, const resbuf* value) {
    if (value && xoedSetVar(name, value) == XoResult::Normal)
        return ErrorStatus::Ok;
    zelPrint(kVariableRefused, name);
    return ErrorStatus::InvalidInput;
}

ZelSysVarStack::~ZelSysVarStack() {
    const XoMemoryReserve::Scope memory(XoMemoryReserve::Use::Allowed);
    // The first readable entry of a name wins. If a variable was 1 and was pushed with 2 and then
    // 3, the entries hold 1 and 2; 1 is written and the second entry is skipped.
    std::set<std::wstring, XoLessNoCase> done;
    for (const Entry& entry : m_entries) {
        // saved is tested before the insert, so an unreadable entry doesn't block a later readable
        // one of the same name.
        if (entry.saved && done.insert(entry.name).second)
            setVar(entry.name.c_str(), entry.saved.get());
    }
}

XoEdSwappedState::Restore ZelSysVarStack::takeBack() {
    // Holds the values that the shared variables have under this stack's changes. emplace() runs
    // before setVar(), so the current value is recorded before the old one replaces it, and a
    // repeated name is left alone after its first entry.
    std::map<std::wstring, resbuf, XoLessNoCase> own;
    for (const Entry& entry : m_entries) {
        const XoRxVariable* const variable = XoRxVariablesDictionary::theDictionary()->find(entry.name.c_str());
        if (entry.saved && variable && variable->isShared() && own.emplace(entry.name, variable->value()).second)
            setVar(entry.name.c_str(), entry.saved.get());
    }
    return [this, own] {
        for (const auto& [name, value] : own) {
            // The names in own come from entries with a saved value, so those entries must still
            // be on the stack when this runs.
            const auto first = std::ranges::find_if(
                m_entries, [&](const Entry& entry) { return entry.saved && xoEqualNoCase(entry.name, name); });
            // This must be read before the next line sets the stack's value again; the destructor
            // later restores it.
            xoedGetVar(name.c_str(), first->saved.get());  // The user can have changed it meanwhile.
            setVar(name.c_str(), &value);
        }
    };
}

// An entry is added even if reading fails, so that a later remove() finds this push and not an
// earlier one of the same name.
void ZelSysVarStack::push(const wchar_t* name) {
    auto saved = std::make_unique<resbuf>();
    if (xoedGetVar(name, saved.get()) != XoResult::Normal) {
        zelPrint(kVariableUnreadable, name);
        saved.reset();
    }
    m_entries.push_back({name, std::move(saved)});
}

// The old value has to be saved before the write. An unreadable variable isn't written, since it
// couldn't be restored.
template <class Value>
void ZelSysVarStack::pushValue(const wchar_t* name, const Value& value) {
    push(name);
    if (m_entries.back().saved)
        write(name, value);
}
void ZelSysVarStack::push(const wchar_t* name, int value) {
    pushValue(name, value);
}
void ZelSysVarStack::push(const wchar_t* name, double value) {
    pushValue(name, value);
}
void ZelSysVarStack::push(const wchar_t* name, const wchar_t* value) {
    pushValue(name, value);
}
void ZelSysVarStack::push(const wchar_t* name, const XoGePoint3d& value) {
    pushValue(name, value);
}
void ZelSysVarStack::push(const wchar_t* name, const XoGePoint2d& value) {
    pushValue(name, value);
}

// Undoes one push: after pushes of 2 and 3 onto a value of 1, it writes 2 and leaves the entry
// with 1 for the destructor.
void ZelSysVarStack::remove(const wchar_t* name) {
    const auto found =
        std::find_if(m_entries.rbegin(), m_entries.rend(), [name](const Entry& entry) { return entry.name == name; });
    if (found == m_entries.rend())
        return;
    const Entry entry = std::move(*found);
    // The base() of a reverse iterator is one element further on, so next() is needed to erase the
    // found one. The entry was moved out before because erase() destroys it.
    m_entries.erase(std::next(found).base());
    if (entry.saved)
        setVar(name, entry.saved.get());
}

ErrorStatus Zelu::getSysVar(const wchar_t* name, int& value) {
    return read(name, value);
}
ErrorStatus Zelu::getSysVar(const wchar_t* name, double& value) {
    return read(name, value);
}
ErrorStatus Zelu::getSysVar(const wchar_t* name, ZelRmCString& value) {
    return read(name, value);
}
ErrorStatus Zelu::getSysVar(const wchar_t* name, XoGePoint2d& value) {
    return read(name, value);
}
ErrorStatus Zelu::getSysVar(const wchar_t* name, XoGePoint3d& value) {
    return read(name, value);
}
ErrorStatus Zelu::getSysVar(const wchar_t* name, int& value, XoDbDatabase* database) {
    return readInDocument(database, [&] { return read(name, value); });
}
ErrorStatus Zelu::getSysVar(const wchar_t* name, double& value, XoDbDatabase* database) {
    return readInDocument(database, [&] { return read(name, value); });
}
ErrorStatus Zelu::getSysVar(const wchar_t* name, ZelRmCString& value, XoDbDatabase* database) {
    return readInDocument(database, [&] { return read(name, value); });
}
ErrorStatus Zelu::getSysVar(const wchar_t* name, XoGePoint2d& value, XoDbDatabase* database) {
    return readInDocument(database, [&] { return read(name, value); });
}
ErrorStatus Zelu::getSysVar(const wchar_t* name, XoGePoint3d& value, XoDbDatabase* database) {
    return readInDocument(database, [&] { return read(name, value); });
}

ErrorStatus Zelu::setSysVar(const wchar_t* name, int value) {
    return write(name, value);
}
ErrorStatus Zelu::setSysVar(const wchar_t* name, double value) {
    return write(name, value);
}
ErrorStatus Zelu::setSysVar(const wchar_t* name, const wchar_t* value) {
    return write(name, value);
}
ErrorStatus Zelu::setSysVar(const wchar_t* name, const XoGePoint2d& value) {
    return write(name, value);
}
ErrorStatus Zelu::setSysVar(const wchar_t* name, const XoGePoint3d& value) {
    return write(name, value);
}
ErrorStatus Zelu::setSysVar(const wchar_t* name, int value, XoDbDatabase* database) {
    return writeInDocument(database, [&] { return write(name, value); });
}
ErrorStatus Zelu::setSysVar(const wchar_t* name, double value, XoDbDatabase* database) {
    return writeInDocument(database, [&] { return write(name, value); });
}
ErrorStatus Zelu::setSysVar(const wchar_t* name, const wchar_t* value, XoDbDatabase* database) {
    return writeInDocument(database, [&] { return write(name, value); });
}
ErrorStatus Zelu::setSysVar(const wchar_t* name, const XoGePoint2d& value, XoDbDatabase* database) {
    return writeInDocument(database, [&] { return write(name, value); });
}
ErrorStatus Zelu::setSysVar(const wchar_t* name, const XoGePoint3d& value, XoDbDatabase* database) {
    return writeInDocument(database, [&] { return write(name, value); });
}

// Without a manager or a current document, the switch-off call is skipped and m_wasOn is false, so
// the destructor leaves undo recording alone.
ZelDisableDocUndo::ZelDisableDocUndo()
    : m_wasOn(xoapDocManager() && xoapDocManager()->curDocument() && xoediSetCurDocUndoEnable(false)) {}

ZelDisableDocUndo::~ZelDisableDocUndo() {
    if (m_wasOn)
        xoediSetCurDocUndoEnable(true);
}
