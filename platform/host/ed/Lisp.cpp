// The text is first parsed into values, and then the values are evaluated. Lists are nested at most 200 deep, so that
// recursion is safe. Lists can contain others more than once, so that a small one can have an endless text: what is
// printed of it is limited, and modules and commands don't get it. Any failure throws LispFailure, which ends the whole
// expression with one printed line.
#include "host/ed/Lisp.h"

#include "host/ap/DocumentManager.h"
#include "host/ed/CommandVariable.h"
#include "host/ed/HostLoop.h"
#include "host/ed/input/CommandInput.h"
#include "host/rx/DynamicLinker.h"
#include "system/process/Failures.h"
#include "system/process/Output.h"

struct XoEdLisp::Value {
    // Other: a value of the host that can't be written as text.
    enum Kind { Integer, Real, Text, Symbol, List, Other } kind = List;
    int64_t integer = 0;
    double real = 0;
    std::wstring text;            // The text, or the name of the symbol.
    std::vector<ValuePtr> items;  // The items of a list.
    int depth = 0;                // How deep the lists inside it are nested.
    double size = 1;              // The number of all items and characters in it.
    resbuf other;
};

namespace {

using Value = XoEdLisp::Value;
using ValuePtr = XoEdLisp::ValuePtr;  // null is nil

constexpr int kDeepest = 200;
constexpr double kLargestPassed = 1e6;
constexpr size_t kLongestPrinted = 100000;

struct LispFailure {
    std::wstring reason;
};

ValuePtr makeInteger(int64_t integer) {
    auto value = std::make_shared<Value>();
    value->kind = Value::Integer;
    value->integer = integer;
    return value;
}

ValuePtr makeReal(double real) {
    auto value = std::make_shared<Value>();
    value->kind = Value::Real;
    value->real = real;
    return value;
}

ValuePtr makeText(std::wstring text, Value::Kind kind = Value::Text) {
    auto value = std::make_shared<Value>();
    value->kind = kind;
    value->text = std::move(text);
    value->size += static_cast<double>(value->text.size());
    return value;
}

ValuePtr makeList(std::vector<ValuePtr> items) {
    if (items.empty())
        return nullptr;
    auto value = std::make_shared<Value>();
    for (const ValuePtr& item : items) {
        value->depth = std::max(value->depth, item ? item->depth + 1 : 0);
        value->size += item ? item->size : 1;
    }
    if (value->depth > kDeepest)
        throw LispFailure{L"nested too deeply"};
    value->items = std::move(items);
    return value;
}

// ---- text to values ----

class Reader {
public:
    explicit Reader(std::wstring_view text) : m_text(text) {}

    bool isAtEnd() {
        while (m_at < m_text.size() && std::iswspace(m_text[m_at]))
            ++m_at;
        return m_at == m_text.size();
    }

    ValuePtr read(int depth = 0) {
        if (depth > kDeepest)
            throw LispFailure{L"nested too deeply"};
        if (isAtEnd())
            throw LispFailure{L"a bracket is missing"};
        const wchar_t first = m_text[m_at];
        if (first == L'(')
            return readList(depth);
        if (first == L')')
            throw LispFailure{L"a bracket too many"};
        if (first == L'"')
            return readText();
        if (first == L'\'') {
            ++m_at;
            return makeList({makeText(L"QUOTE", Value::Symbol), read(depth + 1)});
        }
        return readAtom();
    }

private:
    ValuePtr readList(int depth) {
        ++m_at;
        std::vector<ValuePtr> items;
        while (!isAtEnd() && m_text[m_at] != L')')
            items.push_back(read(depth + 1));
        if (isAtEnd())
            throw LispFailure{L"a bracket is missing"};
        ++m_at;
        return makeList(std::move(items));
    }

    ValuePtr readText() {
        std::wstring text;
        for (++m_at; m_at < m_text.size(); ++m_at) {
            wchar_t character = m_text[m_at];
            if (character == L'"') {
                ++m_at;
                return makeText(std::move(text));
            }
            if (character == L'\\' && m_at + 1 < m_text.size()) {
                character = m_text[++m_at];
                if (character == L'n')
                    character = L'\n';
            }
            text += character;
        }
        throw LispFailure{L"a quotation mark is missing"};
    }

