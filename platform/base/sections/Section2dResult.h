// A 2D section or elevation. It consists of lines in the plane z = 0 of its own coordinates, sorted into components.
#pragma once

#include <functional>
#include <optional>

#include "base/sections/SectionResult.h"

class ZelDbSectionSource;
class ZelShownFiles;

// The indices of the components. The marker of a component is its index plus one.
namespace ZelSectionComponent {
enum : int16_t {
    kCutLines = 0,
    kHiddenLines = 1,
    kZoneZero = 2,  // the lines of zone n have the index kZoneZero + n
    kSurfaceOutlines = 13,
    kSurfaceHoles = 14,
    kCustom = 15,  // custom components are distinguished by their number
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
    std::optional<XoGiTraits> traits{};  // the traits of its object, if the style keeps them
    std::optional<int16_t> edit{};       // the component to which the user has moved the line, or kErased
};

class ZelDbSection2dResult : public ZelDbSectionResult {
    XO_CLASS(ZelDbSection2dResult)

public:
    enum State : int { kCurrent = 0, kOutOfDate = 1, kSourceLost = 2 };

    // A result that was copied to another drawing without its source has lost it.
    int outOfDateState() const { return m_state == kOutOfDate && sourceId().isNull() ? kSourceLost : m_state; }
    Volo::ErrorStatus setOutOfDateState(State state) { return assign(m_state, state); }
    // Compares the files of the external references that the source shows with what they held when the linework was
    // made. In sections of earlier releases that is unknown.
    enum class Files { Same, Changed, Unknown };
    Files files(const ZelShownFiles& present) const;
    Volo::ErrorStatus noteFiles(const ZelShownFiles& present);  // takes them for those that the linework shows

    const std::vector<ZelSectionLine>& lines() const { return m_lines; }
    const ZelSectionSurfaces& surfaces() const { return m_surfaces; }
    // Replaces the linework, including the user's edits, and sets the state to kCurrent.
    Volo::ErrorStatus setLinework(std::vector<ZelSectionLine> lines, ZelSectionSurfaces surfaces);
    // Whether it was mirrored since the last call of followMirroring.
    bool isNewlyMirrored() const;
    // Must be called before new linework of a source is set. Its coordinates begin at the first vertex of the source
    // and run to the viewer's right, so they are reversed if the source was mirrored since the last time. This makes
    // setLinework place the new linework where the old one is. Returns DegenerateGeometry if the source has no cutting
    // plane.
    Volo::ErrorStatus followMirroring(const ZelDbSectionSource& source);

    // --- The user's edits ---
    // Moves a line to another component, or erases it if `component` is ZelSectionLine::kErased.
    Volo::ErrorStatus editLine(size_t index, int16_t component);
    int editCount() const;
    bool hasEdits() const { return editCount() > 0; }
    // Removes the source and all lines that were not edited. Lines that the user had erased are shown again.
    Volo::ErrorStatus reduceToEdits();
    // Applies the edits of the other result to the same lines of this one, and removes those lines from the other.
    Volo::ErrorStatus transferEdits(ZelDbSection2dResult& other);

    const wchar_t* styleDictionaryKey() const override;
    void displayItems(const ZelDbDispRep& representation, ZelDispItems& items) const override;

protected:
    void scaleSizes(double factor) override;
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    struct Mirroring {
        bool ofSource = false, ofResult = false;
        bool isReversed = false;  // how setLinework converts the coordinates of the source to its own
        double start = 0;         // where the source begins
    };

    int16_t shownComponent(const ZelSectionLine& line) const;
    void transformLinework(const std::function<XoGePoint2d(const XoGePoint2d&)>& map);

    int32_t m_state = kCurrent;
    bool m_holdsOnlyEdits = false;
    std::optional<Mirroring> m_mirroring;  // As of the last followMirroring. Earlier releases did not store it.
    std::vector<ZelSectionLine> m_lines;
    ZelSectionSurfaces m_surfaces;
    uint64_t m_filesSum = 0;  // see ZelShownFiles. Earlier releases did not store it.
};
