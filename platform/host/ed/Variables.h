// System variables. They can be accessed through functions (xoedGetVar, xoedSetVar) or as objects (XoRxVariable); both
// ways share one store and send the same notifications. Names are compared without case.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "host/rx/ErrorStatus.h"
#include "host/rx/ResultBuffer.h"

class XoApDocument;
class XoDbDatabase;

// Return XoResult::Normal, or Error for an unknown name, a wrong type or a read-only variable. Integers have the type
// XoRb::Short. If no document is open, only the variables of the session can be read.
int xoedGetVar(const wchar_t* name, resbuf* value);
int xoedSetVar(const wchar_t* name, const resbuf* value);

class XoRxVariable {
public:
    const wchar_t* name() const { return m_name.c_str(); }  // in upper case
    int16_t type() const { return m_type; }
    bool isReadOnly() const { return m_readOnly; }
    bool isShared() const;             // Whether all documents have the same value.
    int row() const { return m_row; }  // Its index in the table of variables.
    resbuf value() const;              // The value in the current document, if the variable is stored per document.
    // If `owner` is the database of an open document, sets the value in that document, otherwise in the current one.
    // Returns InvalidInput if the value is refused, with the reason in `failure`.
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

// Used by the host itself: also sets read-only variables, and sends no notifications.
void xoedStoreVar(const wchar_t* name, const resbuf& value, XoApDocument* document = nullptr);
void xoedResetSessionVars();  // to their defaults

// The value of "ERRORNUMBER", which says why a pick or a selection returned XoResult::Error.
enum class XoEdErrorNumber : int16_t { Missed = 1, NothingGiven = 52 };
void xoedStoreErrorNumber(XoEdErrorNumber number, XoApDocument* document);
