// Access to the LISP symbols of documents, and to the host's runtime variables.
#pragma once

#include "host/rx/ErrorStatus.h"
#include "system/text/Text.h"

class XoDbDatabase;

namespace Zelu {

// These use the current document or, with a database, that drawing's document. For a drawing without a document,
// reading uses the current document and writing returns InvalidInput. InvalidInput is also returned for unbound
// symbols, for values of another type, and for integers that don't fit 16 bits.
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

// Texts are set the next time the document's command line is idle. `name` must be a plain symbol name.
Volo::ErrorStatus queueSetq(const wchar_t* name, const wchar_t* value);
Volo::ErrorStatus queueSetq(const wchar_t* name, const wchar_t* value, XoDbDatabase* database);

// `owner` is passed to the host; a database selects its document. Returns InvalidInput for an unknown variable.
Volo::ErrorStatus setRxVariable(const wchar_t* name, int value, void* owner = nullptr);

}  // namespace Zelu
