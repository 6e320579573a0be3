/*
 * Places a multi-view block: keeps an offset and attributes for each block of its definition, and
 * draws those that suit the representation and direction of view. updateFromDefinition brings
 * m_viewBlocks in line with the definition, and setStyleId calls it after each change of
 * definition. Drawing asks the definition for the blocks and looks up offsets and attributes here
 * by block id. Size and place come from sizeTransform and placementTransform, which add the unit
 * factor and the data in m_scales for annotative references. World offsets are turned into local
 * axes for storage, except those per scale, which stay in world axes.
 */
#include "base/blocks/MvBlockRef.h"

#include <algorithm>
#include <cmath>

#include "base/anchors/TagAnchor.h"
#include "base/blocks/MvBlockDef.h"
#include "base/display/CollectingStreams.h"
#include "base/display/DisplayManager.h"
#include "base/display/NestedView.h"
#include "base/session/Session.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/objects/Field.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/db/tables/BlockWalk.h"
#include "system/com/Identifiers.h"

using Volo::ErrorStatus;

ZEL_DB_CLASS_BODY(ZelDbMvBlockRef, ZelDbBlockRef, xorxMake<ZelDbMvBlockRef>, L"ZEL_MVBLOCK_REF")
ZEL_DB_CLASS_BODY(ZelDbDispRepMvBlockRef, ZelDbDispRep, xorxMake<ZelDbDispRepMvBlockRef>, L"ZEL_DISP_REP_MVBLOCK")
ZEL_DB_CLASS_BODY(ZelDbDispRepMvBlockRefModel, ZelDbDispRepMvBlockRef, xorxMake<ZelDbDispRepMvBlockRefModel>,
                  L"ZEL_DISP_REP_MVBLOCK_MODEL")

namespace {

constexpr int64_t kViewBlocksMarker = 1;

// The first one is in every set, so that one list of view blocks can serve all directions of view. The second is
// in none until the user adds it to a set.
const ZelStandardRepresentation kGeneral(L"MvBlockGeneral",
                                         ZelStandardRepresentation::kPlanSet | ZelStandardRepresentation::kModelSet |
                                             ZelStandardRepresentation::kSectionSet,
                                         []() -> ZelDbDispRep* { return new ZelDbDispRepMvBlockRef; });
const ZelStandardRepresentation kModel(L"MvBlockModel", 0,
                                       []() -> ZelDbDispRep* { return new ZelDbDispRepMvBlockRefModel; });

// A block that cannot be opened counts as not annotative.
bool hasAnnotativeBlock(const std::vector<ZelViewBlockRef>& viewBlocks) {
    return std::ranges::any_of(viewBlocks, [](const ZelViewBlockRef& viewBlock) {
        const XoDbOpened<XoDbBlockTableRecord> block(viewBlock.blockId);
        return block && block->isAnnotative();
    });
}

bool namesProperty(const XoDbAttribute& attribute) {
    // Text is needed on both sides of the first colon: "A:B" passes, while "A:", ":B" and "AB" do
    // not.
    const size_t colon = attribute.tag().find(L':');
    return colon != std::wstring::npos && colon > 0 && colon + 1 < attribute.tag().size();
}

// The reference's attributes take the place of the non-constant definitions.
void drawBlockContents(const XoDbBlockTableRecord& block, ZelStreamVolo& stream) {
    // The walk is made before the loop and lives until its end, and it is asked before each entity
    // whether to go on. The temporary that opens an entity closes it after that entity's call.
    const XoDbBlockWalk walk(block.id());
    for (const XoDbObjectId id : block.entityIds()) {
        if (!walk.goesOn())
            return;
        Zel::streamThroughReference(XoDbOpened<XoDbEntity>(id).get(), stream);
    }
}

// Gives the attributes of a new view block the texts of those that are no longer shown.
void takeTexts(const std::vector<ZelViewBlockRef>& former, ZelViewBlockRef& viewBlock) {
    // Tags are compared exactly. If several former attributes have the same tag, the last one
    // visited gives the text.
    for (const ZelViewBlockRef& replaced : former)
        for (const ZelMvBlockAttribute& from : replaced.attributes)
            for (const ZelMvBlockAttribute& to : viewBlock.attributes)
                if (to.text->tag() == from.text->tag())
                    to.text->setTextString(from.text->textString().c_str());
}

// Removes the attributes that still have the default text of their definition.
void dropDefaultTexts(ZelViewBlockRef& viewBlock) {
    // A fresh view block of the same block shows what the default texts are. With the default "?"
    // for a tag, an attribute that still reads "?" is removed and one that reads "12" stays, so
    // that takeTexts can carry it over.
    ZelViewBlockRef unchanged{viewBlock.blockId};
    unchanged.updateAttributes({});
    std::erase_if(viewBlock.attributes, [&](const ZelMvBlockAttribute& attribute) {
        return std::ranges::any_of(unchanged.attributes, [&](const ZelMvBlockAttribute& other) {
            return other.text->tag() == attribute.text->tag() &&
                   other.text->textString() == attribute.text->textString();
        });
    });
}

// Sets the attributes whose tag is the name of the field.
class AttributeFields : public XoDbFieldHostPE {
    // The cast relies on subQueryX, which hands out this object for a ZelDbMvBlockRef. Attributes
    // with the tag in several view blocks are all set, and the result is Ok even if none has it.
    ErrorStatus setFieldText(XoDbObject* host, const wchar_t* tag, const XoDbField& field) const override {
        return static_cast<ZelDbMvBlockRef*>(host)->changeAttributes([&](XoDbAttribute& attribute) {
            if (xoEqualNoCase(attribute.tag(), tag))
                attribute.setTextString(field.text());
        });
    }
};

// Prevents endless drawing if a block contains a reference to its own definition, as it can in a damaged file.
class DrawnDefinition {
public:
    // The test runs in the initializer, before the definition is appended; the other way round,
    // each definition would look nested. A nested one is appended as well, so the destructor can
    // remove the last entry without a test.
    explicit DrawnDefinition(XoDbObjectId definition) : m_isNested(s_open.contains(definition)) {
        s_open.append(definition);
    }
    ~DrawnDefinition() { s_open.pop_back(); }
    bool isNested() const { return m_isNested; }

private:
    // Shared by all references, because the loop to be found runs through different objects.
    // Entries leave in the reverse order of their arrival, so instances have to be local
    // variables.
    static inline XoDbObjectIdArray s_open;
    bool m_isNested;
};

}  // namespace

