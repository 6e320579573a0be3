/*
 * Supplies the class body and an `update` that does nothing and succeeds.
 */
#include "base/grip/GripGraphics.h"

#include "base/app/Decorators.h"

ZEL_CLASS_BODY(ZelGripAdditionalGraphics, XoRxObject, nullptr)

Volo::ErrorStatus ZelGripAdditionalGraphics::update(XoDbEntity*) {
    return Volo::ErrorStatus::Ok;
}
