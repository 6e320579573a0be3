/*
 * Walks entities, blocks and display representations and reduces what they draw to a few
 * primitives, which end in `lineSegment`. The draw functions take local coordinates, check
 * `isShown`, apply the model transform, cut lines and arcs at masks and pass world coordinates to
 * primitives such as `polygon` or `text`, which derived streams override. Traits, transforms and
 * view settings are stacks in one `State`, so each push needs its pop, or later graphics get the
 * wrong values. By-block values are replaced when they are pushed, by what is on top of the stack
 * then.
 */
#include "base/display/StreamVolo.h"

#include "base/app/Decorators.h"
#include "base/display/BodyDrawer.h"
#include "base/display/DisplayItems.h"
#include "base/display/DisplayManager.h"
#include "base/display/HostDrawing.h"
#include "base/display/Masking.h"
#include "base/display/NestedView.h"
#include "base/entity/DbEntity.h"
#include "base/materials/MaterialDef.h"
#include "base/session/Session.h"
#include "host/db/Opened.h"
#include "host/db/cloning/LongTransaction.h"
#include "host/db/entities/Attribute.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/objects/SortentsTable.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/db/tables/BlockWalk.h"
#include "host/db/tables/Styles.h"
#include "host/ge/Curves3d.h"
#include "host/gi/DrawRecorder.h"
#include "host/gi/StrokeFont.h"
#include "host/gs/ViewState.h"
#include "siblings/modeler/SolidModeler.h"

ZEL_CLASS_BODY(ZelStreamVolo, XoRxObject, xorxMake<ZelStreamVolo>)

namespace {

// A stack with a base value, which is on top while nothing is pushed. Popping an empty stack does nothing.
template <class T>
class Stack {
public:
    explicit Stack(T base = {}) : m_base(std::move(base)) {}
    // The reference is good only until the stack changes, since a push can move the values in
    // memory.
    const T& top() const { return m_values.empty() ? m_base : m_values.back(); }
    void push(T value) { m_values.push_back(std::move(value)); }
    void pop() {
        if (!m_values.empty())
            m_values.pop_back();
    }
    void setBase(T base) { m_base = std::move(base); }
    void clear() { m_values.clear(); }

private:
    T m_base;
    std::vector<T> m_values;
};

// The look is fetched once, when the layer is pushed, so `isShown` needs no lookup for each
// primitive. It belongs to the viewport that was set at that time.
struct Layer {
    XoDbObjectId id;
    XoGiLayerLook look;
};

struct PlotStyle {
    int type = XoGiTraits::kPlotStyleByLayer;
    XoDbObjectId id;
};

// Product entities push material definitions, which the host cannot use as materials.
struct Material {
    XoDbObjectId id;
    XoDbObjectId ofHost;  // the host material that was pushed last
};

struct EntityLevel {
    XoDbEntity* entity = nullptr;
    // Tells `popEntity` whether the trait stacks were pushed for this entity, so that they stay
    // balanced.
    bool takesTraits = false;
    bool isHidden = false;  // also hides the entities inside
};

}  // namespace

struct ZelStreamVolo::State {
    explicit State(XoDbDatabase* database, ZelStreamVolo& stream) : database(database), bodyDrawer(stream) {}

    XoDbDatabase* database;
    ZelBodyDrawer bodyDrawer;
    XoDbObjectId viewport;
    // Used by `viewDirection` while no direction is pushed. Empty until `setView` is called.
    std::optional<XoGeVector3d> direction;

    Stack<EntityLevel> entities;
    Stack<Layer> layers;
    Stack<XoCmColor> colors{XoCmColor::byLayer()};
    Stack<XoDbObjectId> linetypes;
    Stack<double> linetypeScales{1};
    Stack<int> lineweights{XoGiTraits::kLineweightByLayer};
    Stack<PlotStyle> plotStyles;
    Stack<Material> materials;
    Stack<int64_t> markers;
    Stack<int> attributes, modes, options;
    Stack<XoRxObject*> contexts, objects;
    Stack<ZelDbDispRep*> representations;
    Stack<std::optional<XoGeVector3d>> directions;
    Stack<XoGeMatrix3d> transforms;
    Stack<XoDbObjectId> displaySets;

    XoGiFillType fillType = XoGiFillType::Outline;
    double thickness = 0;
    uint16_t bodyOption = 0;
    bool flag = false, honoursLayers = true, honoursMasks = true;
    // Callers number these from 1 to 4, so switch 1 is at index 0.
    bool switches[4] = {true, false, false, false};
    // The blocks that are being drawn, through references and by streamBlockRecord. In a damaged drawing, a block can
    // contain itself.
    std::vector<XoDbObjectId> openBlocks;
    // Kept apart from `openBlocks`, because `streamReference` enters its block there just before
    // it calls `streamBlockRecord`. With one list, that call would find its own block and draw
    // nothing.
    std::vector<XoDbObjectId> streamedBlocks;
    const XoDbBlockReference* shownThrough = nullptr;  // the reference whose block is streamed next
    XoDbObjectIdArray references;                      // those that are being drawn, from the outermost
    bool isSetGiven = false;                           // whether a display set was pushed around them

    std::vector<ZelMaskArea> masks;  // in world coordinates, of the representation that is being drawn

    // By-block values and layer zero only get a meaning from an enclosing entity. Outside of one,
    // they are kept as given.
    bool isInEntity() const { return entities.top().entity != nullptr; }