// --- The definition ---

const wchar_t* ZelDbMvBlockRef::styleDictionaryKey() const {
    return ZelDbMvBlockDef::kDictionary;
}

XoGuid ZelDbMvBlockRef::automationClass() const {
    return XoIds::kMVBlockRefWrapper;
}

ErrorStatus ZelDbMvBlockRef::setStyleId(XoDbObjectId definition) {
    // A null id has no class and is passed on to the base class, while a definition of another
    // class is refused before anything changes.
    const XoRxClass* const kind = definition.runtimeClass();
    if (kind && !kind->isDerivedFrom(ZelDbMvBlockDef::desc()))
        return ErrorStatus::WrongClass;
    if (const ErrorStatus status = ZelDbBlockRef::setStyleId(definition); status != ErrorStatus::Ok)
        return status;
    // This has to happen before updateFromDefinition, which copies the texts of dropped view
    // blocks into the new ones. View blocks that the new definition also shows are left alone.
    const XoDbOpened<ZelDbMvBlockDef> shown(definition);
    for (ZelViewBlockRef& viewBlock : m_viewBlocks)
        if (shown && !shown->viewBlockIds().contains(viewBlock.blockId))
            dropDefaultTexts(viewBlock);  // so that the new view blocks begin with their own
    // Without a definition that can be opened, the former view blocks would belong to nothing.
    if (updateFromDefinition() != ErrorStatus::Ok)
        m_viewBlocks.clear();
    // The scale is added because an annotative reference takes its size from an entry in m_scales.
    // A reference that is already annotative keeps its scales.
    if (!isAnnotative() && hasAnnotativeBlock(m_viewBlocks)) {
        m_scales.setAnnotative(true);
        m_scales.add(definition.database()->spaces().annotationScale());
    }
    return ErrorStatus::Ok;
}

