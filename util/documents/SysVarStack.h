// Reads and writes system variables, and changes them temporarily.
#pragma once

#include <memory>
#include <vector>

#include "host/ed/CommandVariable.h"
#include "host/ge/PointsAndVectors.h"
#include "host/rx/ErrorStatus.h"
#include "host/rx/ResultBuffer.h"
#include "system/text/Text.h"

class XoDbDatabase;

// Saves variables and restores them in its destructor, in the order in which they were pushed. A variable pushed
// several times gets its first value back. Prints a message for variables that can't be read or set. While the user
// works in another drawing, the variables that it shares with this one have the values that they had before.
class ZelSysVarStack : public XoEdTemporaryChange {
public:
    ZelSysVarStack() = default;
    ~ZelSysVarStack() override;

    void push(const wchar_t* name);  // only saves the value, so that later changes are undone
    void push(const wchar_t* name, int value);
    void push(const wchar_t* name, double value);
    void push(const wchar_t* name, const wchar_t* value);
    void push(const wchar_t* name, const XoGePoint3d& value);
    void push(const wchar_t* name, const XoGePoint2d& value);
    // Restores and removes the latest entry with this name, which is case-sensitive here.
    void remove(const wchar_t* name);

    // If the host refuses the value, prints a message and returns InvalidInput.
    static Volo::ErrorStatus setVar(const wchar_t* name, const resbuf* value);

    XoEdSwappedState::Restore takeBack() override;

private:
    struct Entry {
        std::wstring name;
        std::unique_ptr<resbuf> saved;  // null if the variable could not be read
    };
    template <class Value>
    void pushValue(const wchar_t* name, const Value& value);

    std::vector<Entry> m_entries;
};

namespace Zelu {

// These use the current document or, with a database, that drawing's document. For a drawing without a document,
// reading uses the current document and writing returns InvalidInput. InvalidInput is also returned for unknown
// variables, for values of another type, and for integers that don't fit 16 bits. A refused write prints a message.
Volo::ErrorStatus getSysVar(const wchar_t* name, int& value);
Volo::ErrorStatus getSysVar(const wchar_t* name, double& value);
Volo::ErrorStatus getSysVar(const wchar_t* name, ZelRmCString& value);
Volo::ErrorStatus getSysVar(const wchar_t* name, XoGePoint2d& value);
Volo::ErrorStatus getSysVar(const wchar_t* name, XoGePoint3d& value);
Volo::ErrorStatus getSysVar(const wchar_t* name, int& value, XoDbDatabase* database);
Volo::ErrorStatus getSysVar(const wchar_t* name, double& value, XoDbDatabase* database);
Volo::ErrorStatus getSysVar(const wchar_t* name, ZelRmCString& value, XoDbDatabase* database);
Volo::ErrorStatus getSysVar(const wchar_t* name, XoGePoint2d& value, XoDbDatabase* database);
Volo::ErrorStatus getSysVar(const wchar_t* name, XoGePoint3d& value, XoDbDatabase* database);

Volo::ErrorStatus setSysVar(const wchar_t* name, int value);
Volo::ErrorStatus setSysVar(const wchar_t* name, double value);
Volo::ErrorStatus setSysVar(const wchar_t* name, const wchar_t* value);
Volo::ErrorStatus setSysVar(const wchar_t* name, const XoGePoint2d& value);
Volo::ErrorStatus setSysVar(const wchar_t* name, const XoGePoint3d& value);
Volo::ErrorStatus setSysVar(const wchar_t* name, int value, XoDbDatabase* database);
Volo::ErrorStatus setSysVar(const wchar_t* name, double value, XoDbDatabase* database);
Volo::ErrorStatus setSysVar(const wchar_t* name, const wchar_t* value, XoDbDatabase* database);
Volo::ErrorStatus setSysVar(const wchar_t* name, const XoGePoint2d& value, XoDbDatabase* database);
Volo::ErrorStatus setSysVar(const wchar_t* name, const XoGePoint3d& value, XoDbDatabase* database);

}  // namespace Zelu

// Turns off undo recording of the current document for the length of a scope.
class ZelDisableDocUndo {
public:
    ZelDisableDocUndo();
    ~ZelDisableDocUndo();
    ZelDisableDocUndo(const ZelDisableDocUndo&) = delete;
    ZelDisableDocUndo& operator=(const ZelDisableDocUndo&) = delete;

private:
    bool m_wasOn = false;
};