    ValuePtr readAtom() {
        constexpr std::wstring_view kEnds = L"()\"'";
        const size_t start = m_at;
        while (m_at < m_text.size() && !std::iswspace(m_text[m_at]) && kEnds.find(m_text[m_at]) == kEnds.npos)
            ++m_at;
        const std::wstring atom(m_text.substr(start, m_at - start));
        const bool looksLikeNumber = atom.find_first_not_of(L"+-.0123456789eE") == std::wstring::npos &&
                                     atom.find_first_of(L"0123456789") != std::wstring::npos;
        if (looksLikeNumber) {
            wchar_t* end = nullptr;
            errno = 0;
            const long long integer = std::wcstoll(atom.c_str(), &end, 10);
            if (!*end && errno == 0)
                return makeInteger(integer);
            const double real = std::wcstod(atom.c_str(), &end);
            if (!*end)
                return makeReal(real);
        }
        const std::wstring name = xoUpper(atom);
        return name == L"NIL" ? nullptr : makeText(name, Value::Symbol);
    }

    std::wstring_view m_text;
    size_t m_at = 0;
};

// ---- values and result buffers ----

bool canBePassed(const ValuePtr& value) {
    return !value || value->size <= kLargestPassed;
}

constexpr bool fitsShort(int64_t integer) {
    return integer >= INT16_MIN && integer <= INT16_MAX;
}

// Appends to the chain that ends at `end`. Integers in the arguments of functions have type Long, so that object ids
// are not truncated.
resbuf** append(resbuf** end, const ValuePtr& value, bool asArgument) {
    const auto add = [&](int type) -> resbuf& {
        *end = xoutNewRb(type);
        resbuf& made = **end;
        end = &made.next;
        return made;
    };
    if (!value) {
        add(XoRb::Nil);
        return end;
    }
    switch (value->kind) {
        case Value::Integer:
            if (!asArgument && fitsShort(value->integer))
                add(XoRb::Short).int16 = static_cast<int16_t>(value->integer);
            else
                add(XoRb::Long).int64 = value->integer;
            break;
        case Value::Real:
            add(XoRb::Real).real = value->real;
            break;
        case Value::Text:
            add(XoRb::Text).text = value->text;
            break;
        case Value::Symbol:
            if (value->text == L"T")
                add(XoRb::True);
            else
                add(XoRb::Text).text = value->text;
            break;
        case Value::Other: {
            resbuf& made = add(value->other.type);
            made = value->other;
            made.next = nullptr;
            break;
        }
        case Value::List:
            add(XoRb::ListBegin);
            for (const ValuePtr& item : value->items)
                end = append(end, item, asArgument);
            add(XoRb::ListEnd);
            break;
    }
    return end;
}

ValuePtr fromChain(const resbuf*& at, int depth = 0) {
    if (depth > kDeepest)
        throw LispFailure{L"nested too deeply"};
    const resbuf& value = *at;
    at = at->next;
    switch (value.type) {
        case XoRb::Nil:
        case XoRb::None:
            return nullptr;
        case XoRb::True:
            return makeText(L"T", Value::Symbol);
        case XoRb::Short:
            return makeInteger(value.int16);
        case XoRb::Long:
            return makeInteger(value.int64);
        case XoRb::Real:
            return makeReal(value.real);
        case XoRb::Text:
            return makeText(value.text);
        case XoRb::ListBegin: {
            std::vector<ValuePtr> items;
            while (at && at->type != XoRb::ListEnd)
                items.push_back(fromChain(at, depth + 1));
            if (at)
                at = at->next;
            return makeList(std::move(items));
        }
        default: {
            auto other = std::make_shared<Value>();
            other->kind = Value::Other;
            other->other = value;
            other->other.next = nullptr;
            return other;
        }
    }
}

// Converts one item to a value, several to a list, and none to nil. Returns an XoResult instead of throwing, because
// modules call it.
int takeChain(const resbuf* chain, ValuePtr& value) {
    try {
        std::vector<ValuePtr> values;
        while (chain)
            values.push_back(fromChain(chain));
        value = values.size() == 1 ? values.front() : makeList(std::move(values));
        return XoResult::Normal;
    } catch (const LispFailure&) {
        return XoResult::Error;
    }
}

// Stops when the text has become too long.
void writeValue(std::wstring& text, const ValuePtr& value, bool quoted) {
    if (text.size() > kLongestPrinted)
        return;
    if (!value) {
        text += L"nil";
        return;
    }
    switch (value->kind) {
        case Value::Integer:
            text += std::to_wstring(value->integer);
            break;
        case Value::Real:
            text += xoFormat(L"%g", value->real);
            break;
        case Value::Symbol:
            text += value->text;
            break;
        case Value::Text:
            text += quoted ? L"\"" + value->text + L"\"" : value->text;
            break;
        case Value::Other:
            text += L"<object>";
            break;
        case Value::List:
            text += L'(';
            for (size_t i = 0; i < value->items.size() && text.size() <= kLongestPrinted; ++i) {
                text += i == 0 ? L"" : L" ";
                writeValue(text, value->items[i], true);
            }
            text += L')';
    }
}

std::wstring toText(const ValuePtr& value, bool quoted) {
    std::wstring text;
    writeValue(text, value, quoted);
    if (text.size() > kLongestPrinted && value->kind == Value::List) {
        text.resize(kLongestPrinted);
        text += L"...";
    }
    return text;
}

// The arguments and the result of the function call that a module is handling.
struct Call {
    int code;
    const std::vector<ValuePtr>& arguments;
    ValuePtr result;
};
XoEdCommandVariable<Call*> runningCall;

XoEdLisp* currentLisp() {
    XoApDocument* const document = xoapCurrentDocument();
    return document ? &document->lisp() : nullptr;
}

}  // namespace

