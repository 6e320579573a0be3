/*
 * Turns a stored text into a layer key and override values, and puts an entity on the layer that
 * they give. The values carry no field names, so they are matched by position to the fields of the
 * style's layer names before Zel::applyLayerKey gets them. The overload for ids opens the entity
 * for write and hands it to the one for pointers.
 */
#include "app/services/EntityLayer.h"

#include "app/subsystems/Layers.h"
#include "base/entity/DbEntity.h"
#include "base/layerkeys/LayerKeys.h"
#include "base/units/DwgSetup.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"

namespace {

ZelLayerOverrides overridesFor(XoDbDatabase* database, const ZelRmCString& style, const ZelRmCStringArray& values) {
    ZelLayerOverrides overrides;
    Zel::ensureLayerKeyStyles(database);  // this can change the drawing's style
    if (!style.equalsNoCase(Zel::setupValues(database).layerKeyStyle.c_str()))
        return overrides;
    ZelRmCStringArray fields;
    layerNameFields(database, style, fields);
    // With a different count the positions prove nothing, so the map stays empty.
    if (fields.length() == values.length())
        for (size_t i = 0; i < fields.size(); ++i)
            overrides[fields[i]] = layerNameFieldValue(database, style, fields[i], values[i]);
    return overrides;
}

}  // namespace

void Zelu::parseLayerKeySpec(const ZelRmCString& spec, ZelRmCString& key, ZelRmCStringArray& overrides) {
    if (spec.isEmpty())
        return;
    size_t end = spec.find(L':');
    key = spec.substr(0, end);
    // "WALL:A,,New" gives the key WALL and the values "A", "" and "New". "WALL:" gives one empty
    // value, "WALL" none.
    while (end != std::wstring::npos) {
        const size_t begin = end + 1;
        end = spec.find(L',', begin);
        overrides.append(ZelRmCString(spec.substr(begin, end == std::wstring::npos ? end : end - begin)));
    }
}

void Zelu::setEntityLayer(XoDbEntity* entity, const ZelRmCString& layerKeyStyle, const ZelRmCString& key,
                          const ZelRmCStringArray& overrides) {
    if (!entity)
        return;
    XoDbDatabase* const database = entity->database() ? entity->database() : xodbWorkingDatabase();
    if (overrides.isEmpty()) {
        Zel::applyLayerKey(*entity, key.c_str(), database);
        return;
    }
    const ZelLayerOverrides wanted = overridesFor(database, layerKeyStyle, overrides);
    const auto* const own = xoCast<ZelDbEntity>(entity);
    // Without overrides, an empty key is passed on as it is.
    Zel::applyLayerKey(*entity, key.isEmpty() && own ? own->layerKeyName() : key.c_str(), database, &wanted);
}

void Zelu::setEntityLayer(XoDbObjectId entity, const ZelRmCString& layerKeyStyle, const ZelRmCString& key,
                          const ZelRmCStringArray& overrides) {
    if (const XoDbOpened<XoDbEntity> opened(entity, XoDb::OpenMode::ForWrite); opened)
        setEntityLayer(opened.get(), layerKeyStyle, key, overrides);
}
