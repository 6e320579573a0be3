/*
 * Checks the comparison of two sets of curves, by small cases with known answers and by random
 * drawings set against shuffled or moved copies. The small cases fill two trees, merge colinear
 * curves, compare, and read the flags back as text. The random ones record a drawing twice and
 * expect no difference, or compare equal recordings once by tree and once by ZelVDiffResult and
 * expect the same picture. Tolerance, tree mode and geometry-only are set through static calls and
 * so outlast the objects compared, which is why the loops set them anew before they record.
 */
#include <random>

#include "graphics/compare/VDiffResult.h"
#include "host/db/entities/Polyline.h"
#include "host/gi/DrawRecorder.h"
#include "host/gi/TransientManager.h"
#include "tests/graphics/compare/CompareTest.h"

namespace {

class Tree : public CompareTest {
protected:
    using Records = std::vector<ZelVisualRecord>;

    // The flags of the curves of `here` in their order, then those of the curves copied in: "6 2 4".
    std::string flagsAfterCompare(const Records& here, const Records& other) {
        // In the flags, 2 marks a curve found only in `here`, 4 one found only in `other`, and 6
        // one found in both.
        ZelVDiffSpatialTree tree(database()), otherTree(database());
        for (const ZelVisualRecord& record : here)
            tree.addCurve(record);
        for (const ZelVisualRecord& record : other)
            otherTree.addCurve(record);
        // Both trees are merged before they are compared, or a line drawn in two pieces would not
        // match the same line drawn whole.
        tree.mergeColinearCurves();
        otherTree.mergeColinearCurves();
        // Unmatched curves of otherTree are copied into tree, so reading tree alone gives the
        // flags of both sides.
        tree.compareWith(&otherTree);
        std::string flags;
        // A curve has a node at either end, and the two are partners. Taking the one with the
        // smaller id lists the curve once.
        for (const ZelVDiffNode* node : tree.nodes())
            if (node->id < node->partner->id)
                flags += (flags.empty() ? "" : " ") + std::to_string(tree.differenceFlags(node->id));
        return flags;
    }
};

// Lines, polylines and arcs on a small grid, so that they overlap, touch and nearly coincide all the time.
std::vector<std::unique_ptr<XoDbEntity>> crowdedDrawing(std::mt19937& random, const XoGeMatrix3d& placement) {
    // The division is between integers: random() % 8 / 6 is 0 for 0 to 5 and 1 for 6 and 7. So a
    // coordinate is a whole number from 0 to 4, to which 0.06 or 0.12 is added about once in six
    // times.
    const auto coordinate = [&] { return random() % 5 + random() % 8 / 6 * 0.06 * (random() % 3); };
    // About two thirds of the points get y = 0, which makes many lines run along the x axis and
    // overlap there.
    const auto point = [&] { return XoGePoint3d{coordinate(), random() % 3 ? 0 : coordinate(), 0}; };
    std::vector<std::unique_ptr<XoDbEntity>> entities;
    for (int i = 0; i < 25; ++i) {
        // The line and the polyline below share these points, so that their ends meet exactly.
        const XoGePoint3d a = point(), b = point(), c = point();
        entities.push_back(std::make_unique<XoDbLine>(a, b));
        auto polyline = std::make_unique<XoDbPolyline>();
        // The second vertex gets 0.5 for i = 0, 5, 10, 15 and 20, which gives those polylines an
        // arc.
        polyline->setVertices(
            {{b.convert2d()}, {c.convert2d(), i % 5 ? 0 : 0.5}, {a.convert2d()}, {point().convert2d()}});
        entities.push_back(std::move(polyline));
        if (i % 4 == 0)
            entities.push_back(std::make_unique<XoDbCircle>(c, XoGeVector3d::kZAxis, 1 + coordinate()));
    }
    // Moving the finished entities keeps the random draws independent of the placement, and lets
    // the polylines be built from flat points.
    for (const auto& entity : entities)
        entity->transformBy(placement);
    return entities;
}

// All that is shown, in the order in which it is drawn: a line for each colour, with the corners and the arcs.
std::wstring shownBy(const ZelVDiffDisplay& result) {
    result.showAll();
    std::wstring text;
    // Nine significant digits hide differences in the last bits of a double, which would otherwise
    // make equal pictures compare as different text.
    const auto add = [&text](const XoGePoint3d& point) { text += xoFormat(L" %.9g,%.9g", point.x, point.y); };
    for (const XoGiTransientManager::Shown& one : xogiGetTransientManager()->shown()) {
        const auto picture = one.visiblePicture();
        for (const XoGiRecord& record : picture->records()) {
            std::for_each(record.points.begin(), record.points.end(), add);
            if (record.arc)
                add(record.arc->startPoint()), add(record.arc->center()), add(record.arc->endPoint());
        }
        text += L'\n';
    }
    // The transient manager is shared, so what stays shown here would turn up in the text of the
    // next call.
    ZelVDiffDisplay::eraseAllDrawables();
    return text;
}

}  // namespace