    // A null layer, or layer zero inside an entity, gives the layer on top of the stack. An entity
    // on layer zero in a block thus appears on the layer of the reference.
    Layer layerOf(XoDbObjectId id) const {
        const auto look = XoGiSurroundings::get().layerLook(id, viewport);
        return id.isNull() || (isInEntity() && look.isZero) ? layers.top() : Layer{id, look};
    }
    XoDbObjectId linetypeOf(XoDbObjectId id) const {
        return isInEntity() && XoGiSurroundings::get().isByBlockLinetype(id) ? linetypes.top() : id;
    }
    // If a red reference shows a block with a by-block line, the line becomes red. As the result
    // is pushed, a by-block entity one level deeper finds red as well.
    XoCmColor colorOf(const XoCmColor& color) const { return isInEntity() && color.isByBlock() ? colors.top() : color; }
    int lineweightOf(int lineweight) const {
        return isInEntity() && lineweight == XoGiTraits::kLineweightByBlock ? lineweights.top() : lineweight;
    }
    PlotStyle plotStyleOf(PlotStyle style) const {
        return isInEntity() && style.type == XoGiTraits::kPlotStyleByBlock ? plotStyles.top() : style;
    }
};

// ---- construction and set-up ----

ZelStreamVolo::ZelStreamVolo() : ZelStreamVolo(nullptr) {}

ZelStreamVolo::ZelStreamVolo(XoDbDatabase* database) : m_state(std::make_unique<State>(database, *this)) {}

ZelStreamVolo::~ZelStreamVolo() = default;

// A new state gives every member its default except those copied here. Base traits, fill type,
// thickness and all pushed values are lost, so `setBaseTraits` must be called again. Must not be
// called while something is drawn, because `streamReference` holds a reference into the old state.
void ZelStreamVolo::reset() {
    auto fresh = std::make_unique<State>(m_state->database, *this);
    std::copy(std::begin(m_state->switches), std::end(m_state->switches), fresh->switches);
    fresh->honoursLayers = m_state->honoursLayers;
    fresh->honoursMasks = m_state->honoursMasks;
    fresh->viewport = m_state->viewport, fresh->direction = m_state->direction;
    m_state = std::move(fresh);
}

void ZelStreamVolo::setDatabase(XoDbDatabase* database) {
    m_state->database = database;
}

// Changes only what lies below the pushed values, which still win until they are popped. Call
// `setView` first, because the look of the layer is taken from the current viewport.
void ZelStreamVolo::setBaseTraits(const XoGiTraits& traits) {
    m_state->layers.setBase({traits.layer, XoGiSurroundings::get().layerLook(traits.layer, m_state->viewport)});
    m_state->colors.setBase(traits.color);
    m_state->linetypes.setBase(traits.linetype);
    m_state->linetypeScales.setBase(traits.linetypeScale);
    m_state->lineweights.setBase(traits.lineweight);
    m_state->plotStyles.setBase({traits.plotStyleType, traits.plotStyle});
    m_state->materials.setBase({traits.material, traits.material});
    m_state->markers.setBase(traits.marker);
    m_state->fillType = traits.fillType;
    m_state->thickness = traits.thickness;
}

// Layers that are already on the stack keep the look they had in the previous viewport. The
// direction is later returned as given, so it should have the length that callers expect.
void ZelStreamVolo::setView(XoDbObjectId viewport, const XoGeVector3d& direction) {
    m_state->viewport = viewport;
    m_state->direction = direction;
}

// ---- entry functions ----

static std::vector<XoGePoint3d> placed(const XoGeMatrix3d& matrix, const XoGePoint3d* points, int count) {
    std::vector<XoGePoint3d> result;
    result.reserve(count);
    for (int i = 0; i < count; ++i)
        result.push_back(matrix * points[i]);
    return result;
}

// Draws the parts of a line that no mask hides. The line is in world coordinates.
static void drawUnmasked(ZelStreamVolo& stream, const std::vector<ZelMaskArea>& masks, const XoGePoint3d& start,
                         const XoGePoint3d& end) {
    // Spans are fractions of the line. On a line from x = 0 to x = 8, the span from 0.25 to 0.5 is
    // drawn from x = 2 to x = 4.
    for (const Zel::CurveSpan& span : Zel::unmaskedSpans(masks, start, end))
        stream.lineSegment(start + (end - start) * span.from, start + (end - start) * span.to);
}

// Returns false, with nothing drawn, if the arc must be masked as chords.
static bool drawUnmasked(ZelStreamVolo& stream, const std::vector<ZelMaskArea>& masks, const XoGeCircArc3d& arc) {
    // No value and an empty list differ: without a value the caller must use chords, while an
    // empty list means that the arc is hidden completely and nothing is left to do.
    const auto spans = Zel::unmaskedSpans(masks, arc);
    // The fractions apply to the sweep. An arc that starts at 0 and sweeps 180 degrees is drawn
    // from 90 to 180 degrees for the span from 0.5 to 1.
    for (const Zel::CurveSpan& span : spans.value_or(std::vector<Zel::CurveSpan>()))
        stream.circularArc(XoGeCircArc3d(arc.center(), arc.normal(), arc.refVec(), arc.radius(),
                                         arc.startAng() + arc.sweep() * span.from,
                                         arc.startAng() + arc.sweep() * span.to));
    return spans.has_value();
}

static std::vector<ZelMaskArea> masksOf(const ZelDbEntity& entity, XoDbObjectId representation,
                                        const XoGeMatrix3d& blockToWorld) {
    std::vector<ZelMaskArea> masks;
    for (int i = 0; i < entity.overrideCount(); ++i) {
        const auto* const masking = xoCast<ZelMaskingOverride>(entity.overrideAt(i));
        // Masks are compared with world coordinates, so the matrix first takes a point from the
        // world into the block and then into the profile. Other kinds of override, and masks
        // without an area for this representation, are passed over.
        if (const auto area = masking ? masking->maskArea(representation) : std::nullopt)
            masks.push_back({area->profile, area->toProfile * blockToWorld.inverse()});
    }
    return masks;
}

