#pragma once

#include "base/display/StreamVolo.h"

// Pushes a layer, linetype, lineweight, linetype scale and plot style on a stream during a scope.
class ZelLineTraitsScope {
public:
    ZelLineTraitsScope(ZelStreamVolo& stream, const XoGiTraits& traits) : m_stream(stream) {
        stream.pushLayer(traits.layer);
        stream.pushLinetype(traits.linetype);
        stream.pushLineweight(traits.lineweight);
        stream.pushLinetypeScale(traits.linetypeScale);
        stream.pushPlotStyle(traits.plotStyleType, traits.plotStyle);
    }
    ~ZelLineTraitsScope() {
        m_stream.popLayer();
        m_stream.popLinetype();
        m_stream.popLineweight();
        m_stream.popLinetypeScale();
        m_stream.popPlotStyle();
    }
    ZelLineTraitsScope(const ZelLineTraitsScope&) = delete;
    ZelLineTraitsScope& operator=(const ZelLineTraitsScope&) = delete;

private:
    ZelStreamVolo& m_stream;
};

// Pushes a colour and a material, which can be null, on a stream during a scope.
class ZelSurfaceTraitsScope {
public:
    ZelSurfaceTraitsScope(ZelStreamVolo& stream, const XoGiTraits& traits)
        : m_stream(stream), m_hasMaterial(stream.pushMaterial(traits.material)) {
        stream.pushColor(traits.color);
    }
    ~ZelSurfaceTraitsScope() {
        m_stream.popColor();
        if (m_hasMaterial)
            m_stream.popMaterial();
    }
    ZelSurfaceTraitsScope(const ZelSurfaceTraitsScope&) = delete;
    ZelSurfaceTraitsScope& operator=(const ZelSurfaceTraitsScope&) = delete;

private:
    ZelStreamVolo& m_stream;
    bool m_hasMaterial;
};