ErrorStatus ZelDbMvBlockRef::updateFromDefinition(const ZelAttributeUpdate& update) {
    const XoDbOpened<ZelDbMvBlockDef> definition(blockRefDefinitionId());
    if (!definition)
        return ErrorStatus::NotApplicable;
    if (const ErrorStatus status = assertWritable(); status != ErrorStatus::Ok)
        return status;
    // The former view blocks are moved out and then back one by one in the order of the
    // definition, which keeps their offsets and attributes. What is left in the list at the end is
    // no longer shown.
    std::vector<ZelViewBlockRef> former = std::exchange(m_viewBlocks, {});
    std::vector<size_t> added;
    for (const XoDbObjectId block : definition->viewBlockIds()) {
        const auto kept = std::ranges::find(former, block, &ZelViewBlockRef::blockId);
        // Indices are kept instead of pointers, since the vector can move its elements while it
        // grows.
        if (kept == former.end())
            added.push_back(m_viewBlocks.size());
        m_viewBlocks.push_back(kept == former.end() ? ZelViewBlockRef{block} : std::move(*kept));
        m_viewBlocks.back().updateAttributes(update);
        if (kept != former.end())
            former.erase(kept);
    }
    // Waits for the end of the loop, because just then does the former list hold none but the
    // dropped view blocks. If A and B become A and C, C takes the texts of B where the tags agree,
    // and A is untouched.
    for (const size_t index : added)
        takeTexts(former, m_viewBlocks[index]);
    return ErrorStatus::Ok;
}

bool ZelDbMvBlockRef::hasAllAttributes() const {
    const XoDbOpened<ZelDbMvBlockDef> definition(blockRefDefinitionId());
    return !definition || std::ranges::all_of(definition->viewBlockIds(), [this](XoDbObjectId block) {
        // A block that this reference lacks is tried out on a temporary view block. It counts as
        // missing if it would bring attributes; a block without them makes no difference. A
        // reference without a definition lacks nothing.
        ZelViewBlockRef updated{block};
        if (!viewBlockRef(block))
            updated.updateAttributes({});
        return updated.attributes.empty();
    });
}

// --- View blocks ---

const ZelViewBlockRef* ZelDbMvBlockRef::viewBlockRef(XoDbObjectId block) const {
    const auto found = std::ranges::find(m_viewBlocks, block, &ZelViewBlockRef::blockId);
    return found == m_viewBlocks.end() ? nullptr : &*found;
}

XoGeVector3d ZelDbMvBlockRef::viewBlockOffset(XoDbObjectId block) const {
    const ZelViewBlockRef* const viewBlock = viewBlockRef(block);
    // The offset is stored in local axes and returned in world axes, so it turns with the
    // reference. setViewBlockOffset converts the other way.
    return viewBlock ? localToWorld() * viewBlock->localOffset : XoGeVector3d();
}

ErrorStatus ZelDbMvBlockRef::setViewBlockOffset(XoDbObjectId block, const XoGeVector3d& offset) {
    const auto found = std::ranges::find(m_viewBlocks, block, &ZelViewBlockRef::blockId);
    return found == m_viewBlocks.end() ? ErrorStatus::NotThere : assign(found->localOffset, worldToLocal() * offset);
}

XoGeMatrix3d ZelDbMvBlockRef::viewBlockToDefinition(XoDbObjectId block) const {
    const ZelViewBlockRef* const viewBlock = viewBlockRef(block);
    const XoDbOpened<XoDbBlockTableRecord> record(block);
    // Undoing the placement first lets the offset keep its length, whatever the scale: with a
    // scale of 2, a local offset of 6 becomes 3 here and is 6 again after placement. Subtracting
    // the origin puts the block's base point on the insertion point, so an origin of (2, 0, 0)
    // moves the contents by -2 along X.
    const XoGeVector3d offset = viewBlock ? placementTransform().inverse() * viewBlock->localOffset : XoGeVector3d();
    return XoGeMatrix3d::translation(record ? offset - record->origin().asVector() : offset);
}

XoGeMatrix3d ZelDbMvBlockRef::viewBlockToWorld(XoDbObjectId block) const {
    return definitionToWorld() * viewBlockToDefinition(block);
}

XoDbObjectIdArray ZelDbMvBlockRef::shownViewBlocks(const XoGeVector3d& toViewer) const {
    const XoDbOpened<ZelDbMvBlockDef> definition(blockRefDefinitionId());
    ZelDisplayManager* const manager = definition ? zelBaseSession()->displayManager(definition->database()) : nullptr;
    if (!manager)
        return {};
    XoDbObjectIdArray representations, blocks;
    manager->activeReps(isA(), representations);
    // The direction is judged in the axes of the definition, as in drawViewBlocks, so that both
    // choose the same blocks for the same view.
    const ZelViewBlock::Direction direction = ZelViewBlock::directionOf(definitionToWorld().inverse() * toViewer);
    // Active representations can show the same block, which is listed once.
    for (const XoDbObjectId representation : representations)
        for (const XoDbObjectId block : definition->viewBlockIds(representation, direction))
            if (!blocks.contains(block))
                blocks.append(block);
    return blocks;
}

