// A small LISP: enough for settings that menus and scripts keep in symbols, and for functions that modules define.
//
// Lists, quote, numbers, strings; setq, list, princ, command, and functions defined by modules.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>

#include "host/rx/ResultBuffer.h"

// For the current document. These answer XoResult::Normal or Error.
int xoedDefun(const wchar_t* name, int code);  // a function of the module that a message is being sent to
int xoedUndef(const wchar_t* name, int code);
// An unbound symbol answers Normal and a null value. The caller frees the chain.
int xoedGetSym(const wchar_t* name, resbuf** value);
int xoedPutSym(const wchar_t* name, const resbuf* value);
// Queued for the document that is current now; evaluated when the command line is idle. 0 when it was taken.
int tqs_queueexpr(const wchar_t* expression);

// Inside a call of a defined function.
int xoedGetFunCode();   // Error outside a call
resbuf* xoedGetArgs();  // null without arguments; the caller frees the chain
int xoedRetNil();
int xoedRetList(const resbuf* values);  // one value as itself, several as a list
int xoedRetVal(const resbuf* value);

class XoEdLisp {  // one per document
public:
    XoEdLisp();
    ~XoEdLisp();

    // False when the text is no expression or something in it failed: a line is printed, the rest is not evaluated.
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
