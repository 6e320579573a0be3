/*
 * Invokes the class body macro for the symbol service, whose methods are templates in the header.
 */
#include "host/rx/SymbolService.h"

XO_HOST_CLASS_BODY(XoRxSymbolService, XoRxService, nullptr, nullptr)
