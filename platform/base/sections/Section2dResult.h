// A section or an elevation as flat linework in the plane z = 0 of its own coordinates, sorted into components.
#pragma once

#include <optional>

#include "base/sections/SectionResult.h"

// The indices of the components. The marker of each is its index plus one.
namespace ZelSectionComponent {
enum : int16_t {
    kCutLines = 0,
    kHiddenLines = 1,
    kZoneZero = 2,  // the lines of zone n have the index kZoneZero + n
    kSurfaceOutlines = 13,
    kSurfaceHoles = 14,
    kCustom = 15,  // told apart by their number
};
}

struct ZelSectionLine {
    enum Kind : int8_t { kEdge = 0, kHatch = 1, kLinework = 2 };
    static constexpr int16_t kErased = -1;

    XoGePoint2d start{}, end{};
    XoDbObjectId material{};
    int16_t component = ZelSectionComponent::kHiddenLines;
    int16_t number = 0;
    int8_t kind = kEdge;
    std::optional<XoGiTraits> traits{};  // of its object, if the style keeps them
    std::optional<int16_t> edit{};       // the component into which the user has moved it, or kErased
};

class ZelDbSection2dResult : public ZelDbSectionResult {
    XO_CLASS(ZelDbSection2dResult)

public:
    enum State : int { kCurrent = 0, kOutOfDate = 1, kSourceLost = 2 };

    int outOfDateState() const { return m_state; }
    Volo::ErrorStatus setOutOfDateState(State state) { return assign(m_state, state); }

    const std::vector<ZelSectionLine>& lines() const { return m_lines; }
    const ZelSectionSurfaces& surfaces() const { return m_surfaces; }
    // Replaces the linework, edits included. The result is current afterwards.
    Volo::ErrorStatus setLinework(std::vector<ZelSectionLine> lines, ZelSectionSurfaces surfaces);

    // --- What the user has changed ---
    Volo::ErrorStatus editLine(size_t index, int16_t component);  // or ZelSectionLine::kErased; OutOfRange
    int editCount() const;
    bool hasEdits() const { return editCount() > 0; }
    // Makes it a result without a source that holds only the edited lines. It shows the erased ones too.
    Volo::ErrorStatus reduceToEdits();
    // Takes over the edits whose lines this result has too, and removes those lines from the other one.
    Volo::ErrorStatus transferEdits(ZelDbSection2dResult& other);

    const wchar_t* styleDictionaryKey() const override;
    void displayItems(const ZelDbDispRep& representation, ZelDispItems& items) const override;

protected:
    void scaleSizes(double factor) override;
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    int16_t shownComponent(const ZelSectionLine& line) const;

    int32_t m_state = kCurrent;
    bool m_holdsOnlyEdits = false;
    std::vector<ZelSectionLine> m_lines;
    ZelSectionSurfaces m_surfaces;
};
