/*
 * Holds the state of a drag dimension and mirrors it into the host's data. Values set before that
 * data exists are stored, and handler, flags and text are handed over by makeHostData; later
 * changes are passed on at once.
 */
#include "base/grip/EditDimension.h"

#include "base/app/Decorators.h"
#include "base/grip/GripDimensions.h"
#include "host/db/entities/Dimension.h"

ZEL_CLASS_BODY(ZelEditDimension, XoRxObject, nullptr)

ZelEditDimension::ZelEditDimension(XoDbObjectId object, ZelGripDimSetValue* handler, bool flag)
    : m_objectId(object), m_handler(handler), m_constructionFlag(flag) {}

ZelEditDimension::~ZelEditDimension() {
    // The handler may already point to another dimension, whose link must stay.
    if (m_handler && m_handler->dimension == this)
        m_handler->dimension = nullptr;
    if (m_hostData) {
        m_hostData->editDimension = nullptr;
        m_hostData->handler = nullptr;
    }
}

// The data is shared with the caller, and its pointer back to this object is cleared by the
// destructor.
std::shared_ptr<XoEdDimData> ZelEditDimension::makeHostData(std::unique_ptr<XoDbDimension> dimension) {
    m_hostData = std::make_shared<XoEdDimData>();
    m_hostData->dimension = std::move(dimension);
    m_hostData->dimension->setDimensionText(m_text.c_str());
    m_hostData->flags = m_flags;
    m_hostData->object = m_objectId;
    m_hostData->handler = m_handler;
    m_hostData->editDimension = this;
    return m_hostData;
}

void ZelEditDimension::setHandler(ZelGripDimSetValue* handler) {
    m_handler = handler;
    if (m_hostData)
        m_hostData->handler = handler;
}

void ZelEditDimension::setFlag(uint32_t flag, bool on) {
    m_flags = on ? m_flags | flag : m_flags & ~flag;
    if (m_hostData)
        m_hostData->flags = m_flags;
}

void ZelEditDimension::setDimensionLineOffset(double offset) {
    m_dimensionLineOffset = offset;
    if (m_hostData)
        updateHostDimension();
}

void ZelEditDimension::setDimensionText(std::wstring text) {
    m_text = std::move(text);
    if (m_hostData)
        m_hostData->dimension->setDimensionText(m_text.c_str());
}

void ZelEditDimension::setNormal(const XoGeVector3d& normal) {
    // The stored normal has unit length, whatever the length of the argument.
    m_normal = normal.isZeroLength() ? XoGeVector3d::kZAxis : normal.normal();
    if (!normal.isZeroLength())
        m_referenceNormal = m_normal;
}

// The limits themselves are allowed: with 2 and 5 as limits, 5 is within them and 1 is below the
// minimum. A limit that isn't set is not tested.
int32_t ZelEditDimension::checkValue(double value) {
    if (m_minimum && value < *m_minimum)
        return kBelowMinimum;
    if (m_maximum && value > *m_maximum)
        return kAboveMaximum;
    return m_minimum || m_maximum ? kWithinLimits : kNoLimits;
}
