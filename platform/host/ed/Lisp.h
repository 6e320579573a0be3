// A small LISP interpreter. Menus and scripts use it to keep settings in symbols, and modules define functions for it.
//
// It supports lists, quote, numbers and strings, the functions setq, list, princ and command, and those of modules.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>

#include "host/rx/ResultBuffer.h"

// These functions work on the current document and return XoResult::Normal or Error.
int xoedDefun(const wchar_t* name, int code);  // Defines a function of the module whose message handler is running.
int xoedUndef(const wchar_t* name, int code);
// For an unbound symbol, returns Normal and a null value. The caller frees the chain. Returns Error for a value with
// over a million items.
int xoedGetSym(const wchar_t* name, resbuf** value);
int xoedPutSym(const wchar_t* name, const resbuf* value);
// Queues an expression for the document that is current now. It is evaluated when the command line is idle. Returns 0
// on success.
int tqs_queueexpr(const wchar_t* expression);

// These are for use while a module handles the call of one of its functions.
int xoedGetFunCode();   // Returns Error outside a call.
resbuf* xoedGetArgs();  // Returns null if there are no arguments. The caller frees the chain.
int xoedRetNil();
int xoedRetList(const resbuf* values);  // Returns a single value as it is, and several as a list.

class XoEdLisp {  // one per document
public:
    XoEdLisp();
    ~XoEdLisp();

    // Returns false if the text is not a valid expression or if its evaluation failed. Then a message is printed, and
    // the rest of the text is not evaluated.
    bool evaluate(std::wstring_view text);

    struct Value;
    using ValuePtr = std::shared_ptr<const Value>;

private:
    friend int xoedDefun(const wchar_t*, int);
    friend int xoedUndef(const wchar_t*, int);
    friend int xoedGetSym(const wchar_t*, resbuf**);
    friend int xoedPutSym(const wchar_t*, const resbuf*);
    friend class XoLispEvaluator;
    struct Function {
        int module, code;
    };
    std::map<std::wstring, ValuePtr> m_symbols;  // names in upper case
    std::map<std::wstring, Function> m_functions;
};