// Polygons are passed on whole. Masks cut only lines, arcs and polylines of kind `kLines`.
void ZelStreamVolo::drawPolygon(const XoGePoint3d* vertices, const uint8_t* edgeFlags, int count) {
    if (isShown())
        polygon(placed(modelTransform(), vertices, count).data(), edgeFlags, count);
}

void ZelStreamVolo::drawLineSegment(const XoGePoint3d& start, const XoGePoint3d& end) {
    if (!isShown())
        return;
    if (m_state->masks.empty())
        lineSegment(modelTransform() * start, modelTransform() * end);
    else
        drawUnmasked(*this, m_state->masks, modelTransform() * start, modelTransform() * end);
}

void ZelStreamVolo::drawPolyline(const XoGePoint3d* vertices, int count, bool isClosed, int kind, int64_t marker) {
    if (!isShown())
        return;
    const std::vector<XoGePoint3d> points = placed(modelTransform(), vertices, count);
    // Filled areas and single points have no segments to cut, so they are passed on as they are. A
    // marker of 0 stands for the current one.
    if (m_state->masks.empty() || kind != kLines || count < 2)
        return polyline(points.data(), count, isClosed, kind, marker ? marker : currentMarker());
    // `lineSegment` has no marker parameter, so a derived stream can find the marker only on the
    // stack.
    pushMarker(marker ? marker : currentMarker());
    // Four points give three segments, or four if closed; the remainder then leads from the last
    // point back to the first.
    for (int i = 0; i < (isClosed ? count : count - 1); ++i)
        drawUnmasked(*this, m_state->masks, points[i], points[(i + 1) % count]);
    popMarker();
}

void ZelStreamVolo::drawCircularArc(const XoGeCircArc3d& arc) {
    if (!isShown())
        return;
    XoGeCircArc3d inWorld = arc;
    // False if the transform makes the arc something other than circular, as unequal scaling does.
    const bool staysCircular = inWorld.transformBy(modelTransform());
    if (staysCircular && m_state->masks.empty())
        return circularArc(inWorld);
    if (staysCircular && drawUnmasked(*this, m_state->masks, inWorld))
        return;
    // The chords come from the arc as given, not from `inWorld`, because `drawPolyline` applies
    // the transform itself. It also cuts them at the masks.
    const auto chords = xogiChords(arc);
    drawPolyline(chords.data(), static_cast<int>(chords.size()));
}

void ZelStreamVolo::drawBody(const Ostrel::Body& shape, int) {
    if (!isShown())
        return;
    if (modelTransform().isEqualTo(XoGeMatrix3d::kIdentity))
        return body(shape);
    // The moved body is built again from its faces, so the original is passed on only if there is
    // nothing to transform.
    XoGePolyhedron inWorld = shape.polyhedron();
    inWorld.transformBy(modelTransform());
    body(Ostrel::Body(inWorld));
}

void ZelStreamVolo::drawSolid(const ZelSolidBody& shape) {
    if (!isShown())
        return;
    // A solid stays a solid only without a transform. Otherwise its facets go to `drawBody`, which
    // moves them.
    if (modelTransform().isEqualTo(XoGeMatrix3d::kIdentity))
        solid(shape);
    else
        drawBody(shape.facetBody());
}

void ZelStreamVolo::drawText(const XoGiText& given) {
    if (!isShown())
        return;
    // The transform changes height, directions and position together, so the primitive gets values
    // that are ready to use. The length of -1 means that the string ends with a null character.
    const XoGiText inWorld = xogiTransformed(given, modelTransform());
    text(inWorld.position, inWorld.normal, inWorld.direction, inWorld.string.c_str(), -1, true, inWorld.height,
         inWorld.widthFactor, inWorld.oblique);
}

void ZelStreamVolo::drawShell(int vertexCount, const XoGePoint3d* vertices, int faceListSize, const int* faces,
                              const uint8_t* edgeFlags, const ZelFaceData* faceData) {
    // The face list refers to the vertices by index, so only the vertices are transformed.
    if (isShown())
        shell(vertexCount, placed(modelTransform(), vertices, vertexCount).data(), faceListSize, faces, edgeFlags,
              faceData);
}

void ZelStreamVolo::drawMesh(int rows, int columns, const XoGePoint3d* vertices, const ZelFaceData* faceData) {
    if (isShown())
        mesh(rows, columns, placed(modelTransform(), vertices, rows * columns).data(), faceData);
}

void ZelStreamVolo::drawCircularArc(const XoGePoint3d& start, const XoGePoint3d& middle, const XoGePoint3d& end) {
    const XoGeCircArc3d arc(start, middle, end);
    // Three points on one line don't define a circle. They are drawn as two segments then.
    if (arc.isValid())
        return drawCircularArc(arc);
    const XoGePoint3d points[] = {start, middle, end};
    drawPolyline(points, 3);
}

void ZelStreamVolo::drawCircle(const XoGePoint3d& centre, double radius, const XoGeVector3d& normal) {
    drawCircularArc(XoGeCircArc3d(centre, normal, radius));
}

void ZelStreamVolo::drawXline(const XoGePoint3d& point, const XoGePoint3d& otherPoint) {
    // The primitive expects a direction instead of a second point, so the difference is
    // transformed as a vector.
    if (isShown())
        endlessLine(modelTransform() * point, modelTransform() * (otherPoint - point), false);
}

void ZelStreamVolo::drawRay(const XoGePoint3d& start, const XoGePoint3d& through) {
    if (isShown())
        endlessLine(modelTransform() * start, modelTransform() * (through - start), true);
}

