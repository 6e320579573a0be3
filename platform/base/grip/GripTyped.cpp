/*
 * Turns typed dimension values into one accumulated offset for the drag. take() settles the sign
 * of a value and hands it to lock(), which tries it on a copy of the start object and passes the
 * new total to the constraint. Typing into a known dimension resets the total and replays the
 * whole list, since each lock is set from the sum so far. apply() then moves a given object by the
 * stored values.
 */
#include "base/grip/GripTyped.h"

#include "base/grip/EditDimension.h"
#include "host/db/entities/Dimension.h"

using Volo::ErrorStatus;

namespace {

// Whether the dimension is a length without a fixed direction whose values are locked. It is measured towards the grip,
// so a typed value keeps its sign.
bool isRadius(const ZelEditDimension& dimension, const XoEdDimData& data, const ZelGripDimSetValue& handler) {
    return !dimension.directionFixed() && !data.dimension->isAngular() && handler.setters;
}

}  // namespace

ZelGripTypedValues::Taken ZelGripTypedValues::take(const std::shared_ptr<XoEdDimData>& data, double value) {
    auto* const dimension = xoCast<ZelEditDimension>(data->editDimension);
    ZelGripDimSetValue* const handler = dimension ? dimension->handler() : nullptr;
    if (!handler)
        return Taken::Refused;
    handler->dimension = dimension;

    const XoGeVector3d shown = m_grip.currentPoint() - m_grip.basePoint();
    double signedValue = value;
    // The handler's set may adjust the value first. Otherwise a radius typed as 500 stays 500, and
    // only other dimensions get their sign from signedValue().
    if (!(handler->set && handler->set->adjustTypedValue(handler, shown, value, signedValue)) &&
        !isRadius(*dimension, *data, *handler))
        signedValue = dimension->signedValue({}, value);  // the sign depends on the side where the cursor is

    const auto earlier =
        std::find_if(m_values.begin(), m_values.end(), [&](const Value& known) { return known.dimension == data; });
    if (earlier == m_values.end()) {
        const Value typed{data, handler, signedValue};
        const Taken taken = lock(typed);
        // A value that finishes the drag is stored too, because apply() works from this list.
        if (taken != Taken::Refused)
            m_values.push_back(typed);
        return taken;
    }

    const Value before = std::exchange(*earlier, {data, handler, signedValue});
    const auto lockAll = [&] {
        if (m_grip.constraint())
            m_grip.constraint()->clearValues();
        // lock() adds to m_offset, so the replay must start from zero. With plain offsets of 100
        // and 50 along one axis, retyping the first as 200 gives 250; without the reset it would
        // give 400.
        m_offset = {};
        m_isCombined = false;
        Taken last = Taken::Locked;
        for (const Value& known : m_values) {
            if ((last = lock(known)) == Taken::Refused)
                break;
        }
        return last;
    };
    const Taken taken = lockAll();
    if (taken == Taken::Refused) {
        *earlier = before;
        // The refused replay may have stopped halfway, so the former values are locked again to
        // rebuild the total and the locks.
        lockAll();
    }
    return taken;
}

ZelGripTypedValues::Taken ZelGripTypedValues::lock(const Value& value) {
    // Every value is tried on a fresh copy of the start object, not on the result of the values
    // before it. A refusal returns before m_offset is touched.
    const std::unique_ptr<XoDbEntity> copy(static_cast<XoDbEntity*>(m_start.clone()));
    XoGeVector3d offset;
    if (value.handler->moveByValue(copy.get(), value.signedValue, offset) != ErrorStatus::Ok)
        return Taken::Refused;

    ZelGripConstraint* const constraint = m_grip.constraint().get();
    XoGeVector3d combined;
    if (constraint && constraint->offsetForValue(value.handler, value.signedValue, m_offset, combined)) {
        offset = combined;
        m_isCombined = true;
    }
    m_offset += offset;

    const int32_t index = value.handler->setters ? value.handler->setters->indexOf(value.handler) : -1;
    // Only InvalidInput means that the constraint has no lock for this value; any other status
    // counts as locked.
    const bool hasLocks =
        constraint && index >= 0 && constraint->setValue(index, m_offset) != ErrorStatus::InvalidInput;
    return hasLocks ? Taken::Locked : Taken::Finishes;
}

void ZelGripTypedValues::clear() {
    if (!m_values.empty() && m_grip.constraint())
        m_grip.constraint()->clearValues();
    m_values.clear();
    m_offset = {};
    m_isCombined = false;
}

ErrorStatus ZelGripTypedValues::apply(XoDbEntity* object, XoGeVector3d& offset) {
    offset = m_offset;
    if (m_values.size() > 1 && m_isCombined)
        return m_grip.moveObject(object, m_offset);
    for (const Value& value : m_values) {
        XoGeVector3d own;
        if (const ErrorStatus status = value.handler->moveByValue(object, value.signedValue, own);
            status != ErrorStatus::Ok)
            return status;
    }
    return ErrorStatus::Ok;
}
