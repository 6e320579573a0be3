#include "base/properties/TagSettings.h"

#include "base/blocks/BlockRef.h"

using Volo::ErrorStatus;

ZEL_CLASS_BODY(ZelOverrideTagSettings, ZelOverride, xorxMake<ZelOverrideTagSettings>)

static int settingsIndex(const ZelDbEntity& tag) {
    for (int index = 0; index < tag.overrideCount(); ++index)
        if (tag.overrideAt(index)->isKindOf(ZelOverrideTagSettings::desc()))
            return index;
    return -1;
}

ErrorStatus ZelTagSettings::apply(ZelDbEntity& tag) const {
    const int former = settingsIndex(tag);
    auto stored = std::make_unique<ZelOverrideTagSettings>();
    stored->settings = *this;
    const ErrorStatus status = tag.appendOverride(std::move(stored));
    return status == ErrorStatus::Ok && former >= 0 ? tag.removeOverrideAt(former) : status;
}

ErrorStatus ZelTagSettings::read(const ZelDbEntity& tag) {
    const auto* const stored = xoCast<ZelOverrideTagSettings>(tag.overrideAt(settingsIndex(tag)));
    if (!stored)
        return ErrorStatus::KeyNotFound;
    *this = stored->settings;
    if (const auto* const reference = xoCast<ZelDbBlockRef>(&tag))
        scale = reference->blockRefScale();
    return ErrorStatus::Ok;
}

ErrorStatus ZelOverrideTagSettings::fileOut(XoDbDwgFiler* filer) const {
    ZelOverride::fileOut(filer);
    filer->writeBool(settings.constrained);
    filer->writeBool(settings.rotatesWithObject);
    filer->writeString(settings.dimstyleName);
    filer->writeInt8(settings.flagA);
    filer->writeInt8(settings.flagB);
    for (const int32_t number :
         {settings.leaderType, settings.textStyleMode, settings.textRotationMode, settings.valueC})
        filer->writeInt32(number);
    for (const double factor : {settings.scale.sx, settings.scale.sy, settings.scale.sz, settings.dimensionScale})
        filer->writeDouble(factor);
    return filer->status();
}

ErrorStatus ZelOverrideTagSettings::fileIn(XoDbDwgFiler* filer) {
    ZelOverride::fileIn(filer);
    filer->readBool(settings.constrained);
    filer->readBool(settings.rotatesWithObject);
    filer->readString(settings.dimstyleName);
    filer->readInt8(settings.flagA);
    filer->readInt8(settings.flagB);
    for (int32_t* const number :
         {&settings.leaderType, &settings.textStyleMode, &settings.textRotationMode, &settings.valueC})
        filer->readInt32(*number);
    for (double* const factor : {&settings.scale.sx, &settings.scale.sy, &settings.scale.sz, &settings.dimensionScale})
        filer->readDouble(*factor);
    return filer->status();
}
