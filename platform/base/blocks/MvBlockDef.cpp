/*
 * Stores which blocks a definition shows for each display representation and direction of view,
 * and works out the scale of new tags. Drawing code passes a direction from
 * ZelViewBlock::directionOf to viewBlockIds, which finds the set of the representation and keeps
 * the view blocks that apply. setViewBlockSet first searches added blocks for a reference back to
 * this definition, since such a loop would have no end when drawn. The tag scale rests on
 * m_unitLength, its flag and m_lengthWhenMade, which subAppended records and fileOut marks by its
 * sign.
 */
#include "base/blocks/MvBlockDef.h"

#include <algorithm>
#include <cmath>
#include <unordered_set>

#include "base/blocks/MvBlockRef.h"
#include "base/data/Appearance.h"
#include "base/units/DwgSetup.h"
#include "host/db/Opened.h"
#include "host/db/tables/BlockTableRecord.h"

using Volo::ErrorStatus;

ZEL_DB_CLASS_BODY(ZelDbMvBlockDef, ZelDbStyle, xorxMake<ZelDbMvBlockDef>, L"ZEL_MVBLOCK_DEF")
ZEL_CLASS_BODY(ZelDbMvBlockDefDictionary, ZelDbDefDictionary, xorxMake<ZelDbMvBlockDefDictionary>)

namespace {

// Each is the lowest version whose data has the field, and the highest is the one that fileOut
// writes. A further field needs a higher number and its own test in fileIn.
constexpr int16_t kWithUnitLength = 2, kWithKnownUnitLength = 3, kWithLengthWhenMade = 4;

// The blocks that a definition draws.
XoDbObjectIdArray blocksOf(XoDbObjectId definitionId) {
    // Goes through relations() so that it works for any kind of style. Ids of other things than
    // blocks do no harm, because reachDefinition skips what does not open as a block record.
    ZelRelations used;
    if (const XoDbOpened<ZelDbStyle> definition(definitionId); definition)
        definition->relations(used);
    XoDbObjectIdArray blocks;
    for (const ZelRelation& relation : used)
        blocks.append(relation.id);
    return blocks;
}

// Whether drawing the blocks would draw a reference of the definition.
bool reachDefinition(XoDbObjectIdArray blocks, XoDbObjectId definition) {
    // Each block is searched once, which also ends the search when blocks contain each other. The
    // loop uses an index because appending can move the elements of the array.
    std::unordered_set<XoDbObjectId> visited;
    for (size_t i = 0; i < blocks.size(); ++i) {  // nested blocks are appended meanwhile
        const XoDbOpened<XoDbBlockTableRecord> block(blocks[i]);
        if (!block || !visited.insert(blocks[i]).second)
            continue;
        for (const XoDbObjectId id : block->entityIds()) {
            const XoDbOpened<XoDbEntity> entity(id);
            const auto* const reference = xoCast<ZelDbBlockRef>(entity.get());
            if (reference && reference->blockRefDefinitionId() == definition)
                return true;
            // Both kinds of reference lead deeper: a product reference through the blocks of its
            // definition, another entity through the block that it shows.
            if (reference)
                blocks.append(blocksOf(reference->blockRefDefinitionId()));
            else if (entity && !entity->shownBlockId().isNull())
                blocks.append(entity->shownBlockId());
        }
    }
    return false;
}

// readSet expects exactly this order. One flag is written for each Direction, so adding a
// direction changes the format.
void writeSet(XoDbDwgFiler& filer, const ZelViewBlockSet& set) {
    filer.writeHardPointerId(set.representationId);
    filer.writeCount(set.viewBlocks.size());
    for (const ZelViewBlock& viewBlock : set.viewBlocks) {
        filer.writeHardPointerId(viewBlock.blockId);
        for (const bool isSeen : viewBlock.directions)
            filer.writeBool(isSeen);
        filer.writeBool(viewBlock.isGeneral);
    }
}

ZelViewBlockSet readSet(XoDbDwgFiler& filer) {
    ZelViewBlockSet set;
    size_t count = 0;
    filer.readHardPointerId(set.representationId);
    filer.readCount(count);
    // The status is tested in each round, so a damaged count ends the loop after the first failed
    // read instead of adding view blocks without end.
    for (size_t i = 0; i < count && filer.status() == ErrorStatus::Ok; ++i) {
        ZelViewBlock& viewBlock = set.viewBlocks.emplace_back();
        filer.readHardPointerId(viewBlock.blockId);
        for (bool& isSeen : viewBlock.directions)
            filer.readBool(isSeen);
        filer.readBool(viewBlock.isGeneral);
    }
    return set;
}

}  // namespace

// --- View blocks ---

ZelViewBlock::Direction ZelViewBlock::directionOf(const XoGeVector3d& toViewer) {
    // The axes stand in the order of the enumeration, because the index becomes the result. A
    // viewer at (0, 0, 5) gives kTop and one at (0, -2, 0) gives kFront, while (1, 1, 0) lies
    // along no axis and gives kOther.
    constexpr XoGeVector3d kAxes[] = {{0, 0, 1}, {0, 0, -1}, {0, -1, 0}, {0, 1, 0}, {-1, 0, 0}, {1, 0, 0}};
    for (int direction = kTop; direction < kOther; ++direction)
        if (toViewer.isCodirectionalTo(kAxes[direction]))
            return static_cast<Direction>(direction);
    return kOther;
}

