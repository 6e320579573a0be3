// The records of the dialogs that reach the properties palette.
#pragma once

#include <variant>

#include "host/db/ObjectId.h"
#include "system/com/Com.h"
#include "util/dialogs/HostDialogs.h"

class XoDbObject;

class ZelUiPropertiesPaletteParams : public XoApHostDialogParams {
    XO_CLASS(ZelUiPropertiesPaletteParams)
public:
    enum Request : uint32_t {
        ShowObject = 0,        // shows `object`; returns the previous one in exchangedObject
        Open = 1,              // for the pickfirst set
        ExchangeObject = 2,    // exchangedObject in and out
        TwoArguments = 3,      // passes both arguments to the palette unchanged
        SetCreatedObject = 4,  // `object` is being created
        EditObject = 5,        // firstArgument: an XoDbObject in no drawing, whose place the command decides
        QueryShown = 6,
        QueryAnchored = 7
    };
    uint32_t request = ShowObject;
    XoComPtr<IUnknown> object, exchangedObject;  // wrappers
    void *firstArgument = nullptr, *secondArgument = nullptr;
    bool isAnchored = false, isShown = false;  // out
    std::variant<std::monostate, XoDbObjectIdArray> values;
    uint64_t reserved[2] = {};
};