// --- Attributes ---

const ZelMvBlockAttribute* ZelDbMvBlockRef::attribute(XoDbObjectId block, int index) const {
    // Null for a block without a view block here and for an index outside its attributes, negative
    // ones included.
    const ZelViewBlockRef* const viewBlock = viewBlockRef(block);
    const auto at = static_cast<size_t>(index);
    return viewBlock && index >= 0 && at < viewBlock->attributes.size() ? &viewBlock->attributes[at] : nullptr;
}

XoDbAttribute* ZelDbMvBlockRef::writableAttribute(XoDbObjectId block, int index) {
    // The attribute still belongs to this reference, so the pointer must not be kept beyond an
    // update that can drop its view block. Null also means that the reference is not open for
    // write.
    const ZelMvBlockAttribute* const found = attribute(block, index);
    return found && assertWritable() == ErrorStatus::Ok ? found->text.get() : nullptr;
}

void ZelDbMvBlockRef::forEachAttribute(const std::function<void(const XoDbAttribute&)>& visit) const {
    for (const ZelViewBlockRef& viewBlock : m_viewBlocks)
        for (const ZelMvBlockAttribute& attribute : viewBlock.attributes)
            visit(*attribute.text);
}

ErrorStatus ZelDbMvBlockRef::changeAttributes(const std::function<void(XoDbAttribute&)>& change) {
    // Asks for write access once, before the first attribute is handed out, so a refusal leaves
    // all of them unchanged.
    if (const ErrorStatus status = assertWritable(); status != ErrorStatus::Ok)
        return status;
    for (ZelViewBlockRef& viewBlock : m_viewBlocks)
        for (ZelMvBlockAttribute& attribute : viewBlock.attributes)
            change(*attribute.text);
    return ErrorStatus::Ok;
}

XoRxObject* ZelDbMvBlockRef::subQueryX(const XoRxClass* protocol) const {
    // One object can serve all references because it has no state and gets the host with each
    // call.
    static AttributeFields fields;
    return protocol == XoDbFieldHostPE::desc() ? &fields : ZelDbBlockRef::subQueryX(protocol);
}

bool ZelDbMvBlockRef::isScheduleTag(bool anchorSuffices) const {
    // An anchor is enough if the caller says so; otherwise an attribute has to have a tag that
    // namesProperty accepts.
    bool isTag = anchorSuffices && ZelOpenedAnchor<ZelDbTagAnchor>(*this);
    forEachAttribute([&](const XoDbAttribute& attribute) { isTag = isTag || namesProperty(attribute); });
    return isTag;
}

// --- Place and size ---

ErrorStatus ZelDbMvBlockRef::setUnitFactor(double factor) {
    // isnormal also refuses infinity, NaN and numbers too small for full precision. The factor
    // goes into transforms that are inverted, so it cannot be zero.
    return factor > 0 && std::isnormal(factor) ? assign(m_unitFactor, factor) : ErrorStatus::InvalidInput;
}

XoDbObjectId ZelDbMvBlockRef::currentScaleId() const {
    const PerScaleData::Entry* const current = isAnnotative() ? m_scales.current(*this) : nullptr;
    return current ? current->scale : XoDbObjectId();
}

ErrorStatus ZelDbMvBlockRef::setScaleOffset(const XoGeVector3d& offset) {
    // The test for a current scale comes first because the entry is dereferenced without another
    // one.
    return currentScaleId().isNull() ? ErrorStatus::NotApplicable : assign(m_scales.current(*this)->offset, offset);
}

XoGeMatrix3d ZelDbMvBlockRef::sizeTransform() const {
    // The factors multiply: a unit factor of 2 and a size factor of 50 enlarge the blocks 100
    // times, on top of the scale of the base class.
    return ZelDbBlockRef::placementTransform() * XoGeMatrix3d::scaling(m_unitFactor * m_scales.sizeFactor(*this));
}

XoGeMatrix3d ZelDbMvBlockRef::placementTransform() const {
    const XoGeMatrix3d scaled = sizeTransform();
    // The translation stands to the left of the scaling, so the offset itself is not enlarged. It
    // is held in world axes and turned into local ones here.
    return isAnnotative() ? XoGeMatrix3d::translation(worldToLocal() * scaleOffset()) * scaled : scaled;
}

