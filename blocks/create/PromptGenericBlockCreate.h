// The creation jig of multi-view blocks and masks. The user drags one reference: its insertion point, then its scale
// and its rotation if the palette's switches say so. Each finished placement adds a copy to the current space and
// starts over, until Enter or Escape. The values used last are remembered for each tool and drawing.
//
//   ZelUiPromptGenericBlockCreateEx<ZelDbMaskBlockRef, IZelMaskBlockRef> prompt(kMasks);
//   prompt.initStyleName();
//   prompt.run();
//
// The template is instantiated at the end of PromptGenericBlockCreate.cpp.
#pragma once

#include "base/automation/BlockRefWrapper.h"
#include "base/automation/PaletteFlag.h"
#include "base/blocks/BlockRef.h"
#include "ui/cmd/keywords/KeywordArray.h"
#include "ui/prompts/create/PromptCreate.h"

struct XoWindowMessage;

// The differences between the kinds of block references.
struct ZelBlockKind {
    const wchar_t* dictionaryKey;
    XoRxClass* (*definitionClass)();
    const wchar_t* toolName;  // the section of the remembered settings
    int32_t matchMessage;
    // Returns the blocks whose points on the layer "DefPoints" are the base points of a definition. May be null.
    XoDbObjectIdArray (*viewBlocks)(XoDbObjectId definition) = nullptr;
};

// Enters the keyword "Base" when the Ctrl key is released.
void mvBlockCtrlKeyWatch(const XoWindowMessage* message);

template <class TDb, class TCom>
class ZelUiPromptGenericBlockCreateEx : public ZelUiPromptCreateStyleBasedEx<TDb, TCom> {
    using Parent = ZelUiPromptCreateStyleBasedEx<TDb, TCom>;

public:
    explicit ZelUiPromptGenericBlockCreateEx(const ZelBlockKind& kind);
    ~ZelUiPromptGenericBlockCreateEx() override;

protected:
    enum Keyword : int { kName, kXScale, kYScale, kZScale, kRotation, kMatch, kUndo, kBase };

    int32_t sampler() override;
    bool update() override;
    void doDrag() override;
    const wchar_t* toolName() const override { return m_kind.toolName; }
    void loadSaveSettings(bool loads) override;
    void snapshotSettings() override;
    void afterMatch(const ZelDbEntity& source, ZelDbEntity& object) override;

    void runKeyword(int keyword);
    void onName();
    void onXScale();
    void onYScale();
    void onZScale();
    void onRotation();
    void onMatch();
    void onUndo();
    void onBase();

    // Adds a copy of the dragged reference to the current space.
    void commit();
    virtual void onCommitted(XoDbObjectId /*copy*/) {}  // the copy is in the drawing, and closed
    void rebuildBasePoints();

    const ZelKeywordArray& keywords() const { return m_keywords; }
    const XoGePoint3d& insertionPoint() const { return m_insertionPoint; }

private:
    enum class Phase { InsertionPoint, Scale, Rotation };
    // The values that are remembered. The rotation is measured from the X axis of the UCS.
    struct Settings {
        ZelRmCString definitionName;
        bool isScaleOnScreen = false, isRotationOnScreen = false;
        XoGeScale3d scale;
        double rotation = 0;
    };

    ZelObjExPtr<ZelDbBlockRef> block() const { return this->template objectAs<ZelDbBlockRef>(); }
    int32_t dragPhase(Phase phase);
    void prepareKeywords(const ZelDbBlockRef& block);
    void preparePrompt(const ZelDbBlockRef& block);
    void watchCtrlKey(bool on);
    int32_t samplePoint();
    int32_t sampleScale();
    int32_t sampleRotation();
    void placeAtCursor(ZelDbBlockRef& block);
    void askScale(int32_t message, int32_t property);
    Settings currentSettings() const;
    void loadSettings();
    void saveSettings();

    ZelBlockKind m_kind;
    ZelKeywordArray m_keywords;
    ZelPaletteFlag m_scaleOnScreen{L"ZelDbBlockRef", ZelBlockProperty::kScaleOnScreen};
    ZelPaletteFlag m_rotationOnScreen{L"ZelDbBlockRef", ZelBlockProperty::kRotationOnScreen};
    Settings m_savedSettings;
    XoDbObjectIdArray m_createdIds;  // oldest first

    Phase m_phase = Phase::InsertionPoint;
    XoGePoint3d m_rawPoint;  // at the cursor; differs from the insertion point while a base point is in use
    XoGePoint3d m_insertionPoint;
    double m_currentScale = 1, m_confirmedScale = 1;  // Enter takes the confirmed values
    double m_currentAngle = 0, m_confirmedAngle = 0;
    double m_angleOffset = 0;  // the reference's rotation is the user's angle minus this

    XoDbObjectId m_definitionId;             // that the base points belong to
    std::vector<XoGeVector3d> m_basePoints;  // from each base point to the origin of its block
    int m_basePointIndex = -1;               // -1 stands for the insertion point itself
    bool m_isWatchRegistered = false;
};