void ZelStreamVolo::endlessLine(const XoGePoint3d& point, const XoGeVector3d& direction, bool isRay) {
    if (direction.isZeroLength())
        return;
    auto view = XoGsViewState::current(database());
    XoGsViewState::read(viewportId(), view);
    // Take a line along X through the origin, in a view of 30 by 20 centred at x = 100: the reach
    // is 50 and the line goes from x = 50 to x = 150. A ray that starts at x = 80 has its middle
    // at 20 and goes from x = 80 to x = 150.
    const double reach = view.width + view.height;  // in both directions from the centre of the view
    const auto along = direction.normal();
    const double middle = (view.centrePoint() - point).dotProduct(along);
    const double from = isRay ? std::max(0.0, middle - reach) : middle - reach;
    // If a ray points away from a distant view, its end would lie before its start. The maximum
    // makes it a line of zero length at the start.
    lineSegment(point + along * from, point + along * std::max(from, middle + reach));
}

// Parts of a composite curve are drawn one by one, and may be composite themselves. Kinds that
// aren't listed draw nothing.
void ZelStreamVolo::drawCurve(const XoGeCurve3d& curve) {
    switch (curve.kind()) {
        case XoGeCurveKind::line:
            return drawXline(curve.evalPoint(0), curve.evalPoint(1));
        case XoGeCurveKind::ray:
            return drawRay(curve.evalPoint(0), curve.evalPoint(1));
        case XoGeCurveKind::lineSeg:
            return drawLineSegment(curve.startPoint(), curve.endPoint());
        case XoGeCurveKind::circArc:
            return drawCircularArc(static_cast<const XoGeCircArc3d&>(curve));
        case XoGeCurveKind::composite: {
            const auto& chain = static_cast<const XoGeCompositeCurve3d&>(curve);
            for (int i = 0; i < chain.curveCount(); ++i)
                drawCurve(chain.curveAt(i));
        }
    }
}

void ZelStreamVolo::drawBoundBlock(const XoGeBoundBlock3d& block) {
    XoGePoint3d base;
    XoGeVector3d edges[3];
    block.get(base, edges[0], edges[1], edges[2]);
    // A box has twelve edges: four parallel ones for each of the three directions. They start at
    // the corners that the other two directions span.
    for (int along = 0; along < 3; ++along) {
        const auto &first = edges[(along + 1) % 3], &second = edges[(along + 2) % 3];
        for (const auto& start : {base, base + first, base + second, base + first + second})
            drawLineSegment(start, start + edges[along]);
    }
}

// ---- objects ----

void ZelStreamVolo::drawDrawable(XoGiDrawable* drawable) {
    // Entities must go through `streamEntity`, which pushes their traits and follows block
    // references. Other drawables are drawn with the traits that are current.
    if (auto* entity = xoCast<XoDbEntity>(drawable))
        streamEntity(entity);
    else if (drawable)
        ZelHostDrawing(*this).draw(drawable);
}

void ZelStreamVolo::streamEntity(XoDbEntity* entity, bool flag) {
    if (!entity || isStopped())
        return;
    // References push themselves in `streamReference`, so they leave before `pushEntity`.
    // Otherwise they would be on the stack twice.
    if (auto* reference = xoCast<XoDbBlockReference>(entity))
        return streamReference(reference, flag);
    pushEntity(entity);
    if (auto* product = xoCast<ZelDbEntity>(entity))
        product->draw(*this);
    else
        ZelHostDrawing(*this).draw(entity);
    popEntity();
}

void ZelStreamVolo::streamReference(XoDbBlockReference* reference, bool flag) {
    const XoDbObjectId blockId = reference->blockTableRecord();
    auto& openBlocks = m_state->openBlocks;
    // Returns before anything is pushed, so the stacks stay balanced. If block A contains B and B
    // contains A again, the inner A is left out.
    if (std::find(openBlocks.begin(), openBlocks.end(), blockId) != openBlocks.end())
        return;
    openBlocks.push_back(blockId);
    // Must come before the block is streamed, since by-block values and layer zero inside take the
    // traits of this reference.
    pushEntity(reference);
    // Only the outermost reference can tell whether the caller gave a display set, because this
    // function pushes one itself for the levels below.
    if (m_state->references.isEmpty())
        m_state->isSetGiven = !currentDisplaySet().isNull();
    m_state->references.append(reference->id());
    if (const XoDbOpened<XoDbBlockTableRecord> block(blockId); block) {
        const XoDbOpened<ZelDbDispRepConfig> chosen(
            m_state->isSetGiven ? XoDbObjectId() : Zel::xrefDisplayConfiguration(m_state->references));
        // A set given by the caller stays in force. Without a chosen configuration, the current
        // set is pushed again, so that the pop matches in each case.
        pushDisplaySet(chosen ? chosen->setIdFor(viewDirection()) : currentDisplaySet());
        pushModelTransform(reference->blockTransform());
        m_state->shownThrough = reference;
        streamBlockRecord(block.get(), false);
        // Needed if `streamBlockRecord` returned early and didn't take the reference. A later
        // block would be drawn through it otherwise.
        m_state->shownThrough = nullptr;
        popModelTransform();
        popDisplaySet();
    }
    m_state->references.pop_back();
    // Attributes are drawn after the block's transform is popped, as they aren't placed in the
    // coordinates of the block. The reference is still the current entity, so they can take its
    // by-block traits.
    reference->forEachAttribute(XoDb::OpenMode::ForRead,
                                [&](XoDbAttribute& attribute) { streamEntity(&attribute, flag); });
    popEntity();
    m_state->openBlocks.pop_back();
}