void ZelDbMvBlockRef::transformScaleOffsets(const XoGeMatrix3d& matrix) {
    // The loop body asks for the current entry, so it depends on the iterator making one scale
    // after the other current.
    for (XoDbEntityScaleIterator scales(*this); !scales.done(); scales.next())
        m_scales.current(*this)->offset.transformBy(matrix);
}

ErrorStatus ZelDbMvBlockRef::subTransformBy(const XoGeMatrix3d& matrix) {
    // Has to be read before the base class moves the reference. Together with the new frame it
    // carries a world offset along with the axes: after a quarter turn about Z, an offset of (1,
    // 0, 0) becomes (0, 1, 0).
    const XoGeMatrix3d toFormerAxes = worldToLocal();
    const ErrorStatus status = ZelDbBlockRef::subTransformBy(matrix);
    if (status == ErrorStatus::Ok)
        transformScaleOffsets(localToWorld() * toFormerAxes);
    return status;
}

void ZelDbMvBlockRef::scaleSizes(double factor) {
    for (ZelViewBlockRef& viewBlock : m_viewBlocks)
        viewBlock.scaleSizes(factor);
    transformScaleOffsets(XoGeMatrix3d::scaling(factor));
}

void ZelDbMvBlockRef::scaleWithoutDefinition(double factor) {
    ZelDbBlockRef::scaleWithoutDefinition(factor);
    // Changes the offsets of the view blocks directly, whereas scaleSizes leaves each view block
    // to scale its own sizes. The offsets per scale are treated alike in both.
    for (ZelViewBlockRef& viewBlock : m_viewBlocks)
        viewBlock.localOffset *= factor;
    transformScaleOffsets(XoGeMatrix3d::scaling(factor));
}

// --- Drawing ---

void ZelDbMvBlockRef::displayItems(const ZelDbDispRep& representation, ZelDispItems& items) const {
    // The item holds a pointer to this reference and must not outlive it. The id of the
    // representation is copied, so the representation itself need not stay open.
    items.push_back(std::make_unique<ZelDispItem>(
        id(), L"View Blocks", kViewBlocksMarker, [this, representationId = representation.id()](ZelStreamVolo& stream) {
            drawViewBlocks(representationId, stream);
        }));
}

void ZelDbMvBlockRef::drawViewBlocks(XoDbObjectId representation, ZelStreamVolo& stream) const {
    const XoDbOpened<ZelDbMvBlockDef> definition(blockRefDefinitionId());
    // Constructed even if the definition cannot be opened, and it stays alive until the drawing is
    // done, so that references inside the blocks find this definition in the list.
    const DrawnDefinition drawn(blockRefDefinitionId());
    if (!definition || drawn.isNested())
        return;
    // The model transform of the stream is undone to get the direction in the definition's axes.
    // This holds for a reference inside a turned block as well, where its own frame alone would
    // not be enough.
    const auto direction = ZelViewBlock::directionOf(stream.modelTransform().inverse() * stream.viewDirection());
    // The drawing being shown decides on attributes; the definition's own database stands in if
    // the stream has none.
    const Zel::AttributeMode mode = Zel::attributeMode(stream.database() ? stream.database() : definition->database());
    stream.pushDisplayRep(nullptr);  // product entities in the blocks have representations of their own
    for (const XoDbObjectId blockId : definition->viewBlockIds(representation, direction)) {
        stream.pushModelTransform(viewBlockToDefinition(blockId));
        if (const XoDbOpened<XoDbBlockTableRecord> block(blockId); block)
            drawBlockContents(*block, stream);
        // The attributes are drawn under the transform of their block, so their positions are in
        // its coordinates. A block that the reference has not taken over yet is drawn without
        // attributes.
        if (const ZelViewBlockRef* const viewBlock = viewBlockRef(blockId))
            for (const ZelMvBlockAttribute& attribute : viewBlock->attributes)
                if (Zel::isAttributeShown(*attribute.text, mode))
                    stream.streamEntity(attribute.text.get());
        stream.popModelTransform();
    }
    stream.popDisplayRep();
}

