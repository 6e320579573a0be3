// Bodies of the solid modeler. Their faces are planar here too, so a facet body holds all that they are.
#pragma once

#include "siblings/modeler/Ostrel.h"

class ZelSolidBody {
public:
    ZelSolidBody() = default;
    explicit ZelSolidBody(Ostrel::Body body) : m_body(std::move(body)) {}

    const Ostrel::Body& facetBody() const { return m_body; }

private:
    Ostrel::Body m_body;
};
