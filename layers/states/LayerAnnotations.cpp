/*
 * Keeps a layer's standard and its description override in the layer's extended data, and derives
 * either of them from the layer name and a list of standards. Reading goes through storedTexts and
 * writing through storeTexts, so these two fix the layout: first the name of the standard, then
 * the description if there is one. Standards supplies the list to each lookup.
 * setLayerStandardXData joins the parts: it compares the record with what is wanted and with the
 * composed description before it decides whether to write.
 */
#include "layers/states/LayerAnnotations.h"

#include "host/db/ExtendedData.h"
#include "host/db/filing/DxfCodes.h"
#include "host/db/tables/SymbolTables.h"
#include "layers/LayerTexts.h"
#include "layers/standards/NameParse.h"
#include "layers/standards/StandardsList.h"
#include "layers/states/ScopedUpgrade.h"
#include "util/documents/DocLockWrite.h"

using Volo::ErrorStatus;

namespace {

constexpr const wchar_t* kApplication = L"XoZelLayerStandard";
namespace ExtendedData = XoDbDxfCode::ExtendedData;

// The caller's list, or else one that is loaded for the length of the call.
class Standards {
public:
    Standards(XoDbDatabase* database, const XoZelUkLayerStandardsList* list)
        : m_loaded(list ? nullptr : std::make_unique<XoZelUkLayerStandardsList>(database)),
          m_list(list ? list : m_loaded.get()) {}
    const XoZelUkLayerStandardsList* get() const { return m_list; }
    const XoZelUkLayerStandardsList* operator->() const { return m_list; }

private:
    // Must stay declared before m_list, whose initialiser reads it. A list loaded here dies with
    // this object, and pointers to its standards die with it.
    std::unique_ptr<XoZelUkLayerStandardsList> m_loaded;
    const XoZelUkLayerStandardsList* m_list;
};

// Returns the name of the standard and then the description, as far as the layer records them.
ZelRmCStringArray storedTexts(const XoDbLayerTableRecord& layer) {
    const XoResbufPtr data(layer.extendedData(kApplication));
    ZelRmCStringArray texts;
    // The first item names the application, so the texts start at the second. Reading stops at the
    // first item that is not a text.
    for (const resbuf* item = data ? data->next : nullptr; item && item->type == ExtendedData::Text; item = item->next)
        texts.append(item->text);
    return texts;
}

ErrorStatus storeTexts(XoDbLayerTableRecord& layer, const ZelRmCStringArray& texts) {
    // With no texts the list holds the application item alone. storedTexts then finds nothing, and
    // the layer counts as having no record.
    const XoResbufPtr data(xoutBuildList(ExtendedData::Application, kApplication, 0));
    resbuf* last = data.get();
    for (const ZelRmCString& text : texts)
        last = last->next = xoutBuildList(ExtendedData::Text, text.c_str(), 0);

    ZelDocLockWrite access(layer.database());
    access.lock(true);  // The lock reports its own failure.
    const ZelScopedUpgrade writable(layer);
    // The application name is registered in the layer's own drawing before data is attached under
    // it. If the upgrade or the registration fails, the old data stays and that status is
    // returned.
    const ErrorStatus status = writable ? xodbRegApp(kApplication, layer.database()) : writable.status();
    return status == ErrorStatus::Ok ? layer.setExtendedData(data.get()) : status;
}

ZelRmCString describe(const XoZelUkLayerStandard& standard, const XoZelUkLayerNameParse& parse) {
    const ZelRmCStringArray values = parse.valuesByPosition();
    std::wstring description;
    // A field without text drops its lead as well, so no separator is left hanging.
    const auto append = [&](const ZelRmCString& lead, int fieldIndex) {
        const XoZelUkLayerDescriptiveField* const field = standard.getDescriptiveField(fieldIndex);
        const ZelRmCString text = field ? field->describe(values, XoZelUkLayerNameParse::kMaxComponents) : L"";
        if (!text.isEmpty())
            description += lead + text;
    };
    const DescriptionSpecification& specification = standard.getSpecification();
    for (int entry = 0; entry < specification.getCount(); ++entry)
        append(specification.getText(entry), specification.getCode(entry));
    // Without a specification the fields are joined in order. The texts "Wall", "" and "Fire" give
    // "Wall, Fire", because the empty one adds neither text nor comma.
    if (specification.getCount() == 0)
        for (int field = 0; field < parse.getCount(); ++field)
            append(description.empty() ? L"" : L", ", field);
    return description;
}

}  // namespace

