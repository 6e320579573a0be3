// The jig that places layout grids and grid volumes, for two or three axes.
//
// A placement is a sequence of drags: the insertion point, the sizes if "set on screen" is on, and the rotation. Then a
// copy of the grid is added to the drawing and the next placement begins. During each drag, the user can change the
// grid with keywords and in the palette.
//
// The grid in the wrapper always holds the true layout. A grid with more bays than the drag limit can be shown as its
// outline, but that only changes what the host is given to draw. Each cursor sample is applied to the grid as it was
// when the drag began, so the result does not depend on the path of the cursor.
#pragma once

#include <array>
#include <optional>

#include "base/automation/PaletteFlag.h"
#include "base/layout/LayoutGrid.h"
#include "layout/create/JigSettings.h"
#include "ui/cmd/keywords/KeywordArray.h"
#include "ui/cmd/keywords/KeywordTexts.h"
#include "ui/prompts/create/PromptCreate.h"

class ZelUiPromptGridCreate : public ZelUiPromptCreate {
public:
    ~ZelUiPromptGridCreate() override;
    XoDbEntity* entity() const override;

protected:
    enum class Drag {
        InsertionPoint,
        OppositeCorner,
        RadiusPoint,
        InsideRadius,
        BayCorner,
        Height,
        ZBaySize,
        Rotation
    };

    // The differences between the kinds of grid.
    struct Kind {
        XoRxClass* gridClass;
        XoGuid wrapperClass, typedInterface;
        int32_t setOnScreenProperty;
        int32_t xDivisionProperty;  // those of Y and Z follow it
        int32_t defaultDragLimit;
    };

    struct JigKeyword {
        Zelu::KeywordRow keyword;
        std::function<void()> run;
        std::function<bool()> isOffered{};  // always if this is empty
        bool isListed = true;
    };

    // The values of one axis as the settings store them. The bay count is remembered while the axis repeats.
    struct AxisValues {
        double extent = 1, baySize = 1;
        int32_t bayCount = 1;
        bool isByCount = false;

        ZelLayoutAxis toAxis() const;
    };

    explicit ZelUiPromptGridCreate(const Kind& kind);
    void setKeywords(std::vector<JigKeyword> rows);

    // --- What each kind supplies ---
    virtual bool canBeDragged() const { return true; }
    virtual std::vector<Drag> sizingDrags() const = 0;
    virtual int32_t dragPrompt(Drag drag) const = 0;
    // Shapes the axes by the corner of the first bay, which is given from the insertion point along the grid's axes.
    virtual void dragBayCorner(ZelLayoutAxes& axes, const XoGeVector2d& corner) const;
    virtual void exchangeSettings(ZelJigSettings& settings) = 0;
    virtual void readBackFromObject();  // the grid into m_values
    virtual void applyValues();         // m_values into the grid
    virtual void afterPlacing() {}      // prepares the grid for the next placement

    // --- The operations of the keywords ---
    void promptExtent(ZelGridAxis axis, int32_t message);
    void promptBaySize(ZelGridAxis axis, int32_t message);
    void promptBayCount(ZelGridAxis axis, int32_t message);
    void promptDragPerformance();
    void toggleDivide(ZelGridAxis axis);
    void sizeByKeyboard();
    // The rows name the extents of all axes, then their layouts, and last everything.
    void matchProperties(XoDbObjectId source, int32_t message, std::span<const Zelu::KeywordRow> rows);
    void undoLastGrid();
    // Changes an axis to a typed value, which also ends the sizing on screen. A refusal is reported.
    void takeTypedValue(ZelGridAxis axis, const ZelLayoutGrid::AxisChange& change);

    bool isByCount(ZelGridAxis axis) const { return grid().axis(axis).mode() == ZelLayoutMode::SpaceEvenly; }
    bool canUndo() const { return !m_placed.isEmpty(); }
    int32_t dragLimit() const { return m_dragLimit; }
    // Both are the object in the wrapper, which must exist.
    ZelDbEntity& gridEntity() const;
    ZelLayoutGrid& grid() const;

    void doDrag() override;
    int32_t sampler() override;
    bool update() override;
    void prepareObject() override;
    void loadSaveSettings(bool loads) override;
    void afterMatch(const ZelDbEntity& source, ZelDbEntity& object) override;
    HRESULT OnRequestEdit(int32_t propertyId) override;
    HRESULT OnChanged(int32_t propertyId) override;

    std::array<AxisValues, 3> m_values;

private:
    enum class Outcome { Accepted, Interrupted, Ended };
    struct Snapshot {
        ZelLayoutAxes axes;
        XoGeMatrix3d frame;
        bool showsOutline;
    };

    bool hasGrid() const { return ZelUiPromptCreate::entity() != nullptr; }
    Outcome dragPlacement();
    Outcome dragStep(Drag drag);
    void preparePrompt();
    void onKeyword(int32_t number);
    int32_t samplePoint(uint32_t controls);
    int32_t sampleNumber(int32_t status, double number, double byDefault);
    void applySample();
    void applySizeSample();
    void dropSample();
    void alignWithUcs();

    void appendGrid();
    void confirmManyBays();
    void updateOutline();
    void endSizingOnScreen();

    Kind m_kind;
    ZelPaletteFlag m_setOnScreen;
    std::vector<JigKeyword> m_keywordRows;
    ZelKeywordArray m_keywords;

    Drag m_drag = Drag::InsertionPoint;
    std::optional<Snapshot> m_atDragStart;  // empty between drags
    bool m_hasSample = false;
    XoGePoint3d m_sampledPoint, m_insertionPoint;
    double m_sampledNumber = 0, m_defaultDistance = 0, m_defaultAngle = 0;

    int32_t m_dragLimit;
    bool m_showsOutline = false;
    bool m_mustConfirmBays = false;  // the layout changed, and the next update checks it against the drag limit
    std::unique_ptr<ZelDbEntity> m_outline;

    XoDbObjectIdArray m_placed;
    ZelJigSettings::KnownValues m_knownSettings;
};
