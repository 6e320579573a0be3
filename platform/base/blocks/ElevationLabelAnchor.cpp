/*
 * Places a label through the node anchor and then writes its height into the matching attributes.
 * Entities other than multi-view block references are just placed.
 */
#include "base/blocks/ElevationLabelAnchor.h"

#include "base/blocks/MvBlockRef.h"
#include "host/ed/input/UnitText.h"
#include "system/text/Format.h"

using Volo::ErrorStatus;

ZEL_DB_CLASS_BODY(ZelDbElevationLabelAnchor, ZelDbNodeAnchor, xorxMake<ZelDbElevationLabelAnchor>,
                  L"ZEL_ELEVATION_LABEL_ANCHOR")

ZelRmCString ZelDbElevationLabelAnchor::describe() const {
    return xoFormat(L"%s, as an elevation label", ZelDbNodeAnchor::describe());
}

ErrorStatus ZelDbElevationLabelAnchor::place(ZelDbAnchorableEntity& entity) {
    const ErrorStatus status = ZelDbNodeAnchor::place(entity);
    auto* const label = xoCast<ZelDbMvBlockRef>(&entity);
    if (status != ErrorStatus::Ok || !label)
        return status;
    // The label's location is read after the base class has placed it, so the new height counts.
    // An empty cached height differs from any number, so clearing either cache leads to a new
    // text.
    if (m_elevation != label->location().z || !m_text) {
        m_elevation = label->location().z;
        m_text = xodbRToS(*m_elevation, -1, -1);
    }
    return label->changeAttributes([&](XoDbAttribute& attribute) {
        if (attribute.tag() == kAttributeTag)
            attribute.setTextString(m_text->c_str());
    });
}
