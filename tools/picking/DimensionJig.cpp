/*
 * Sets up what the drafting jigs share: an owned copy of the source to drag and one dimension that
 * shows or takes a length. The constructor puts the dimension into the array that dimData hands to
 * the host, so derived jigs only move it with placeDimension. It starts read-only, so
 * letUserTypeDimension has to run before a drag that is to accept a typed value.
 */
#include "tools/picking/DimensionJig.h"

#include "base/session/Session.h"
#include "base/units/Ucs.h"
#include "host/db/entities/Entity.h"

ZelDimensionJig::ZelDimensionJig(const XoDbEntity& source, const XoGePoint3d& start, const XoGePoint3d& end)
    : m_copy(static_cast<XoDbEntity*>(source.clone())),
      m_dimension(start, end, false, Zel::ucsNormal(), 0, nullptr, {}, true) {
    m_dimension.setFlag(ZelEditDimension::kEditable | ZelEditDimension::kFocal | ZelEditDimension::kInvisible, false);
    m_dimension.appendHostDimension(m_dimensions);
    setUserInputControls(kEmptyAccepted);
}

// Defined here because deleting the copy needs the complete XoDbEntity type.
ZelDimensionJig::~ZelDimensionJig() = default;

XoEdDimDataArray* ZelDimensionJig::dimData(double) {
    const ZelBaseSession* const session = zelBaseSession();
    return session && session->dynamicDimensions ? &m_dimensions : nullptr;
}

void ZelDimensionJig::letUserTypeDimension() {
    m_dimension.setFlag(ZelEditDimension::kEditable | ZelEditDimension::kFocal, true);
    // The dimension must show even at zero, or there would be nothing to type into before the
    // cursor moves.
    m_dimension.setFlag(ZelEditDimension::kHiddenWhileZero, false);
}

void ZelDimensionJig::placeDimension(const XoGePoint3d& start, const XoGePoint3d& end,
                                     const XoGeVector3d& measureDirection) {
    m_dimension.runBetween(start, end);
    m_dimension.setMeasureDirection(measureDirection);
}

int32_t ZelDimensionJig::dragWithPrompt(const std::wstring& message) {
    setDispPrompt((L"\n" + message + L": ").c_str());
    return drag();
}