void ZelStreamVolo::streamBlockRecord(XoDbBlockTableRecord* block, bool flag) {
    if (!block || std::ranges::count(m_state->streamedBlocks, block->id()) > 0)
        return;
    m_state->streamedBlocks.push_back(block->id());
    // Taken and cleared at once, so that blocks streamed from inside this one don't use the
    // reference too.
    const XoDbBlockReference* const reference = std::exchange(m_state->shownThrough, nullptr);
    const XoDbBlockWalk walk(block->id());
    for (const XoDbObjectId id : xodbDrawOrder(*block)) {
        if (!walk.goesOn())
            break;
        // While the reference is edited in place, the entities being edited are not drawn through
        // it.
        if (reference && xodbIsEditedInPlace(*reference, id))
            continue;
        const XoDbOpened<XoDbEntity> entity(id);
        if (entity && reference)
            Zel::streamThroughReference(entity.get(), *this, flag);
        else if (entity)
            streamEntity(entity.get(), flag);
    }
    m_state->streamedBlocks.pop_back();
}

void ZelStreamVolo::drawItem(ZelDispItem* item) {
    if (!item || !item->look().isShown)
        return;
    const auto& look = item->look();
    // A null layer keeps the current one, and by-block values become those of the entity that
    // draws the item.
    pushLayer(look.layer);
    pushColor(look.color);
    // Unlike `pushLayer`, `pushLinetype` doesn't replace a null id, so this is done here. The
    // scale multiplies the current one: 2 from the entity and 0.5 from the item give 1.
    pushLinetype(look.linetype.isNull() ? currentLinetype() : look.linetype);
    pushLinetypeScale(currentLinetypeScale() * look.linetypeScale);
    pushLineweight(look.lineweight);
    pushMarker(item->marker());
    item->draw(*this);
    popMarker();
    popLineweight();
    popLinetypeScale();
    popLinetype();
    popColor();
    popLayer();
}

void ZelStreamVolo::drawRepresentations(const ZelDbEntity& entity) {
    // Taken before the entity's own transform is pushed, because the masks are placed relative to
    // the block.
    const XoGeMatrix3d blockToWorld = modelTransform();
    const auto drawOne = [&](ZelDbDispRep& representation) {
        if (!representation.worksWith(entity.isA()))
            return;
        const size_t outerMasks = m_state->masks.size();  // masks of an outer entity also hide the entities inside it
        if (m_state->honoursMasks)
            std::ranges::copy(masksOf(entity, representation.id(), blockToWorld), std::back_inserter(m_state->masks));
        // While a representation is pushed, a nested call of this function uses only that one
        // instead of a display set. A caller can push one for the same effect.
        pushDisplayRep(&representation);
        representation.draw(entity, *this);
        popDisplayRep();
        // Removes just the masks that were added for this representation, so the next one starts
        // with those of the outer entities.
        m_state->masks.resize(outerMasks);
    };
    pushModelTransform(entity.localToWorld() * entity.placementTransform());
    if (ZelDbDispRep* only = displayRep())
        drawOne(*only);
    else if (const XoDbOpened<ZelDbDispRepSet> set(Zel::displaySetId(*this)); set)
        for (const XoDbObjectId id : set->repIdsFor(entity.isA()))
            if (const XoDbOpened<ZelDbDispRep> representation(id); representation)
                drawOne(*representation);
    popModelTransform();
}

// ---- primitives ----

void ZelStreamVolo::text(const XoGePoint3d& position, const XoGeVector3d& normal, const XoGeVector3d& direction,
                         const wchar_t* string, int length, bool, double height, double widthFactor, double oblique) {
    const std::wstring shown = length < 0 ? std::wstring(string) : std::wstring(string, length);
    const auto strokes =
        XoGiStrokeFont::strokes(XoGiText{position, normal, direction, height, widthFactor, oblique, shown});
    // Each pair of points is one stroke, so six points give three lines. They are already in world
    // coordinates and go to the primitive; `drawPolyline` would transform them again.
    for (size_t i = 0; i + 1 < strokes.size(); i += 2)
        polyline(&strokes[i], 2, false, kLines, currentMarker());
}

void ZelStreamVolo::text(const XoGePoint3d& position, const XoGeVector3d& normal, const XoGeVector3d& direction,
                         const wchar_t* string, int length, bool isRaw, XoDbObjectId textStyle) {
    // A null style means the current text style of the drawing. If no style can be opened, height
    // and width factor are 1 and the text isn't slanted.
    if (textStyle.isNull() && database())
        textStyle = database()->header().id(XoDbSetting::CurrentTextStyle);
    const XoDbOpened<XoDbTextStyleTableRecord> style(textStyle);
    // A style without a fixed height has size 0, and text of no height couldn't be seen.
    const double height = style && style->textSize() > 0 ? style->textSize() : 1;
    text(position, normal, direction, string, length, isRaw, height, style ? style->widthFactor() : 1,
         style ? style->obliquingAngle() : 0);
}

// Falls through from solid to body to edges. A derived stream can step in at the level it can
// handle and leave the rest to the base class.
void ZelStreamVolo::solid(const ZelSolidBody& solid) {
    body(solid.facetBody());
}

void ZelStreamVolo::body(const Ostrel::Body& body) {
    bodyEdges(body);
}

void ZelStreamVolo::bodyEdges(const Ostrel::Body& body) {
    bodyDrawer().edges(body.polyhedron());
}

void ZelStreamVolo::circularArc(const XoGeCircArc3d& arc) {
    const auto chords = xogiChords(arc);
    polyline(chords.data(), static_cast<int>(chords.size()), false, kLines, currentMarker());
}

void ZelStreamVolo::polygon(const XoGePoint3d* vertices, const uint8_t* edgeFlags, int count) {
    // Flag i belongs to the edge from corner i to the next one. A triangle with the flags 1, 0, 1
    // gets the edges 0 to 1 and 2 to 0. Without flags, all edges are drawn.
    for (int i = 0; i < count; ++i)
        if (!edgeFlags || edgeFlags[i])
            lineSegment(vertices[i], vertices[(i + 1) % count]);
}

