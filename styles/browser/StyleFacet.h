// Gives every style the read-only runtime properties "Name", "DisplayName", "Description" and "AssociatedObjectType",
// by which the host's collections show and compare styles.
#pragma once

#include "host/rx/Properties.h"

class ZelDiStyleFacetProvider : public XoRxFacetProvider {
public:
    static void attach();  // also registers the class "ZelDiStyleFacet"
    static void detach();

    void getFacets(const XoRxObject* object, std::vector<XoRxClass*>& facets) override;
};