TEST_F(Tree, MergesAndMatchesCurves) {
    const ZelVisualRecord whole = line({0, 0}, {10, 0});
    // The cases also pin down the limits of merging. A line from 2 to 4 inside one from 0 to 10
    // shares no end with it and stays apart, hence "2 6", while one from 0 to 4 is absorbed. With
    // tolerance, an end moved by 0.05 still matches and one moved by 0.15 does not. In the last
    // case, two curves 0.05 apart in the same tree count as one.
    const struct {
        const char* name;
        Records here, other;
        bool isTolerant;
        const char* flags;
    } cases[] = {
        {"split and reversed", {whole}, {line({0, 0}, {4, 0}), line({10, 0}, {4, 0})}, false, "6"},
        {"drawn twice", {whole, line({10, 0}, {0, 0})}, {whole}, false, "6"},
        {"overlapping from one end", {line({0, 0}, {4, 0}), whole}, {whole}, false, "6"},
        {"overlapping without a common end", {line({2, 0}, {4, 0}), whole}, {whole}, false, "2 6"},
        {"meeting at an angle", {whole, line({10, 0}, {20, 1})}, {whole, line({0, 0}, {0, 9})}, false, "6 2 4"},
        {"an arc and its chord", {arc(halfCircle())}, {whole}, false, "2 4"},
        {"0.05 apart", {whole}, {line({0, 0.05}, {10, 0})}, false, "2 4"},
        {"0.05 apart, with tolerance", {whole}, {line({0, 0.05}, {10, 0})}, true, "6"},
        {"0.15 apart, with tolerance", {whole}, {line({0, 0.15}, {10, 0})}, true, "2 4"},
        {"two near-equal curves on one side only", {}, {whole, line({0, 0.05}, {10, 0.05})}, true, "4"},
    };
    for (const auto& c : cases) {
        ZelVisualCompare::setUseCompareTolerance(c.isTolerant);
        EXPECT_EQ(flagsAfterCompare(c.here, c.other), c.flags) << c.name;
    }

    ZelVisualRecord red = whole;
    red.setColor(1);
    // Colour is ignored as long as only geometry counts. Once that is switched off, the same two
    // lines become two differences.
    EXPECT_EQ(flagsAfterCompare({whole}, {red}), "6");
    ZelVisualRecord::setGeometryOnly(false);
    EXPECT_EQ(flagsAfterCompare({whole}, {red}), "2 4");
}

