/*
 * Connects typed dimension values with the movement of a grip. A handler asks its dimension for
 * the displacement that belongs to a value and passes it to the grip's moveObject. Sets of
 * dimensions are counted by their holders, while a set of handlers and its members point to each
 * other.
 */
#include "base/grip/GripDimensions.h"

#include "base/app/Decorators.h"
#include "base/grip/EditDimension.h"
#include "base/grip/Grip.h"
#include "host/ed/Variables.h"
#include "host/gs/ViewState.h"

using Volo::ErrorStatus;

ZEL_CLASS_BODY(ZelGripDimensions, XoRxObject, nullptr)
ZEL_CLASS_BODY(ZelGripDimSetValue, XoRxObject, xorxMake<ZelGripDimSetValue>)

namespace {
bool hasDynamicInput() {
    return XoRxVariablesDictionary::theDictionary()->getInt16(L"DYNMODE") > 0;
}
}  // namespace

bool ZelGripDimensions::wantsFixedDimensions() const {
    return hasDynamicInput();
}
bool ZelGripDimensions::wantsEditableDimensions() const {
    return hasDynamicInput();
}
double ZelGripDimensions::textDistance() const {
    // At a pixel size of 0.5 drawing units, the 12 pixels become 6 units.
    return kTextDistance * XoGsViewState::current().pixelSize();
}
void ZelGripDimensions::initViewDirection() {
    m_viewDirection = XoGsViewState::current().viewDirection();
}
ErrorStatus ZelGripDimensions::beginFeedback(ZelStreamVolo*, bool) {
    return ErrorStatus::Ok;
}
ErrorStatus ZelGripDimensions::endFeedback(ZelStreamVolo*) {
    return ErrorStatus::Ok;
}

void ZelGripDimensions::release() {
    // The count starts at 0, so every release needs an earlier hold.
    if (--m_holders == 0)
        delete this;
}

ErrorStatus ZelGripDimSetValue::setValue(XoDbEntity* object, double value) {
    XoGeVector3d offset;
    if (!grip || !dimension)
        return ErrorStatus::NullPointer;
    dimension->displacementForValue(offset, value);
    return grip->moveObject(object, offset);
}

ErrorStatus ZelGripDimSetValue::moveByValue(XoDbEntity* object, double value, XoGeVector3d& offset) {
    // The offset is filled in before setValue moves the grip. Without a dimension it keeps the
    // caller's value.
    if (dimension)
        dimension->displacementForValue(offset, value);
    return setValue(object, value);
}

ZelGripDimSetValueSet::~ZelGripDimSetValueSet() {
    for (const auto& [index, handler] : m_handlers) {
        // A handler is reference-counted and can outlive this set, so its pointer is cleared,
        // unless it was since added to another set.
        if (handler && handler->setters == this)
            handler->setters = nullptr;
    }
}

void ZelGripDimSetValueSet::add(int32_t index, ZelRefPtr<ZelGripDimSetValue> handler) {
    if (handler)
        handler->setters = this;
    m_handlers.insert_or_assign(index, std::move(handler));
}

int32_t ZelGripDimSetValueSet::indexOf(const ZelGripDimSetValue* handler) const {
    const auto at = std::find_if(m_handlers.begin(), m_handlers.end(),
                                 [&](const auto& entry) { return entry.second.get() == handler; });
    return at == m_handlers.end() ? -1 : at->first;
}