ZelViewBlock ZelViewBlock::seenFrom(XoDbObjectId block, std::initializer_list<Direction> directions) {
    // isGeneral keeps its default of true, so an empty list makes a block that is seen from
    // everywhere.
    ZelViewBlock made{block};
    for (const Direction direction : directions)
        made.directions[direction] = true;
    return made;
}

bool ZelViewBlock::appliesTo(Direction direction) const {
    // A general block applies to any direction, kOther included, until a flag is set; from then on
    // the flags decide.
    return directions[direction] || (isGeneral && std::ranges::count(directions, true) == 0);
}

void ZelViewBlock::setSeenFrom(int direction, bool isSeen) {
    // Reads the former flag and so must come before the assignment. Setting kTop on a new view
    // block and clearing it again leaves no flag and isGeneral false, so the block is seen from
    // nowhere. Clearing a flag that was not set changes nothing.
    isGeneral = isGeneral && !directions[direction] && !isSeen;
    directions[direction] = isSeen;
}

int ZelViewBlockSet::indexOf(XoDbObjectId block) const {
    const auto found = std::ranges::find(viewBlocks, block, &ZelViewBlock::blockId);
    return found == viewBlocks.end() ? -1 : static_cast<int>(found - viewBlocks.begin());
}

// --- The definition ---

const ZelViewBlockSet* ZelDbMvBlockDef::viewBlockSetFor(XoDbObjectId representation) const {
    // A definition in an external reference is drawn with the representations of the drawing that shows it.
    const auto found = std::ranges::find_if(m_sets, [&](const ZelViewBlockSet& set) {
        return Zel::isSameRepresentation(set.representationId, representation);
    });
    return found == m_sets.end() ? nullptr : &*found;
}

ErrorStatus ZelDbMvBlockDef::setViewBlockSet(const ZelViewBlockSet& set) {
    const auto former = std::ranges::find(m_sets, set.representationId, &ZelViewBlockSet::representationId);
    // Blocks that the former set already had are not searched again, so a change of directions
    // alone needs no walk through nested blocks. The search and the write test both precede the
    // change, and a refused set leaves the definition as it was.
    XoDbObjectIdArray added;
    for (const ZelViewBlock& viewBlock : set.viewBlocks)
        if (former == m_sets.end() || former->indexOf(viewBlock.blockId) < 0)
            added.append(viewBlock.blockId);
    if (isPersistent() && reachDefinition(added, id()))
        return ErrorStatus::BlockInsideItself;
    if (const ErrorStatus status = assertWritable(); status != ErrorStatus::Ok)
        return status;
    if (former == m_sets.end())
        m_sets.push_back(set);
    else
        *former = set;
    return ErrorStatus::Ok;
}

ErrorStatus ZelDbMvBlockDef::removeViewBlockSet(XoDbObjectId representation) {
    if (!viewBlockSetFor(representation))
        return ErrorStatus::NotThere;
    const ErrorStatus status = assertWritable();
    if (status == ErrorStatus::Ok)
        std::erase_if(m_sets, [&](const ZelViewBlockSet& set) { return set.representationId == representation; });
    return status;
}

XoDbObjectIdArray ZelDbMvBlockDef::viewBlockIds() const {
    XoDbObjectIdArray blocks;
    for (const ZelViewBlockSet& set : m_sets)
        for (const ZelViewBlock& viewBlock : set.viewBlocks)
            if (!blocks.contains(viewBlock.blockId))
                blocks.append(viewBlock.blockId);
    return blocks;
}

XoDbObjectIdArray ZelDbMvBlockDef::viewBlockIds(XoDbObjectId representation, ZelViewBlock::Direction direction) const {
    XoDbObjectIdArray blocks;
    if (const ZelViewBlockSet* const set = viewBlockSetFor(representation))
        for (const ZelViewBlock& viewBlock : set->viewBlocks)
            if (viewBlock.appliesTo(direction))
                blocks.append(viewBlock.blockId);
    return blocks;
}

std::vector<std::pair<XoDbObjectId, XoDbObjectId>> ZelDbMvBlockDef::blocksShownAlike(
    const ZelDbMvBlockDef& other) const {
    std::vector<std::pair<XoDbObjectId, XoDbObjectId>> pairs;
    for (const ZelViewBlockSet& set : m_sets) {
        // Ids differ between drawings, so the class of the representation decides which sets
        // belong together.
        const auto twin = std::ranges::find_if(other.m_sets, [&](const ZelViewBlockSet& present) {
            return present.representationId.runtimeClass() == set.representationId.runtimeClass();
        });
        if (twin == other.m_sets.end())
            continue;
        // A copy from which matches are removed, so that a view block of the other set gets one
        // partner at most. If two blocks here are seen from the top and one there, the first is
        // paired and the second is left out.
        std::vector<ZelViewBlock> candidates = twin->viewBlocks;
        for (const ZelViewBlock& viewBlock : set.viewBlocks) {
            const auto match = std::ranges::find_if(candidates, [&](const ZelViewBlock& candidate) {
                return candidate.directions == viewBlock.directions && candidate.isGeneral == viewBlock.isGeneral;
            });
            if (match == candidates.end())
                continue;
            pairs.emplace_back(viewBlock.blockId, match->blockId);
            candidates.erase(match);
        }
    }
    return pairs;
}

