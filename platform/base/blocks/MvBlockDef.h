// A multi-view block definition: for each display representation, the blocks to show and the directions of view from
// which each of them is seen.
#pragma once

#include <array>
#include <limits>
#include <vector>

#include "base/data/Dictionaries.h"

struct ZelViewBlock {
    // Where the viewer is, in the axes of the reference. kOther is every direction that is not along an axis.
    enum Direction : int { kTop, kBottom, kFront, kBack, kLeft, kRight, kOther, kDirectionCount };

    // `toViewer` is in the axes of the reference and may have any length.
    static Direction directionOf(const XoGeVector3d& toViewer);
    static ZelViewBlock seenFrom(XoDbObjectId block, std::initializer_list<Direction> directions);

    bool appliesTo(Direction direction) const;
    // A block that loses its last direction is no longer seen from anywhere.
    void setSeenFrom(int direction, bool isSeen);

    XoDbObjectId blockId{};
    std::array<bool, kDirectionCount> directions{};
    bool isGeneral = true;  // shows the block from everywhere while no direction is set
};

struct ZelViewBlockSet {
    int indexOf(XoDbObjectId block) const;  // -1 if no view block shows it

    XoDbObjectId representationId{};
    std::vector<ZelViewBlock> viewBlocks{};
};

class ZelDbMvBlockDef : public ZelDbStyle {
    XO_CLASS(ZelDbMvBlockDef)

public:
    static constexpr const wchar_t* kDictionary = L"ZEL_MVBLOCK_DEFS";

    const std::vector<ZelViewBlockSet>& viewBlockSets() const { return m_sets; }
    const ZelViewBlockSet* viewBlockSetFor(XoDbObjectId representation) const;  // null without one
    // Adds the set, or replaces the one of the same representation. Returns BlockInsideItself if one of its blocks
    // shows a reference of this definition, however deeply nested.
    Volo::ErrorStatus setViewBlockSet(const ZelViewBlockSet& set);
    Volo::ErrorStatus removeViewBlockSet(XoDbObjectId representation);  // NotThere without one
    Volo::ErrorStatus removeAllViewBlockSets() { return assign(m_sets, std::vector<ZelViewBlockSet>()); }

    XoDbObjectIdArray viewBlockIds() const;  // the blocks of all sets, each once
    // The blocks that one representation shows from a direction.
    XoDbObjectIdArray viewBlockIds(XoDbObjectId representation, ZelViewBlock::Direction direction) const;

    // Pairs the blocks that both definitions show in the same kind of representation and from the same directions. They
    // can belong to different drawings.
    std::vector<std::pair<XoDbObjectId, XoDbObjectId>> blocksShownAlike(const ZelDbMvBlockDef& other) const;

    // The length in drawing units that has the height of annotations in a new tag. It is set for definitions that were
    // made as tags or came from a library of tags, and scaled when the definition comes into a drawing with another
    // unit. Until it is set it is 1, as in drawings that serve as libraries of tags.
    double unitLength() const { return m_unitLength; }
    bool hasUnitLength() const { return m_hasUnitLength; }  // whether it was set
    Volo::ErrorStatus setUnitLength(double length);         // InvalidInput unless above 0
    // Returns the scale of tags that are drawn now in the definition's drawing. Without a unit length, they get the
    // size on paper that the definition had when it was made. But one from another drawing has the unit length 1 if it
    // is `fromLibrary`.
    double newTagScale(bool fromLibrary = false) const;

    void relations(ZelRelations& out) const override;
    // The view blocks are scaled with all other blocks of the drawing.
    Volo::ErrorStatus transformWithSizes(const XoGeMatrix3d& matrix) override;

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;
    void subAppended() override;

private:
    static constexpr double kNotMadeYet = std::numeric_limits<double>::max(), kUnknown = 0;

    std::vector<ZelViewBlockSet> m_sets;
    double m_unitLength = 1;
    bool m_hasUnitLength = false;
    // The length in millimetres that had the height of annotations when it was made, negative if that was in another
    // drawing. A drawing can get another unit while its objects keep their numbers, and new tags do then, too.
    double m_lengthWhenMade = kNotMadeYet;
};

class ZelDbMvBlockDefDictionary : public ZelDbDefDictionary {
    XO_CLASS(ZelDbMvBlockDefDictionary)

public:
    explicit ZelDbMvBlockDefDictionary(XoDbDatabase* db = nullptr);
};
