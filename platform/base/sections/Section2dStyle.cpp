/*
 * Keeps the settings of a 2D section style: the list of rules that assign lines to components, and
 * two switches for hidden lines and object properties. setComponents replaces the list as a whole,
 * and fileOut and fileIn carry all three settings in the same order.
 */
#include "base/sections/Section2dStyle.h"

#include "base/sections/Section2dResult.h"
#include "base/sections/SectionFiling.h"

using Volo::ErrorStatus;

ZEL_DB_CLASS_BODY(ZelDbSection2dStyle, ZelDbStyle, xorxMake<ZelDbSection2dStyle>, L"ZEL_2D_SECTION_STYLE")
ZEL_CLASS_BODY(ZelDbSection2dStyleDictionary, ZelDbDefDictionary, xorxMake<ZelDbSection2dStyleDictionary>)

ZelDbSection2dStyleDictionary::ZelDbSection2dStyleDictionary(XoDbDatabase* db)
    : ZelDbDefDictionary(ZelDbSection2dStyle::kDictionary, ZelDbSection2dStyle::desc(), db) {}

ErrorStatus ZelDbSection2dStyle::setComponents(const std::vector<Component>& components) {
    // One number below 1 rejects the whole list and leaves the old one in place. An empty list is
    // accepted. The order is kept because the first rule that matches is the one used.
    const bool areNumbered =
        std::all_of(components.begin(), components.end(), [](const Component& one) { return one.number >= 1; });
    return areNumbered ? assign(m_components, components) : ErrorStatus::InvalidInput;
}

ErrorStatus ZelDbSection2dStyle::fileOut(XoDbDwgFiler* filer) const {
    ZelDbStyle::fileOut(filer);
    ZelClassVersion::write(filer, 1);
    filer->writeBool(m_showsHidden);
    filer->writeBool(m_keepsObjectProperties);
    return Zel::writeList(*filer, m_components, [&](const Component& component) {
        // The flags are filed as a signed number, and fileIn casts them back with the same bits.
        filer->writeInt32(static_cast<int32_t>(component.flags));
        filer->writeColor(component.keyColor);
        filer->writeInt16(component.number);
    });
}

// Reads the fields in the order in which fileOut writes them. A version that cannot be read ends
// the method before any setting of this class is changed.
ErrorStatus ZelDbSection2dStyle::fileIn(XoDbDwgFiler* filer) {
    int16_t version = 0;
    ZelDbStyle::fileIn(filer);
    if (const ErrorStatus status = ZelClassVersion::read(filer, version, 1); status != ErrorStatus::Ok)
        return status;
    filer->readBool(m_showsHidden);
    filer->readBool(m_keepsObjectProperties);
    return Zel::readList(*filer, m_components, [&](Component& component) {
        int32_t flags = 0;
        filer->readInt32(flags);
        component.flags = static_cast<uint32_t>(flags);
        filer->readColor(component.keyColor);
        filer->readInt16(component.number);
    });
}