ErrorStatus getLayerStandardName(XoDbDatabase* database, const XoDbLayerTableRecord& layer, ZelRmCString& standardName,
                                 const XoZelUkLayerStandardsList* list) {
    standardName.clear();
    const ZelRmCStringArray texts = storedTexts(layer);
    // Leaves before Standards is built, so a layer without a record causes no loading.
    if (texts.isEmpty())
        return ErrorStatus::KeyNotFound;
    // The text for "no standard" is accepted even if the list has no standard of that name.
    if (Standards(database, list)->find(texts[0]) || texts[0].equalsNoCase(zelText(ZelLayerText::kNoStandard)))
        standardName = texts[0];
    return ErrorStatus::Ok;
}

ErrorStatus getLayerDescriptionXData(const XoDbLayerTableRecord& layer, ZelRmCString& description) {
    const ZelRmCStringArray texts = storedTexts(layer);
    description = texts.length() > 1 ? texts[1] : ZelRmCString();
    return ErrorStatus::Ok;
}

ErrorStatus findLayerStandardForName(XoDbDatabase* database, const ZelRmCString& layerName, ZelRmCString& standardName,
                                     const XoZelUkLayerStandardsList* list) {
    const Standards standards(database, list);
    int index = 0;
    while (index < standards->getCount() && !XoZelUkLayerNameParse(standards->getAt(index), layerName).isMatched())
        ++index;
    standardName = index < standards->getCount() ? standards->getNameAt(index) : ZelRmCString();
    return ErrorStatus::Ok;
}

ErrorStatus composeLayerDescription(XoDbDatabase* database, const ZelRmCString& layerName,
                                    const ZelRmCString& standardName, ZelRmCString& description,
                                    const XoZelUkLayerStandardsList* list) {
    if (standardName.isEmpty()) {
        description = layerName;
        return ErrorStatus::Ok;
    }
    const Standards standards(database, list);
    const XoZelUkLayerStandard* const standard = standards->find(standardName);
    const XoZelUkLayerNameParse parse(standard, layerName);
    description = standard && parse.isMatched() ? describe(*standard, parse) : layerName;
    return ErrorStatus::Ok;
}

ErrorStatus setLayerStandardXData(XoDbLayerTableRecord* layer, const ZelRmCString& standardName,
                                  const wchar_t* description, const XoZelUkLayerStandardsList* list) {
    if (!layer)
        return ErrorStatus::MissingArgument;
    const Standards standards(layer->database(), list);
    ZelRmCString storedStandard, stored, wanted = description;
    // Both statuses can be ignored: without a record the two texts are empty, which compares as
    // "no standard, no override".
    getLayerStandardName(layer->database(), *layer, storedStandard, standards.get());
    getLayerDescriptionXData(*layer, stored);
    if (storedStandard.equalsNoCase(standardName)) {
        // If "Old" is stored and the caller passes the composed text, `wanted` becomes empty,
        // differs from "Old", and the record is rewritten without a description. If no override is
        // stored, the same call ends at the comparison below and writes nothing.
        if (wanted != stored) {
            ZelRmCString composed;
            composeLayerDescription(layer->database(), layer->name(), standardName, composed, standards.get());
            wanted = wanted == composed ? ZelRmCString() : wanted;
        }
        if (wanted == stored)
            return ErrorStatus::Ok;
    }
    // The standard is stored even if its name is empty, because the description is recognised by
    // being the second text.
    ZelRmCStringArray texts = {standardName};
    if (!wanted.isEmpty())
        texts.append(wanted);
    return storeTexts(*layer, texts);
}

ErrorStatus clearLayerStandardXData(XoDbLayerTableRecord* layer) {
    return layer ? storeTexts(*layer, {}) : ErrorStatus::MissingArgument;
}
