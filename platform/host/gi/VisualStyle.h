/*
 * Wraps the number of a visual style, which can be any int; isShaded compares by order, so 7 and
 * above count as shaded, 6 does not.
 */
#pragma once

// How a view shows its objects.
class XoGiVisualStyle {
public:
    enum Type : int {
        k2dWireframe = 4,
        k3dWireframe = 5,
        kHidden = 6,
        kShaded = 7,
        kShadedWithEdges = 8,
        kRealistic = 9,
        kConceptual = 10,
    };

    constexpr XoGiVisualStyle(int type = k2dWireframe) : m_type(type) {}
    int type() const { return m_type; }
    bool isShaded() const { return m_type >= kShaded; }
    bool operator==(const XoGiVisualStyle&) const = default;

private:
    int m_type;
};
