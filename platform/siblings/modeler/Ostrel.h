// The facet modeler: bodies made of planar faces.
#pragma once

#include <memory>

#include "host/ge/Polyhedron.h"

namespace Ostrel {

// Copies share their faces until one of them changes.
class Body {
public:
    Body() = default;
    explicit Body(XoGePolyhedron shape) : m_shape(std::make_shared<const XoGePolyhedron>(std::move(shape))) {}

    const XoGePolyhedron& polyhedron() const {
        static const XoGePolyhedron empty;
        return m_shape ? *m_shape : empty;
    }

private:
    std::shared_ptr<const XoGePolyhedron> m_shape;
};

}  // namespace Ostrel