void ZelStreamVolo::polyline(const XoGePoint3d* vertices, int count, bool isClosed, int kind, int64_t marker) {
    if (count <= 0)
        return;
    pushMarker(marker);
    for (int i = 0; i + 1 < count; ++i)
        lineSegment(vertices[i], vertices[i + 1]);
    // A single point becomes a line of zero length, so that it still reaches the derived stream.
    if (count == 1)
        lineSegment(vertices[0], vertices[0]);
    else if (isClosed || kind == kFilledArea)
        lineSegment(vertices[count - 1], vertices[0]);
    popMarker();
}

// The end of the chain: other primitives arrive here unless they are overridden, and nothing is
// drawn until a derived stream overrides this too.
int ZelStreamVolo::lineSegment(const XoGePoint3d&, const XoGePoint3d&) {
    return 0;
}

// Faces count as shown if there is no data or if the list is too short for them. Only a stored 0
// hides one.
static bool isFaceShown(const ZelFaceData* data, int face) {
    return !data || face >= static_cast<int>(data->values.size()) || data->values[face] != 0;
}

void ZelStreamVolo::shell(int vertexCount, const XoGePoint3d* vertices, int faceListSize, const int* faces,
                          const uint8_t* edgeFlags, const ZelFaceData* faceData) {
    xogiForEachFace(vertices, vertexCount, faces, faceListSize, edgeFlags,
                    [&](int face, const XoGePoint3d* outline, const uint8_t* flags, int count) {
                        if (isFaceShown(faceData, face))
                            polygon(outline, flags, count);
                    });
}

void ZelStreamVolo::mesh(int rows, int columns, const XoGePoint3d* vertices, const ZelFaceData* faceData) {
    for (int row = 0; row + 1 < rows; ++row)
        for (int column = 0; column + 1 < columns; ++column) {
            const XoGePoint3d* corner = vertices + row * columns + column;
            // The corners go around the cell, not row by row. With four columns, the first cell
            // has the vertices 0, 1, 5 and 4.
            const XoGePoint3d cell[] = {corner[0], corner[1], corner[columns + 1], corner[columns]};
            // Each row has one cell less than it has columns. With four columns, the cell in row 1
            // and column 2 has the number 1 * 3 + 2 = 5.
            if (isFaceShown(faceData, row * (columns - 1) + column))
                polygon(cell, nullptr, 4);
        }
}

// ---- queries and settings ----

bool ZelStreamVolo::streamQuery1() const {
    return true;
}
bool ZelStreamVolo::streamQuery2() const {
    return true;
}
bool ZelStreamVolo::isPerspective() const {
    return false;
}
bool ZelStreamVolo::streamQuery3() const {
    // True in a new stream, where switch 1 is the only one that is on.
    return streamSwitch(1) && !streamSwitch(4);
}
bool ZelStreamVolo::streamQuery4() const {
    return true;
}
int ZelStreamVolo::regenType() const {
    return kXoGiStandardDisplay;
}
void ZelStreamVolo::setBodyOption(uint16_t option) {
    m_state->bodyOption = option;
}
bool ZelStreamVolo::streamFlag() const {
    return m_state->flag;
}
void ZelStreamVolo::setStreamFlag(bool flag) {
    m_state->flag = flag;
}
bool ZelStreamVolo::streamQuery5() const {
    return true;
}
bool ZelStreamVolo::streamQuery6() const {
    return false;
}
int ZelStreamVolo::visualStyleType() const {
    return Zel::visualStyleKind({});
}
double ZelStreamVolo::thickness() const {
    return m_state->thickness;
}
bool ZelStreamVolo::isStopped() const {
    return false;
}
void ZelStreamVolo::flush() {}

void ZelStreamVolo::setStreamSwitch1(bool on) {
    m_state->switches[0] = on;
}
void ZelStreamVolo::setStreamSwitch2(bool on) {
    m_state->switches[1] = on;
}
void ZelStreamVolo::setStreamSwitch3(bool on) {
    m_state->switches[2] = on;
}
void ZelStreamVolo::setStreamSwitch4(bool on) {
    m_state->switches[3] = on;
}
// Numbers outside 1 to 4 give false instead of reading past the array.
bool ZelStreamVolo::streamSwitch(int number) const {
    return number >= 1 && number <= 4 && m_state->switches[number - 1];
}
// Read when a representation starts, so masks that are already in force stay until it ends.
void ZelStreamVolo::setHonourMasks(bool honour) {
    m_state->honoursMasks = honour;
}
void ZelStreamVolo::setHonourLayers(bool honour) {
    m_state->honoursLayers = honour;
}
// Not a stack: the value stays after `popEntity`, until it is set again.
void ZelStreamVolo::setFillType(XoGiFillType type) {
    m_state->fillType = type;
}

// ---- stacks ----

void ZelStreamVolo::pushEntity(XoDbEntity* entity) {
    beginEntity(entity, true);
}

void ZelStreamVolo::pushEntity(XoDbEntity* entity, bool takeTraits) {
    beginEntity(entity, takeTraits);
}

