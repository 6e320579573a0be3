#include "util/documents/LispSymbols.h"

#include "host/ed/Lisp.h"
#include "host/ed/Variables.h"
#include "util/documents/DocumentScope.h"
#include "util/documents/HostValues.h"

using Volo::ErrorStatus;

namespace {

template <class Value>
ErrorStatus readSymbol(const wchar_t* name, Value& value) {
    resbuf* answer = nullptr;
    const bool isKnown = xoedGetSym(name, &answer) == XoResult::Normal;
    const XoResbufPtr buffer(answer);
    return isKnown && buffer && Zelu::fromBuffer(*buffer, value) ? ErrorStatus::Ok : ErrorStatus::InvalidInput;
}

template <class Value>
ErrorStatus writeSymbol(const wchar_t* name, Value value) {
    const resbuf buffer = Zelu::toBuffer(value);
    return xoedPutSym(name, &buffer) == XoResult::Normal ? ErrorStatus::Ok : ErrorStatus::InvalidInput;
}

std::wstring assignment(const wchar_t* name, const wchar_t* value) {
    std::wstring text;
    for (const wchar_t c : std::wstring_view(value ? value : L"")) {
        if (c == L'\\' || c == L'"')
            text += L'\\';
        text += c;
    }
    return L"(setq " + std::wstring(name) + L" \"" + text + L"\")";
}

}  // namespace

ErrorStatus Zelu::getLispSymbol(const wchar_t* name, int& value) {
    return readSymbol(name, value);
}
ErrorStatus Zelu::getLispSymbol(const wchar_t* name, double& value) {
    return readSymbol(name, value);
}
ErrorStatus Zelu::getLispSymbol(const wchar_t* name, ZelRmCString& value) {
    return readSymbol(name, value);
}
ErrorStatus Zelu::getLispSymbol(const wchar_t* name, int& value, XoDbDatabase* database) {
    return readInDocument(database, [&] { return readSymbol(name, value); });
}
ErrorStatus Zelu::getLispSymbol(const wchar_t* name, double& value, XoDbDatabase* database) {
    return readInDocument(database, [&] { return readSymbol(name, value); });
}
ErrorStatus Zelu::getLispSymbol(const wchar_t* name, ZelRmCString& value, XoDbDatabase* database) {
    return readInDocument(database, [&] { return readSymbol(name, value); });
}

ErrorStatus Zelu::setLispSymbol(const wchar_t* name, int value) {
    return isInt16(value) ? writeSymbol(name, value) : ErrorStatus::InvalidInput;
}
ErrorStatus Zelu::setLispSymbol(const wchar_t* name, double value) {
    return writeSymbol(name, value);
}
ErrorStatus Zelu::setLispSymbol(const wchar_t* name, int value, XoDbDatabase* database) {
    return writeInDocument(database, [&] { return setLispSymbol(name, value); });
}
ErrorStatus Zelu::setLispSymbol(const wchar_t* name, double value, XoDbDatabase* database) {
    return writeInDocument(database, [&] { return setLispSymbol(name, value); });
}

ErrorStatus Zelu::queueSetq(const wchar_t* name, const wchar_t* value) {
    tqs_queueexpr(assignment(name, value).c_str());
    return ErrorStatus::Ok;
}
ErrorStatus Zelu::queueSetq(const wchar_t* name, const wchar_t* value, XoDbDatabase* database) {
    return writeInDocument(database, [&] { return queueSetq(name, value); });
}

ErrorStatus Zelu::setRxVariable(const wchar_t* name, int value, void* owner) {
    XoRxVariable* const variable = XoRxVariablesDictionary::theDictionary()->find(name);
    if (!variable || !isInt16(value))
        return ErrorStatus::InvalidInput;
    const resbuf buffer = toBuffer(value);
    return variable->setValue(&buffer, owner);
}
