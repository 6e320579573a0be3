#pragma once

#include <memory>
#include <optional>

#include "host/ed/input/DimData.h"
#include "host/ge/PointsAndVectors.h"
#include "host/rx/Class.h"

class ZelGripDimSetValue;

// A dynamic dimension of a grip drag. It places the host's dimension on the dragged geometry, gives the measured value
// a sign, and converts a typed value into a displacement.
class ZelEditDimension : public XoRxObject {
    XO_CLASS(ZelEditDimension)

public:
    enum Flags : uint32_t { kEditable = 1, kInvisible = 2, kFocal = 4, kHiddenWhileZero = 8 };  // as in XoEdDimData
    enum Check : int32_t { kWithinLimits = 0, kBelowMinimum = 2, kAboveMaximum = 3, kNoLimits = 4 };

    explicit ZelEditDimension(XoDbObjectId object = {}, ZelGripDimSetValue* handler = nullptr, bool flag = true);
    ~ZelEditDimension() override;  // detaches the host's data, which can outlive the dimension

    virtual void setMovingPoint(const XoGePoint3d& point) = 0;
    virtual double signedValue(const XoGeVector3d& offset, double value) = 0;
    virtual void displacementForValue(XoGeVector3d& displacement, double value) = 0;
    virtual void appendHostDimension(XoEdDimDataArray& list) = 0;  // appends nothing if it was called before
    virtual std::shared_ptr<XoEdDimData> createHostDimension() = 0;
    virtual void setValueFactor(double factor) { m_valueFactor = factor; }
    // The limits are only used by checkValue. Values outside them are not rejected.
    virtual void setMinimum(double value, int32_t /*number*/) { m_minimum = value; }
    virtual void setMaximum(double value, int32_t /*number*/) { m_maximum = value; }
    virtual int32_t checkValue(double value);  // returns a Check
    virtual double value() { return m_measurement * m_valueFactor; }
    virtual void updateHostDimension() = 0;

    XoDbObjectId objectId() const { return m_objectId; }
    // The setters also update the host's dimension.
    ZelGripDimSetValue* handler() const { return m_handler; }  // null if the dimension cannot be edited
    void setHandler(ZelGripDimSetValue* handler);
    const std::shared_ptr<XoEdDimData>& hostData() const { return m_hostData; }
    uint32_t flags() const { return m_flags; }
    void setFlag(uint32_t flag, bool on);
    double dimensionLineOffset() const { return m_dimensionLineOffset; }
    void setDimensionLineOffset(double offset);
    // Sets the text that is shown instead of the measured value. "<>" in the text is replaced by the value.
    void setDimensionText(std::wstring text);
    // Also sets the reference normal. A zero vector sets the normal to the Z axis and keeps the reference normal.
    void setNormal(const XoGeVector3d& normal);
    const XoGeVector3d& normal() const { return m_normal; }
    void setReferenceNormal(const XoGeVector3d& normal) { m_referenceNormal = normal; }
    bool directionFixed() const { return m_directionFixed; }

protected:
    // For createHostDimension: wraps a new dimension in the host's data and stores it in m_hostData.
    std::shared_ptr<XoEdDimData> makeHostData(std::unique_ptr<XoDbDimension> dimension);

    XoDbObjectId m_objectId;
    ZelGripDimSetValue* m_handler;
    std::shared_ptr<XoEdDimData> m_hostData;
    XoGeVector3d m_normal{0, 0, 1}, m_referenceNormal{0, 0, 1};
    std::optional<double> m_minimum, m_maximum;
    double m_valueFactor = 1, m_dimensionLineOffset = 0, m_measurement = 0;  // the measurement has a sign
    std::wstring m_text;
    uint32_t m_flags = 0;
    bool m_directionFixed = false;
    bool m_constructionFlag;
};