// Pushes one value on each trait stack, or none if the traits aren't taken or the entity is null.
// Each call needs one `popEntity`, which undoes exactly this.
void ZelStreamVolo::beginEntity(XoDbEntity* entity, bool takeTraits) {
    State& state = *m_state;
    EntityLevel level{entity, takeTraits && entity, state.entities.top().isHidden};
    if (level.takesTraits) {
        XoGiTraits traits;
        const uint32_t flags = entity->setAttributes(&traits);
        const Layer layer = state.layerOf(traits.layer);
        // A frozen layer also hides the entities inside, as an invisible entity does. A layer that
        // is merely off doesn't: `isShown` tests that for the current layer only, so the contents
        // of a reference on such a layer can still show on theirs.
        level.isHidden = level.isHidden || flags & XoGiAttribute::kInvisible || layer.look.isFrozen;
        state.layers.push(layer);
        state.colors.push(state.colorOf(traits.color));
        state.linetypes.push(state.linetypeOf(traits.linetype));
        // Replaces the outer scale, whereas `drawItem` multiplies.
        state.linetypeScales.push(traits.linetypeScale);
        state.lineweights.push(state.lineweightOf(traits.lineweight));
        state.plotStyles.push(state.plotStyleOf({traits.plotStyleType, traits.plotStyle}));
        state.materials.push({traits.material, traits.material});
        state.markers.push(0);
    }
    // Must come last. The functions above ask whether there is an enclosing entity, and would
    // otherwise find this one, so that an entity outside any block would lose its by-block values.
    state.entities.push(level);
}

void ZelStreamVolo::popEntity() {
    State& state = *m_state;
    if (state.entities.top().takesTraits) {
        state.layers.pop();
        state.colors.pop();
        state.linetypes.pop();
        state.linetypeScales.pop();
        state.lineweights.pop();
        state.plotStyles.pop();
        state.materials.pop();
        state.markers.pop();
    }
    state.entities.pop();
}

void ZelStreamVolo::pushLayer(XoDbObjectId layer) {
    m_state->layers.push(m_state->layerOf(layer));
}
void ZelStreamVolo::pushColor(const XoCmColor& color) {
    m_state->colors.push(m_state->colorOf(color));
}
void ZelStreamVolo::pushColor(int colorIndex) {
    m_state->colors.push(m_state->colorOf(XoCmColor::ofIndex(colorIndex)));
}
void ZelStreamVolo::pushLinetype(XoDbObjectId linetype) {
    m_state->linetypes.push(m_state->linetypeOf(linetype));
}
void ZelStreamVolo::pushStreamAttribute(int value) {
    m_state->attributes.push(value);
}
void ZelStreamVolo::pushOption(bool option) {
    // Stored as an int, since a vector of bool has no elements to which `Stack::top` could return
    // a reference.
    m_state->options.push(option);
}
void ZelStreamVolo::pushStreamMode(int mode) {
    m_state->modes.push(mode);
}
void ZelStreamVolo::pushMarker(int64_t marker) {
    m_state->markers.push(marker);
}
void ZelStreamVolo::pushContext(XoRxObject* context) {
    m_state->contexts.push(context);
}
void ZelStreamVolo::pushObject(XoRxObject* object) {
    m_state->objects.push(object);
}
void ZelStreamVolo::pushDisplayRep(ZelDbDispRep* representation) {
    m_state->representations.push(representation);
}
void ZelStreamVolo::pushViewDirection(const XoGeVector3d& direction) {
    m_state->directions.push(direction);
}
void ZelStreamVolo::pushModelTransform(const XoGeMatrix3d& transform) {
    // The top is the complete transform to world coordinates, with the new one applied first. If
    // the outer one moves by 10 and the new one doubles, x = 3 becomes 6 and then 16.
    m_state->transforms.push(modelTransform() * transform);
}
void ZelStreamVolo::pushLineweight(int lineweight) {
    m_state->lineweights.push(m_state->lineweightOf(lineweight));
}
void ZelStreamVolo::pushLinetypeScale(double scale) {
    m_state->linetypeScales.push(scale);
}
void ZelStreamVolo::pushPlotStyle(int type, XoDbObjectId plotStyle) {
    m_state->plotStyles.push(m_state->plotStyleOf({type, plotStyle}));
}
bool ZelStreamVolo::pushMaterial(XoDbObjectId material) {
    // A material definition keeps the host material from below, so `currentTraits` still has one
    // that the host can use. Nothing is pushed for a null id, so call `popMaterial` only if this
    // returned true.
    if (!material.isNull())
        m_state->materials.push({material, Zel::isMaterialDef(material) ? m_state->materials.top().ofHost : material});
    return !material.isNull();
}
void ZelStreamVolo::pushDisplaySet(XoDbObjectId displaySet) {
    m_state->displaySets.push(displaySet);
}

void ZelStreamVolo::popLayer() {
    m_state->layers.pop();
}
void ZelStreamVolo::popColor() {
    m_state->colors.pop();
}
void ZelStreamVolo::popLinetype() {
    m_state->linetypes.pop();
}
void ZelStreamVolo::popStreamAttribute() {
    m_state->attributes.pop();
}
void ZelStreamVolo::popOption() {
    m_state->options.pop();
}
void ZelStreamVolo::popStreamMode() {
    m_state->modes.pop();
}
void ZelStreamVolo::popMarker() {
    m_state->markers.pop();
}
void ZelStreamVolo::popContext() {
    m_state->contexts.pop();
}
void ZelStreamVolo::popObject() {
    m_state->objects.pop();
}
void ZelStreamVolo::popDisplayRep() {
    m_state->representations.pop();
}
void ZelStreamVolo::popViewDirection() {
    m_state->directions.pop();
}
void ZelStreamVolo::popModelTransform() {
    m_state->transforms.pop();
}
void ZelStreamVolo::popLineweight() {
    m_state->lineweights.pop();
}
void ZelStreamVolo::popLinetypeScale() {
    m_state->linetypeScales.pop();
}
void ZelStreamVolo::popPlotStyle() {
    m_state->plotStyles.pop();
}
void ZelStreamVolo::popMaterial() {
    m_state->materials.pop();
}
void ZelStreamVolo::popDisplaySet() {
    m_state->displaySets.pop();
}

// ---- current state ----