TEST_F(Tree, RecordingsAreAlikeOnlyIfEveryCurveIs) {
    const ZelVisualRecord whole = line({0, 0}, {10, 0}), half = arc(halfCircle());
    ZelVisualRecord red = whole;
    red.setColor(1);
    // Two ways of asking must agree: hasRecordedLike on the recordings, and a difference count of
    // 0 after comparing their trees. A length that differs by 0.000001 is already a difference for
    // both.
    const struct {
        const char* name;
        Records here, other;
        bool areAlike, areAlikeWithTraits;
    } cases[] = {
        {"the same", {whole, half}, {whole, half}, true, true},
        {"another colour", {whole}, {red}, true, false},
        {"one line more", {whole}, {whole, line({0, 0}, {5, 5})}, false, false},
        {"a line that is a little longer", {whole}, {line({0, 0}, {10.000001, 0})}, false, false},
        {"an arc and its chord", {half}, {whole}, false, false},
        {"another arc on the chord", {half}, {arc({{5, 0, 0}, {0, 0, -1}, {1, 0, 0}, 5, 0, 3})}, false, false},
    };
    for (const auto& c : cases)
        for (const bool isGeometryOnly : {true, false}) {
            ZelVisualRecord::setGeometryOnly(isGeometryOnly);
            ZelVisualFile here, other;
            for (const ZelVisualRecord& record : c.here)
                here.recordCurve(record.curve(), record.handle(), record.traits());
            for (const ZelVisualRecord& record : c.other)
                other.recordCurve(record.curve(), record.handle(), record.traits());
            // This has to be asked before the trees are compared, since compareWith adds the other
            // side's curves to the tree of `here`.
            EXPECT_EQ(here.hasRecordedLike(other), isGeometryOnly ? c.areAlike : c.areAlikeWithTraits) << c.name;
            here.tree()->compareWith(other.tree());
            EXPECT_EQ(here.tree()->differenceCount() == 0, isGeometryOnly ? c.areAlike : c.areAlikeWithTraits)
                << c.name;
        }
}

TEST_F(Tree, MergesTurnedLinesFarFromTheOrigin) {
    // Near 1e7 neighbouring doubles lie about 2e-9 apart, so the joint at 0.3 of a turned line is
    // rounded slightly off it. Merging has to bear with that, and with the second piece being
    // drawn backwards.
    const XoGePoint2d start(1e7, -1e7);
    const XoGeVector2d along = XoGeVector2d(1, 0).rotateBy(0.7);
    EXPECT_EQ(flagsAfterCompare({line(start, start + along)},
                                {line(start, start + along * 0.3), line(start + along, start + along * 0.3)}),
              "6");
}

TEST_F(Tree, NumbersItsNodesAndCountsDifferences) {
    ZelVDiffSpatialTree tree(database()), other(database());
    tree.addCurve(line({0, 0}, {10, 0}));
    tree.addCurve(line({0, 0}, {5, 5}));
    other.addCurve(line({0, 0}, {10, 0}));
    other.addCurve(line({0, 0}, {0, 10}));
    EXPECT_TRUE(tree.compareWith(&other));
    // Three curves with two nodes each: the shared line has 67 and 68, the line to (5, 5) has 69
    // and 70, and the one copied from `other` has 71 and 72. The shared line is not copied, and
    // the four nodes of the other two are the differences.
    EXPECT_EQ(tree.ids(), ZelVDiffSpatialTree::Ids({67, 68, 69, 70, 71, 72}));
    EXPECT_EQ(tree.differenceCount(), 4u);
    // Ids start at 67 in both trees, so an id does not tell which tree a node belongs to. A node
    // of `other` counts as removed in `tree` and cannot be removed from it, although `tree` has a
    // 67 of its own.
    EXPECT_TRUE(tree.isRemoved(other.node(67)));
    EXPECT_EQ(tree.removeNode(other.node(67)), ErrorStatus::InvalidInput);

    tree.setDifferenceBit(69, 8, true);
    tree.setDifferenceBit({69, 70}, 2, true);
    EXPECT_EQ(tree.differenceCount(), 2u);
}

TEST_F(Tree, ItsNodesAreFoundThroughTheBaseClass) {
    ZelVDiffSpatialTree tree(database());
    // The reference is taken while the tree is still empty, so the counts below show that adding
    // and merging keep the base class up to date.
    ZelSpatialTree& base = tree;
    const auto countAt = [&](const XoGePoint3d& point) {
        size_t count = 0;
        for (const ZelSpatialTree::Node* cell : base.query(ZelSpatialTreeQueryPredicatePoint(point)))
            count += cell->ids.size();
        return count;
    };
    tree.addCurve(line({1, 1}, {10, 1}));
    EXPECT_EQ(countAt({10, 1, 0}), 1u);
    tree.addCurve(line({10, 1}, {20, 1}));
    EXPECT_EQ(countAt({10, 1, 0}), 2u);
    // Merging makes one line from (1, 1) to (20, 1), so both nodes at the joint disappear and the
    // far end keeps its one.
    tree.mergeColinearCurves();
    EXPECT_EQ(countAt({10, 1, 0}), 0u);
    EXPECT_EQ(countAt({20, 1, 0}), 1u);
}