class XoLispEvaluator {
public:
    explicit XoLispEvaluator(XoEdLisp& lisp) : m_lisp(lisp) {}

    ValuePtr evaluate(const ValuePtr& value) {
        if (!value)
            return nullptr;
        if (value->kind == Value::Symbol) {
            const auto symbol = m_lisp.m_symbols.find(value->text);
            return symbol != m_lisp.m_symbols.end() ? symbol->second : value->text == L"T" ? value : nullptr;
        }
        if (value->kind != Value::List)
            return value;
        const ValuePtr& head = value->items.front();
        if (!head || head->kind != Value::Symbol)
            throw LispFailure{L"no function: " + toText(head, true)};
        return call(head->text, value->items);
    }

private:
    ValuePtr call(const std::wstring& name, const std::vector<ValuePtr>& items) {
        if (name == L"QUOTE")
            return items.size() > 1 ? items[1] : nullptr;
        if (name == L"SETQ")
            return setq(items);
        std::vector<ValuePtr> arguments;
        for (size_t i = 1; i < items.size(); ++i)
            arguments.push_back(evaluate(items[i]));
        if (name == L"LIST")
            return makeList(std::move(arguments));
        if (name == L"PRINC") {
            const ValuePtr value = arguments.empty() ? nullptr : arguments.front();
            if (!arguments.empty())
                xoutPrint(toText(value, false));
            return value;
        }
        if (name == L"COMMAND")
            return command(arguments);
        return callDefined(name, arguments);
    }

    ValuePtr setq(const std::vector<ValuePtr>& items) {
        ValuePtr value;
        for (size_t i = 1; i < items.size(); i += 2) {
            if (!items[i] || items[i]->kind != Value::Symbol || i + 1 == items.size())
                throw LispFailure{L"setq takes pairs of a symbol and a value"};
            value = evaluate(items[i + 1]);
            m_lisp.m_symbols[items[i]->text] = value;
        }
        return value;
    }

    // Commands get a list of two or three numbers as a point.
    static bool isPoint(const ValuePtr& value, std::array<double, 3>& point) {
        if (!value || value->kind != Value::List || value->items.size() < 2 || value->items.size() > 3)
            return false;
        for (size_t i = 0; i < value->items.size(); ++i) {
            const ValuePtr& item = value->items[i];
            if (!item || (item->kind != Value::Integer && item->kind != Value::Real))
                return false;
            point[i] = item->kind == Value::Real ? item->real : static_cast<double>(item->integer);
        }
        return true;
    }

    static void checkSize(const std::vector<ValuePtr>& arguments) {
        if (!std::ranges::all_of(arguments, &canBePassed))
            throw LispFailure{L"the value is too large"};
    }