bool ZelStreamVolo::isShown() const {
    const auto& look = m_state->layers.top().look;
    // The layer is tested in addition to the entity, because an item can push a layer of its own
    // that is off or frozen.
    return !m_state->honoursLayers || !(m_state->entities.top().isHidden || look.isOff || look.isFrozen);
}

XoDbDatabase* ZelStreamVolo::database() const {
    return m_state->database;
}
XoDbEntity* ZelStreamVolo::currentEntity() const {
    return m_state->entities.top().entity;
}
XoCmColor ZelStreamVolo::currentColor() const {
    return m_state->colors.top();
}

int ZelStreamVolo::currentColorIndex() const {
    XoCmColor color = currentColor();
    if (color.isByLayer())
        if (const XoDbOpened<XoDbLayerTableRecord> layer(currentLayer()); layer)
            color = layer->color();
    // Only a real colour index is returned. A by-block colour, or a by-layer one whose layer can't
    // be opened, becomes white.
    const int index = color.colorIndex();
    return index > XoCmColor::kByBlock && index < XoCmColor::kByLayer ? index : XoCmColor::kWhite;
}

XoDbObjectId ZelStreamVolo::currentLayer() const {
    return m_state->layers.top().id;
}
XoDbObjectId ZelStreamVolo::currentLinetype() const {
    return m_state->linetypes.top();
}
double ZelStreamVolo::currentLinetypeScale() const {
    return m_state->linetypeScales.top();
}
int ZelStreamVolo::currentLineweight() const {
    return m_state->lineweights.top();
}
int64_t ZelStreamVolo::currentMarker() const {
    return m_state->markers.top();
}
XoDbObjectId ZelStreamVolo::currentMaterial() const {
    return m_state->materials.top().id;
}
int ZelStreamVolo::currentPlotStyle(XoDbObjectId& plotStyle) const {
    plotStyle = m_state->plotStyles.top().id;
    return m_state->plotStyles.top().type;
}
XoGiFillType ZelStreamVolo::fillType() const {
    return m_state->fillType;
}

XoGiTraits ZelStreamVolo::currentTraits() const {
    XoGiTraits traits;
    traits.layer = currentLayer();
    traits.color = currentColor();
    traits.linetype = currentLinetype();
    traits.linetypeScale = currentLinetypeScale();
    traits.lineweight = currentLineweight();
    traits.fillType = fillType();
    // Differs from `currentMaterial`, which can be a material definition.
    traits.material = m_state->materials.top().ofHost;
    traits.plotStyleType = currentPlotStyle(traits.plotStyle);
    traits.thickness = thickness();
    traits.marker = currentMarker();
    return traits;
}

const XoGeMatrix3d& ZelStreamVolo::modelTransform() const {
    return m_state->transforms.top();
}

XoGeVector3d ZelStreamVolo::viewDirection() const {
    const auto& pushed = m_state->directions.top();
    // A pushed direction comes first, then the one from `setView`, then the current view of the
    // drawing. A pushed vector of zero length is ignored, since it can't be normalised.
    if (pushed && !pushed->isZeroLength())
        return pushed->normal();
    return m_state->direction ? *m_state->direction : XoGsViewState::current(database()).viewDirection();
}

ZelDbDispRep* ZelStreamVolo::displayRep() const {
    return m_state->representations.top();
}
XoRxObject* ZelStreamVolo::currentContext() const {
    return m_state->contexts.top();
}
XoDbObjectId ZelStreamVolo::currentDisplaySet() const {
    return m_state->displaySets.top();
}
XoDbObjectId ZelStreamVolo::viewportId() const {
    return m_state->viewport;
}
XoRxObject* ZelStreamVolo::currentObject() const {
    return m_state->objects.top();
}
bool ZelStreamVolo::currentOption() const {
    return m_state->options.top() != 0;
}
int ZelStreamVolo::currentStreamMode() const {
    return m_state->modes.top();
}
uint16_t ZelStreamVolo::bodyOption() const {
    return m_state->bodyOption;
}

int ZelStreamVolo::shadedDisplay() const {
    constexpr int kFirstShadedKind = 4;
    // Kinds are counted from 1, so 1 to 3 are not shaded and give 0.
    return visualStyleType() >= kFirstShadedKind ? 1 : 0;
}

ZelBodyDrawer& ZelStreamVolo::bodyDrawer() {
    return m_state->bodyDrawer;
}

// The most specific source wins: a pushed set, then a set or configuration as context, then the
// display manager of the session. Null if there is no session or manager.
XoDbObjectId Zel::displaySetId(const ZelStreamVolo& stream) {
    if (!stream.currentDisplaySet().isNull())
        return stream.currentDisplaySet();
    const XoRxObject* context = stream.currentContext();
    if (const auto* set = xoCast<ZelDbDispRepSet>(context))
        return set->id();
    if (const auto* configuration = xoCast<ZelDbDispRepConfig>(context))
        return configuration->setIdFor(stream.viewDirection());
    ZelBaseSession* session = zelBaseSession();
    ZelDisplayManager* manager = session ? session->displayManager(stream.database()) : nullptr;
    if (!manager)
        return {};
    manager->addMissingRepresentations();
    const XoDbObjectId ofViewport = manager->configurationOf(stream.viewportId());
    // A viewport without a configuration of its own uses the current one.
    return manager->displaySet(ofViewport.isNull() ? manager->currentConfiguration() : ofViewport,
                               stream.viewDirection());
}

int Zel::visualStyleKind(const XoGiVisualStyle& style) {
    // Types outside the range count as the nearest end of it. Adding 1 makes the lowest kind 1, so
    // 2D wireframe gives 1.
    return std::clamp(style.type(), int(XoGiVisualStyle::k2dWireframe), int(XoGiVisualStyle::kConceptual)) -
           XoGiVisualStyle::k2dWireframe + 1;
}
