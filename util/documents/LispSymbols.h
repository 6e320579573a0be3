// Values that documents keep for menus and scripts, and the host's runtime variables.
#pragma once

#include "host/rx/ErrorStatus.h"
#include "system/text/Text.h"

class XoDbDatabase;

namespace Zelu {

// Symbols of the current document or, with a database, of that drawing's document. A drawing without a document reads
// the current one's; writing answers InvalidInput. So do an unbound symbol and one of another type, and integers out of
// 16 bits.
Volo::ErrorStatus getLispSymbol(const wchar_t* name, int& value);
Volo::ErrorStatus getLispSymbol(const wchar_t* name, double& value);
Volo::ErrorStatus getLispSymbol(const wchar_t* name, ZelRmCString& value);
Volo::ErrorStatus getLispSymbol(const wchar_t* name, int& value, XoDbDatabase* database);
Volo::ErrorStatus getLispSymbol(const wchar_t* name, double& value, XoDbDatabase* database);
Volo::ErrorStatus getLispSymbol(const wchar_t* name, ZelRmCString& value, XoDbDatabase* database);

Volo::ErrorStatus setLispSymbol(const wchar_t* name, int value);
Volo::ErrorStatus setLispSymbol(const wchar_t* name, double value);
Volo::ErrorStatus setLispSymbol(const wchar_t* name, int value, XoDbDatabase* database);
Volo::ErrorStatus setLispSymbol(const wchar_t* name, double value, XoDbDatabase* database);

// Texts are set when the document's command line is idle next. The name must be a plain symbol name.
Volo::ErrorStatus queueSetq(const wchar_t* name, const wchar_t* value);
Volo::ErrorStatus queueSetq(const wchar_t* name, const wchar_t* value, XoDbDatabase* database);

// The owner is handed to the host: a database picks its document. InvalidInput for an unknown variable.
Volo::ErrorStatus setRxVariable(const wchar_t* name, int value, void* owner = nullptr);

}  // namespace Zelu
