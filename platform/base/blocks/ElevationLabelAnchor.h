// Ties a multi-view block reference to a node and writes its height into the attributes tagged "ELEVATION".
//
// The height and its text are cached, so that the attributes are only rewritten when the label has moved up or down.
// After a change of the drawing's unit format, clearing the caches brings the labels up to date at their next update.
#pragma once

#include "base/anchors/NodeAnchor.h"

class ZelDbElevationLabelAnchor : public ZelDbNodeAnchor {
    XO_CLASS(ZelDbElevationLabelAnchor)

public:
    static constexpr const wchar_t* kAttributeTag = L"ELEVATION";

    // The caches are no part of the anchor's state, so it need not be open for write.
    void clearElevationCache() const { m_elevation.reset(); }
    void clearTextCache() const { m_text.reset(); }

    ZelRmCString describe() const override;
    Volo::ErrorStatus place(ZelDbAnchorableEntity& entity) override;

protected:
    void subRestored() override { clearElevationCache(); }

private:
    mutable std::optional<double> m_elevation;
    mutable std::optional<ZelRmCString> m_text;
};
