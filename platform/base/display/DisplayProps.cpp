/*
 * Stores a look for each component marker and finds out which display properties apply to an
 * object. The candidates are gathered as levels, lowest first, and the last one that has
 * properties wins as a whole: looks of different levels are not mixed. A representation then opens
 * the winner and calls applyTo for each item it has collected. The properties name their
 * representation, and their owner is what a level refers to.
 */
#include "base/display/DisplayProps.h"

#include "base/app/Messages.h"
#include "base/display/DisplayObjects.h"
#include "base/entity/DbEntity.h"
#include "host/db/Opened.h"

using Volo::ErrorStatus;

ZEL_DB_CLASS_BODY(ZelDbDispProps, ZelDbObject, xorxMake<ZelDbDispProps>, L"ZEL_DISP_PROPS")

namespace {

constexpr int16_t kPropsVersion = 1;
enum Text : int32_t { kDefaultLevel = 13620, kStyleLevel = 13621, kObjectLevel = 13622 };

ZelRmCString text(Text number) {
    return Zel::loadText(L"ZelBase80", number);
}

// readLook must read the same fields in the same order. Another field needs a higher
// kPropsVersion.
void writeLook(XoDbDwgFiler& filer, const ZelDispItem::Look& look) {
    filer.writeBool(look.isShown);
    filer.writeHardPointerId(look.layer);
    filer.writeColor(look.color);
    filer.writeHardPointerId(look.linetype);
    filer.writeDouble(look.linetypeScale);
    filer.writeInt32(look.lineweight);
}

void readLook(XoDbDwgFiler& filer, ZelDispItem::Look& look) {
    filer.readBool(look.isShown);
    filer.readHardPointerId(look.layer);
    filer.readColor(look.color);
    filer.readHardPointerId(look.linetype);
    filer.readDouble(look.linetypeScale);
    filer.readInt32(look.lineweight);
}

}  // namespace

// The properties are not yet in a drawing when preparedDisplayProps calls this, so they get it as
// an argument.
void ZelDbDispProps::initFromDatabase(XoDbDatabase*) {}

// A default look can also mean that nothing is stored for the component. applyTo makes that
// distinction, this doesn't.
ZelDispItem::Look ZelDbDispProps::look(int64_t component) const {
    const auto found = m_looks.find(component);
    return found == m_looks.end() ? ZelDispItem::Look() : found->second;
}

ErrorStatus ZelDbDispProps::setLook(int64_t component, const ZelDispItem::Look& look) {
    const ErrorStatus status = assertWritable();
    // Replaces the whole look. To change one field, the caller must start from a complete look.
    if (status == ErrorStatus::Ok)
        m_looks[component] = look;
    return status;
}

void ZelDbDispProps::applyTo(ZelDispItem& item) const {
    // With looks for markers 1 and 2, an item with marker 3 stays as its object made it.
    if (const auto found = m_looks.find(item.marker()); found != m_looks.end())
        item.look() = found->second;
}

ErrorStatus ZelDbDispProps::fileOut(XoDbDwgFiler* filer) const {
    ZelDbObject::fileOut(filer);
    ZelClassVersion::write(filer, kPropsVersion);
    filer->writeSoftPointerId(m_representation);
    filer->writeCount(m_looks.size());
    for (const auto& [component, look] : m_looks) {
        filer->writeInt64(component);
        writeLook(*filer, look);
    }
    return filer->status();
}

ErrorStatus ZelDbDispProps::fileIn(XoDbDwgFiler* filer) {
    int16_t version = 0;
    ZelDbObject::fileIn(filer);
    if (const ErrorStatus status = ZelClassVersion::read(filer, version, kPropsVersion); status != ErrorStatus::Ok)
        return status;
    size_t count = 0;
    filer->readSoftPointerId(m_representation);
    filer->readCount(count);
    // The object may already hold looks when it is read. Those of components that the filer
    // doesn't deliver must not survive.
    m_looks.clear();
    for (size_t i = 0; i < count; ++i) {
        int64_t component = 0;
        filer->readInt64(component);
        readLook(*filer, m_looks[component]);
    }
    return filer->status();
}

// --- Levels ---

ZelDisplayLevel ZelDisplayLevel::ofStyle(Number level, XoDbObjectId style, XoDbObjectId representation) {
    const XoDbOpened<ZelDbStyle> opened(style);
    // A style that cannot be opened gives the same null as one without properties, so the level is
    // listed but has no effect.
    return {level, style, opened ? opened->appearance().displayPropsFor(representation) : XoDbObjectId()};
}

ZelRmCString ZelDisplayLevel::displayName() const {
    if (level == kDefaults)
        return text(kDefaultLevel);
    if (level == kObject)
        return text(kObjectLevel);
    // Both kStyle and kDefinition get here and are described by the class and the name of their
    // owner.
    const XoDbOpened<ZelDbStyle> style(owner);
    if (!style)
        return {};
    return xoFormat(text(kStyleLevel), Zel::displayName(style->isA()), style->displayName());
}

XoArray<ZelDisplayLevel> Zel::displayLevels(const XoDbObject& object, const ZelDbDispRep& representation) {
    XoArray<ZelDisplayLevel> levels;
    if (const auto* entity = xoCast<ZelDbEntity>(&object)) {
        entity->displayLevels(representation, levels);
    } else if (const auto* style = xoCast<ZelDbStyle>(&object)) {
        // A style asked about itself stands at kObject, not at kStyle, with only the defaults
        // below it.
        levels.append({ZelDisplayLevel::kDefaults, representation.id(), representation.defaultPropsId()});
        levels.append(
            {ZelDisplayLevel::kObject, style->id(), style->appearance().displayPropsFor(representation.id())});
    }
    return levels;
}

XoDbObjectId Zel::effectiveDisplayProps(const XoDbObject& object, const ZelDbDispRep& representation) {
    XoDbObjectId properties;
    // Relies on the order, lowest first. If levels 1 and 4 have properties and level 2 has none,
    // those of level 4 remain. If no level has any, the result is null.
    for (const ZelDisplayLevel& level : displayLevels(object, representation))
        if (!level.properties.isNull())
            properties = level.properties;
    return properties;
}