    ValuePtr command(const std::vector<ValuePtr>& arguments) {
        checkSize(arguments);
        resbuf* chain = nullptr;
        resbuf** end = &chain;
        for (const ValuePtr& argument : arguments) {
            if (std::array<double, 3> point = {}; isPoint(argument, point))
                end = &(*end = xoutBuildList(XoRb::Point3d, point))->next;
            else
                end = append(end, argument, false);
        }
        const XoResbufPtr list(chain);
        if (list && xoedCmdS(list.get()) != XoResult::Normal)
            throw LispFailure{L"the command was not carried out"};
        return nullptr;
    }

    ValuePtr callDefined(const std::wstring& name, const std::vector<ValuePtr>& arguments) {
        const auto function = m_lisp.m_functions.find(name);
        XoRxDynamicLinker* const linker = xorxDynamicLinker();
        if (function == m_lisp.m_functions.end() || !linker)
            throw LispFailure{L"no function: " + name};
        checkSize(arguments);
        Call call{function->second.code, arguments, nullptr};
        Call* const outer = std::exchange(*runningCall, &call);
        const int answer = linker->send(function->second.module, XoAppMessage::InvokeLisp);
        *runningCall = outer;
        if (answer < 0)
            throw LispFailure{L"the module of " + name + L" is gone"};
        return call.result;
    }

    XoEdLisp& m_lisp;
};

XoEdLisp::XoEdLisp() = default;
XoEdLisp::~XoEdLisp() = default;

bool XoEdLisp::evaluate(std::wstring_view text) {
    try {
        XoLispEvaluator evaluator(*this);
        if (text.starts_with(L'!')) {
            xoutPrintf(L"\n%s\n", toText(evaluator.evaluate(Reader(text.substr(1)).read()), true));
            return true;
        }
        for (Reader reader(text); !reader.isAtEnd();)
            evaluator.evaluate(reader.read());
        return true;
    } catch (const LispFailure& failure) {
        xoutReportFailure(xoFormat(L"\n; error: %s\n", failure.reason));
        return false;
    }
}

// ---- for modules ----

int xoedDefun(const wchar_t* name, int code) {
    XoEdLisp* const lisp = currentLisp();
    XoRxDynamicLinker* const linker = xorxDynamicLinker();
    if (!lisp || !linker || !name || !*name || linker->currentModule() == 0)
        return XoResult::Error;
    lisp->m_functions[xoUpper(name)] = {linker->currentModule(), code};
    return XoResult::Normal;
}

int xoedUndef(const wchar_t* name, int code) {
    XoEdLisp* const lisp = currentLisp();
    if (!lisp || !name)
        return XoResult::Error;
    const auto function = lisp->m_functions.find(xoUpper(name));
    if (function == lisp->m_functions.end() || function->second.code != code)
        return XoResult::Error;
    lisp->m_functions.erase(function);
    return XoResult::Normal;
}

int xoedGetSym(const wchar_t* name, resbuf** value) {
    XoEdLisp* const lisp = currentLisp();
    if (!lisp || !name || !value)
        return XoResult::Error;
    *value = nullptr;
    const auto symbol = lisp->m_symbols.find(xoUpper(name));
    if (symbol == lisp->m_symbols.end())
        return XoResult::Normal;
    if (!canBePassed(symbol->second))
        return XoResult::Error;
    if (symbol->second)
        append(value, symbol->second, false);
    return XoResult::Normal;
}

int xoedPutSym(const wchar_t* name, const resbuf* value) {
    XoEdLisp* const lisp = currentLisp();
    if (!lisp || !name || !*name)
        return XoResult::Error;
    return takeChain(value, lisp->m_symbols[xoUpper(name)]);
}

int tqs_queueexpr(const wchar_t* expression) {
    XoApDocument* const document = xoapCurrentDocument();
    if (!document || !expression)
        return 1;
    xoedHostLoop().queueExpression(document, expression);
    return 0;
}

int xoedGetFunCode() {
    return *runningCall ? (*runningCall)->code : static_cast<int>(XoResult::Error);
}

resbuf* xoedGetArgs() {
    resbuf* chain = nullptr;
    resbuf** end = &chain;
    if (*runningCall)
        for (const ValuePtr& argument : (*runningCall)->arguments)
            end = append(end, argument, true);
    return chain;
}

int xoedRetNil() {
    return xoedRetList(nullptr);
}

int xoedRetList(const resbuf* values) {
    if (!*runningCall)
        return XoResult::Error;
    return takeChain(values, (*runningCall)->result);
}
