// System and runtime variables: one store behind two doors, which send the same notices. Names without case.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "host/rx/ErrorStatus.h"
#include "host/rx/ResultBuffer.h"

class XoApDocument;
class XoDbDatabase;

// XoResult::Normal, or Error for an unknown name, a wrong type, a read-only variable. Integers travel as XoRb::Short.
// Without a document only the session's variables can be read.
int xoedGetVar(const wchar_t* name, resbuf* value);
int xoedSetVar(const wchar_t* name, const resbuf* value);

class XoRxVariable {
public:
    const wchar_t* name() const { return m_name.c_str(); }  // in upper case
    int16_t type() const { return m_type; }
    bool isReadOnly() const { return m_readOnly; }
    int row() const { return m_row; }  // its place in the table
    resbuf value() const;              // of the current document where it is kept per document
    // `owner`, a database with a document, picks that document; anything else means the current one. InvalidInput when
    // it is refused, with the reason in `failure`.
    Volo::ErrorStatus setValue(const resbuf* value, void* owner = nullptr, std::wstring* failure = nullptr,
                               bool flag = false);

private:
    friend class XoRxVariablesDictionary;
    std::wstring m_name;
    int16_t m_type = XoRb::Short;
    bool m_readOnly = false;
    int m_row = 0;
};

class XoRxVariablesDictionary {
public:
    static XoRxVariablesDictionary* theDictionary();

    XoRxVariable* find(const wchar_t* name) const;  // null without one
    int16_t getInt16(const wchar_t* name, int16_t byDefault = 0) const;
    double getReal(const wchar_t* name, double byDefault = 0) const;
    std::wstring getText(const wchar_t* name, const wchar_t* byDefault = L"") const;
    std::vector<XoRxVariable*> variables() const;  // by name

private:
    XoRxVariablesDictionary();
    std::map<std::wstring, std::unique_ptr<XoRxVariable>> m_variables;
};

// The variables that a document keeps for itself.
class XoEdDocumentVariables {
public:
    std::map<int, resbuf> values;  // by row of the table; those never set have their default
};

// The host's side: sets what users may only read, without notices.
void xoedStoreVar(const wchar_t* name, const resbuf& value, XoApDocument* document = nullptr);
void xoedResetSessionVars();  // to their defaults

// "ERRORNUMBER" tells apart why a pick or a selection answered XoResult::Error.
enum class XoEdErrorNumber : int16_t { Missed = 1, NothingGiven = 52 };
void xoedStoreErrorNumber(XoEdErrorNumber number, XoApDocument* document);
