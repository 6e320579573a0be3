#pragma once

#include "host/db/Database.h"

// Within its scope, a loaded reference opens its own layers and styles in place of the records that its root drawing
// keeps for them. It can then be written or copied under its own names. Changes nothing for other drawings, or if an
// outer scope has done the same.
class XoDbOwnSymbolsScope {
public:
    explicit XoDbOwnSymbolsScope(XoDbDatabase& drawing)
        : m_restored(drawing.restoreOriginalXrefSymbols() == Volo::ErrorStatus::Ok ? &drawing : nullptr) {}
    ~XoDbOwnSymbolsScope() {
        if (m_restored)
            m_restored->restoreForwardingXrefSymbols();
    }
    XoDbOwnSymbolsScope(const XoDbOwnSymbolsScope&) = delete;
    XoDbOwnSymbolsScope& operator=(const XoDbOwnSymbolsScope&) = delete;

private:
    XoDbDatabase* m_restored;
};
