// System variables at other values for the length of a scope, and plain access to them.
#pragma once

#include <memory>
#include <vector>

#include "host/ge/PointsAndVectors.h"
#include "host/rx/ErrorStatus.h"
#include "host/rx/ResultBuffer.h"
#include "system/text/Text.h"

class XoDbDatabase;

// Saves variables and sets them back at its end, in the order of pushing; a variable pushed several times gets the
// value it had first. Variables that can't be read or set are told on the command line.
class ZelSysVarStack {
public:
    ZelSysVarStack() = default;
    ZelSysVarStack(const ZelSysVarStack&) = delete;
    ZelSysVarStack& operator=(const ZelSysVarStack&) = delete;
    ~ZelSysVarStack();

    void push(const wchar_t* name);  // the value stays, but comes back if somebody else changes it
    void push(const wchar_t* name, int value);
    void push(const wchar_t* name, double value);
    void push(const wchar_t* name, const wchar_t* value);
    void push(const wchar_t* name, const XoGePoint3d& value);
    void push(const wchar_t* name, const XoGePoint2d& value);
    // Sets back the latest entry of exactly that name, and forgets it.
    void remove(const wchar_t* name);

    // InvalidInput, and a line that tells the name, when the host refuses.
    static Volo::ErrorStatus setVar(const wchar_t* name, const resbuf* value);

private:
    struct Entry {
        std::wstring name;
        std::unique_ptr<resbuf> saved;  // null when the variable couldn't be read
    };
    template <class Value>
    void pushValue(const wchar_t* name, const Value& value);

    std::vector<Entry> m_entries;
};

namespace Zelu {

// A variable of the current document or, with a database, of that drawing's document. A drawing without a document
// reads the current one's; writing answers InvalidInput. So do an unknown variable and one of another type, and
// integers out of 16 bits. A refused write is told on the command line.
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

// Undo of the current document is not recorded while this lives.
class ZelDisableDocUndo {
public:
    ZelDisableDocUndo();
    ~ZelDisableDocUndo();
    ZelDisableDocUndo(const ZelDisableDocUndo&) = delete;
    ZelDisableDocUndo& operator=(const ZelDisableDocUndo&) = delete;

private:
    bool m_wasOn = false;
};
