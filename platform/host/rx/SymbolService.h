// A service that offers functions by name, for callers that must not link with its provider.
#pragma once

#include <map>
#include <string>

#include "host/rx/Service.h"

class XoRxSymbolService : public XoRxService {
    XO_CLASS(XoRxSymbolService)

public:
    template <class Function>
    void setSymbol(const wchar_t* name, Function* function) {
        m_symbols[name] = reinterpret_cast<Symbol>(function);
    }
    // Returns null for an unknown name. `Function` must be the type that the symbol was set with.
    template <class Function>
    Function* symbol(const wchar_t* name) const {
        const auto found = m_symbols.find(name);
        return found == m_symbols.end() ? nullptr : reinterpret_cast<Function*>(found->second);
    }

private:
    using Symbol = void (*)();
    std::map<std::wstring, Symbol> m_symbols;
};
