/*
 * Walks drawables depth first. draw() lets a drawable set its traits and then draw itself, and a
 * drawable with nested ones calls draw() again through the context. Path, transforms and enclosing
 * traits are stacks that draw() brings back to their earlier state before it returns. Layer and
 * linetype data come from the installed XoGiSurroundings, or from its defaults.
 */
#include "host/gi/DrawingPass.h"

#include "host/gi/Drawable.h"

static const XoGiSurroundings* installedSurroundings = nullptr;

XoGiSurroundings::~XoGiSurroundings() = default;

XoGiLayerLook XoGiSurroundings::layerLook(XoDbObjectId, XoDbObjectId) const {
    return {};
}

bool XoGiSurroundings::isByBlockLinetype(XoDbObjectId) const {
    return false;
}

XoGiViewInfo XoGiSurroundings::viewInfo(int viewportNumber) const {
    XoGiViewInfo info;
    info.number = viewportNumber;
    return info;
}

XoDbDatabase* XoGiSurroundings::currentDatabase() const {
    return nullptr;
}

// Falls back to a default object, so callers need no null check.
const XoGiSurroundings& XoGiSurroundings::get() {
    static const XoGiSurroundings none;
    return installedSurroundings ? *installedSurroundings : none;
}

const XoGiSurroundings* XoGiSurroundings::install(const XoGiSurroundings* surroundings) {
    return std::exchange(installedSurroundings, surroundings);
}

XoGiDrawingPass::XoGiDrawingPass(XoDbDatabase* database, int regenType)
    : m_database(database), m_regenType(regenType) {}

XoGiDrawingPass::~XoGiDrawingPass() = default;

void XoGiDrawingPass::pushModelTransform(const XoGeMatrix3d& transform) {
    m_transforms.push_back(m_modelToWorld);
    // Multiplied on the right, so the newest transform acts on a point first: from a nested block
    // to its enclosing block, then on to the world.
    m_modelToWorld = m_modelToWorld * transform;
}

void XoGiDrawingPass::popModelTransform() {
    // Keeps a surplus pop from removing a transform that an enclosing drawable pushed.
    if (m_transforms.size() <= m_ownTransforms)
        return;
    m_modelToWorld = m_transforms.back();
    m_transforms.pop_back();
}

void XoGiDrawingPass::draw(XoGiDrawable* drawable) {
    const auto isDrawing = [drawable](const XoGiPathLink& link) { return link.drawable == drawable; };
    if (!drawable || m_isAborted || std::any_of(m_path.begin(), m_path.end(), isDrawing))
        return;  // in a damaged drawing, a block can contain itself

    if (m_path.empty()) {
        m_lastLayer = {};  // layers can have changed since the last drawable
        m_lastLook = {};
    }
    const XoGiTraits traitsBefore = m_traits;
    const size_t ownTransformsBefore = m_ownTransforms;
    m_ownTransforms = m_transforms.size();
    // Must come before setAttributes, while m_traits still belong to the enclosing drawable. The
    // path is tested before the push here and after the pop below, so both tests see the same
    // depth.
    if (!m_path.empty())
        m_enclosing.push_back(shownTraits());
    m_path.push_back({drawable, drawable->id(), m_modelToWorld});

    // Cleared so that a marker still 0 after setAttributes shows that the drawable set none.
    m_traits.marker = 0;
    const uint32_t flags = drawable->setAttributes(&m_traits);
    if (!(flags & XoGiAttribute::kIsEntity) && m_traits.marker == 0)
        m_traits.marker = traitsBefore.marker;  // a helper object that is part of the enclosing drawable
    // Only a frozen layer skips the drawable with its contents. A layer that is off hides single
    // primitives through isShown(), as nested objects can be on other layers.
    const bool isHidden =
        flags & XoGiAttribute::kInvisible || (m_honoursLayers && layerLook(shownTraits().layer).isFrozen);
    if (!isHidden && beginDrawable(*drawable, flags)) {
        if (!drawable->worldDraw(this))
            drawable->viewportDraw(this);
        endDrawable(*drawable);
    }

    m_path.pop_back();
    if (!m_path.empty())
        m_enclosing.pop_back();
    // Drops transforms that the drawable left pushed. This must happen before m_ownTransforms is
    // restored, or the loop would also pop those of the enclosing drawable.
    while (m_transforms.size() > m_ownTransforms)
        popModelTransform();
    m_ownTransforms = ownTransformsBefore;
    m_traits = traitsBefore;
}

XoGiTraits XoGiDrawingPass::shownTraits() const {
    XoGiTraits shown = m_traits;
    if (m_enclosing.empty())
        return shown;
    // Already resolved when it was pushed, so one step is enough at any depth: by-block inside
    // by-block inside a red reference gives red.
    const XoGiTraits& block = m_enclosing.back();
    if (shown.layer.isNull() || layerLook(shown.layer).isZero)
        shown.layer = block.layer;
    if (shown.color.isByBlock())
        shown.color = block.color;
    if (!shown.linetype.isNull() && XoGiSurroundings::get().isByBlockLinetype(shown.linetype))
        shown.linetype = block.linetype;
    if (shown.lineweight == XoGiTraits::kLineweightByBlock)
        shown.lineweight = block.lineweight;
    if (shown.plotStyleType == XoGiTraits::kPlotStyleByBlock) {
        shown.plotStyleType = block.plotStyleType;
        shown.plotStyle = block.plotStyle;
    }
    return shown;
}

bool XoGiDrawingPass::isShown() const {
    if (!m_honoursLayers)
        return true;
    const auto look = layerLook(shownTraits().layer);
    return !look.isOff && !look.isFrozen;
}

bool XoGiDrawingPass::beginDrawable(XoGiDrawable&, uint32_t) {
    return true;
}

void XoGiDrawingPass::endDrawable(XoGiDrawable&) {}

const XoGiLayerLook& XoGiDrawingPass::layerLook(XoDbObjectId layer) const {
    // The cache is keyed by layer alone, not by viewport. The returned reference is overwritten by
    // the next call for another layer.
    if (layer != m_lastLayer) {
        m_lastLook = XoGiSurroundings::get().layerLook(layer, m_view.viewport);
        m_lastLayer = layer;
    }
    return m_lastLook;
}