TEST_F(Tree, ADrawingNeverDiffersFromItsShuffledCopy) {
    const XoGeMatrix3d turned = XoGeMatrix3d::rotation(0.7, {1, 2, 3});
    std::mt19937 random(1);
    // The product turns first and then moves. The generator runs on through the loops, so the 24
    // rounds draw different things.
    for (const XoGeMatrix3d& placement : {XoGeMatrix3d(), turned, XoGeMatrix3d::translation({1e7, -1e7, 0}) * turned})
        for (int round = 0; round < 8; ++round) {
            XoDbObjectIdArray ids;
            for (auto& entity : crowdedDrawing(random, placement))
                ids.append(add(std::move(entity)));
            XoDbObjectIdArray shuffled = ids;
            std::shuffle(shuffled.begin(), shuffled.end(), random);

            // The three low bits of round switch tree mode, tolerance and merging, so rounds 0 to
            // 7 go through the eight combinations.
            ZelVisualCompare::setTreeMode(round & 1);
            ZelVisualCompare::setUseCompareTolerance(round & 2);
            ZelVisualFile original, copy, result;
            original.setMergeColinear(round & 4);
            copy.setMergeColinear(round & 4);
            original.recordCurrentView(ids);
            copy.recordCurrentView(shuffled);
            if (ZelVDiffSpatialTree* tree = copy.tree()) {
                tree->compareWith(original.tree());
                // Without a lower bound on the curves, two empty recordings would pass as equal.
                EXPECT_GT(tree->curveCount(), 20u);
                EXPECT_EQ(tree->differenceCount(), 0u) << round;
            } else {
                bool differ = false;
                original.compare(copy, result, differ);
                EXPECT_GT(result.records().size(), 20u);
                EXPECT_FALSE(differ) << round;
            }
        }
}

TEST_F(Tree, AResultWithoutNodesShowsTheSame) {
    std::mt19937 random(1);
    const auto recorded = [](const XoDbObjectIdArray& ids, bool mergesColinear) {
        auto snapshot = std::make_unique<ZelVisualFile>();
        snapshot->setMergeColinear(mergesColinear);
        snapshot->recordCurrentView(ids);
        return snapshot;
    };
    // Heights run from 0 to 0.28 in steps of 0.04. Neighbouring steps match within the tolerance
    // but the lowest and highest do not, so the choice of partner matters.
    const auto height = [&random] { return 0.04 * static_cast<double>(random() % 8); };
    for (int round = 0; round < 48; ++round) {
        ZelVisualCompare::setUseCompareTolerance(round & 1);
        ZelVisualRecord::setGeometryOnly(round & 2);
        XoDbObjectIdArray ids;
        for (int i = 0; i < 20; ++i)  // Lines that match several others within the tolerance.
            ids.append(addLine({0, height(), 0}, {7, height(), 0}));
        for (auto& entity : crowdedDrawing(random, {}))
            ids.append(add(std::move(entity)));
        // Two recordings of the same state are needed, because compareWith changes the tree and
        // takeCurves moves the curves out of it. Both are made before the entities move.
        const auto here = recorded(ids, round & 4), sameHere = recorded(ids, round & 4);
        // The first 30 are the 20 lines and ten entities of the crowded drawing. A height of 0
        // leaves some of them where they were.
        for (int i = 0; i < 30; ++i)
            write(ids[i])->transformBy(XoGeMatrix3d::translation({0, height(), 0}));
        // Shuffling follows the move, which picks its entities by their place in ids.
        if (round & 8)
            std::shuffle(ids.begin(), ids.end(), random);
        const auto other = recorded(ids, round & 4), sameOther = recorded(ids, round & 4);

        ZelVDiffSpatialTree& tree = *here->tree();
        tree.compareWith(other->tree());
        ZelVDiffCurves otherCurves = std::move(*sameOther->tree()).takeCurves();
        const ZelVDiffResult result(std::move(*sameHere->tree()).takeCurves(), std::move(otherCurves));
        EXPECT_EQ(result.hasDifferences(), tree.differenceCount() > 0);
        // The two calls may run in either order, which does no harm as each erases what it has
        // shown.
        EXPECT_EQ(shownBy(result), shownBy(tree)) << round;
    }
}