void ZelDbMvBlockDef::relations(ZelRelations& out) const {
    ZelDbStyle::relations(out);
    for (const XoDbObjectId block : viewBlockIds())
        out.append({block, ZelRelationKind::Style});
}

ErrorStatus ZelDbMvBlockDef::setUnitLength(double length) {
    // Written as a negation so that NaN is refused, too.
    if (!(length > 0 && std::isfinite(length)))
        return ErrorStatus::InvalidInput;
    const ErrorStatus status = assign(m_unitLength, length);
    return status == ErrorStatus::Ok ? assign(m_hasUnitLength, true) : status;
}

double ZelDbMvBlockDef::newTagScale(bool fromLibrary) const {
    const double annotations = Zel::tagScale(database(), Zel::kNoUnit);
    // With a unit length of 2 and annotations at 100, a tag gets the scale 50.
    if (m_hasUnitLength)
        return annotations / m_unitLength;
    // A length of zero or below is unknown or was read from drawing data, so it was not recorded
    // here.
    if (fromLibrary && m_lengthWhenMade <= 0)
        return annotations / m_unitLength;
    // Compares the height of annotations in millimetres now with the recorded one: 50 then and 100
    // now give 2. The sign marks the origin and is dropped. The test for kUnknown also keeps zero
    // out of the division.
    return m_lengthWhenMade == kUnknown ? 1 : Zel::tagScale(database(), Zel::kMillimetre) / std::abs(m_lengthWhenMade);
}

void ZelDbMvBlockDef::subAppended() {
    ZelDbStyle::subAppended();
    // A definition that has a length, or was read with an unknown one, keeps it when it is
    // appended.
    if (m_lengthWhenMade == kNotMadeYet)
        m_lengthWhenMade = Zel::tagScale(database(), Zel::kMillimetre);
}

ErrorStatus ZelDbMvBlockDef::transformWithSizes(const XoGeMatrix3d& matrix) {
    // The unit length is measured in drawing units and has to follow the blocks: 2 becomes 20 at a
    // scale of 10.
    return assign(m_unitLength, m_unitLength * matrix.scale());
}

ErrorStatus ZelDbMvBlockDef::fileOut(XoDbDwgFiler* filer) const {
    ZelDbStyle::fileOut(filer);
    ZelClassVersion::write(filer, kWithLengthWhenMade);
    filer->writeDouble(m_unitLength);
    filer->writeBool(m_hasUnitLength);
    // Drawing data gets the length with a negative sign, which newTagScale reads as recorded
    // elsewhere; other filers keep the sign. An unknown length stays unknown, as minus zero equals
    // zero.
    filer->writeDouble(filer->kind() == XoDbDwgFiler::kDrawingFiler ? -std::abs(m_lengthWhenMade) : m_lengthWhenMade);
    filer->writeCount(m_sets.size());
    for (const ZelViewBlockSet& set : m_sets)
        writeSet(*filer, set);
    return filer->status();
}

ErrorStatus ZelDbMvBlockDef::fileIn(XoDbDwgFiler* filer) {
    int16_t version = 0;
    ErrorStatus status = ZelDbStyle::fileIn(filer);
    if (status == ErrorStatus::Ok)
        status = ZelClassVersion::read(filer, version, kWithLengthWhenMade);
    if (status != ErrorStatus::Ok)
        return status;
    // Older versions lack some of these fields, so each first gets the value that means it is not
    // set. The length becomes kUnknown and not kNotMadeYet, or subAppended would record the
    // present scale for an old definition.
    m_unitLength = 1;
    m_hasUnitLength = false;
    m_lengthWhenMade = kUnknown;
    if (version >= kWithUnitLength)
        filer->readDouble(m_unitLength);
    if (version >= kWithKnownUnitLength)
        filer->readBool(m_hasUnitLength);
    if (version >= kWithLengthWhenMade)
        filer->readDouble(m_lengthWhenMade);
    // The unit length is a divisor in newTagScale. kNotMadeYet is a finite number and passes this
    // test.
    if (!(m_unitLength > 0 && std::isfinite(m_unitLength) && std::isfinite(m_lengthWhenMade)))
        return ErrorStatus::DamagedDrawing;
    size_t count = 0;
    filer->readCount(count);
    m_sets.clear();
    for (size_t i = 0; i < count && filer->status() == ErrorStatus::Ok; ++i)
        m_sets.push_back(readSet(*filer));
    return filer->status();
}

ZelDbMvBlockDefDictionary::ZelDbMvBlockDefDictionary(XoDbDatabase* db)
    : ZelDbDefDictionary(ZelDbMvBlockDef::kDictionary, ZelDbMvBlockDef::desc(), db) {}
