#pragma once

#include "grips/EditDimensionLength.h"
#include "host/ed/input/Jig.h"

// The base of the drafting jigs, which drag a copy of an entity and show one dynamic dimension.
class ZelDimensionJig : public XoEdJig {
public:
    enum class Result : int { Done = 0, Cancelled = 3 };

    XoDbEntity* entity() const override { return m_copy.get(); }
    XoEdDimDataArray* dimData(double viewScale) override;  // Null while dynamic dimensions are switched off.

protected:
    // The dimension starts between the two points and is not editable.
    ZelDimensionJig(const XoDbEntity& source, const XoGePoint3d& start, const XoGePoint3d& end);
    ~ZelDimensionJig() override;

    void letUserTypeDimension();
    void placeDimension(const XoGePoint3d& start, const XoGePoint3d& end, const XoGeVector3d& measureDirection);
    int32_t dragWithPrompt(const std::wstring& message);

private:
    std::unique_ptr<XoDbEntity> m_copy;
    ZelEditDimensionLength m_dimension;
    XoEdDimDataArray m_dimensions;
};