bool ZelDbMvBlockRef::localExtents(XoGePoint3d& corner, XoGeVector3d (&edges)[3]) const {
    // Looks along the local Z axis, so the box is that of the view from the top. An empty box
    // leaves both results unset.
    const XoDbExtents box = extentsSeenFrom(XoGeVector3d::kZAxis);
    if (box.isEmpty())
        return false;
    const XoGeVector3d size = box.size();
    corner = box.minPoint();
    edges[0] = {size.x, 0, 0}, edges[1] = {0, size.y, 0}, edges[2] = {0, 0, size.z};
    return true;
}

XoDbExtents ZelDbMvBlockRef::anchoredExtents() const {
    const XoDbOpened<ZelDbMvBlockDef> definition(blockRefDefinitionId());
    if (!definition)
        return {};
    // Takes in the blocks of all representations and directions, so the box does not depend on the
    // view. It uses sizeTransform and the block's origin alone: neither the offsets of view blocks
    // nor that of the current scale move the box, and attributes are left out.
    return extentsWithHeight([&](ZelStreamVolo& stream) {
        for (const XoDbObjectId blockId : definition->viewBlockIds()) {
            const XoDbOpened<XoDbBlockTableRecord> block(blockId);
            if (!block)
                continue;
            stream.pushModelTransform(sizeTransform() * XoGeMatrix3d::translation(-block->origin().asVector()));
            drawBlockContents(*block, stream);
            stream.popModelTransform();
        }
    });
}

// --- Filing ---

ErrorStatus ZelDbMvBlockRef::fileOut(XoDbDwgFiler* filer) const {
    // fileIn relies on this order, with the data for scales at the end.
    ZelDbBlockRef::fileOut(filer);
    ZelClassVersion::write(filer, 1);
    filer->writeDouble(m_unitFactor);
    filer->writeCount(m_viewBlocks.size());
    for (const ZelViewBlockRef& viewBlock : m_viewBlocks)
        viewBlock.fileOut(*filer);
    return m_scales.fileOut(*filer);
}

ErrorStatus ZelDbMvBlockRef::fileIn(XoDbDwgFiler* filer) {
    int16_t version = 0;
    ErrorStatus status = ZelDbBlockRef::fileIn(filer);
    if (status == ErrorStatus::Ok)
        status = ZelClassVersion::read(filer, version, 1);
    if (status != ErrorStatus::Ok)
        return status;
    size_t count = 0;
    filer->readDouble(m_unitFactor);
    status = filer->readCount(count);
    // View blocks from before are dropped, since the object can be read again over existing
    // contents. The loop stops at the first view block that fails, whatever the count says.
    m_viewBlocks.clear();
    for (size_t i = 0; i < count && status == ErrorStatus::Ok; ++i)
        status = m_viewBlocks.emplace_back().fileIn(*filer);
    if (!std::isnormal(m_unitFactor))
        return ErrorStatus::DamagedDrawing;
    return status == ErrorStatus::Ok ? m_scales.fileIn(*filer) : status;
}

// --- Free functions ---

XoDbObjectIdArray Zel::mvBlockRepresentations(XoDbDatabase* db) {
    ZelDisplayManager* const manager = zelBaseSession()->displayManager(db);
    if (!manager)
        return {};
    manager->currentConfiguration();
    XoDbObjectIdArray representations = manager->repsOfClass(ZelDbMvBlockRef::desc());
    // Keeps the representations that open as ZelDbDispRepMvBlockRef, which includes the model one,
    // as its class is derived from that.
    std::erase_if(representations, [](XoDbObjectId id) { return !XoDbOpened<ZelDbDispRepMvBlockRef>(id); });
    return representations;
}

XoDbObjectId Zel::mvBlockRepresentation(XoDbDatabase* db, const XoRxClass* representationClass) {
    // The class has to be the same, not just a base: asking for ZelDbDispRepMvBlockRef does not
    // return the model representation. Null if none fits.
    for (const XoDbObjectId id : mvBlockRepresentations(db))
        if (id.runtimeClass() == representationClass)
            return id;
    return {};
}

Zel::AttributeMode Zel::attributeMode(const XoDbDatabase* db) {
    // The setting is cast without a test, so the values of AttributeMode have to be those of the
    // setting.
    return db ? static_cast<AttributeMode>(db->header().integer(XoDbSetting::AttributeMode)) : AttributeMode::Visible;
}

bool Zel::isAttributeShown(const XoDbAttribute& attribute, AttributeMode mode) {
    // All shows invisible attributes as well, None shows nothing, and otherwise the attribute's
    // own flag decides.
    return mode == AttributeMode::All || (mode != AttributeMode::None && !attribute.isInvisible());
}
