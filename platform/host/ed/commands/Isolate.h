// The commands ISOLATEOBJECTS, HIDEOBJECTS and UNISOLATEOBJECTS. They make entities invisible and list them in the
// drawing, so that the list is saved and can be undone.
#pragma once

#include "host/ed/commands/HostCommands.h"

class XoDbDatabase;

extern const XoEdHostCommands xoedIsolateCommands;

// Modules get the counts through this symbol of an XoRxSymbolService. `listed` also counts entities that were
// erased or shown again by other means. The function returns false without a drawing.
inline constexpr const wchar_t* kXoEdApplicationService = L"VoloXoApp_QPO";
inline constexpr const wchar_t* kXoEdHiddenCountSymbol = L"xoselGetHiddenObjectsCount";
using XoEdHiddenObjectsCount = bool(XoDbDatabase* database, int32_t& listed, int32_t& hidden);

void xoedAddApplicationService();
void xoedRemoveApplicationService();
