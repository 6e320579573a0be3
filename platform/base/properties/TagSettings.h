// How a schedule tag was placed, so that further tags can be placed like it.
#pragma once

#include "base/data/Override.h"
#include "system/text/Text.h"

class ZelDbEntity;

namespace ZelLeaderType {
enum : int32_t { kNone = 0, kStraight = 1, kSpline = 2 };
}

struct ZelTagSettings {
    bool constrained = false, rotatesWithObject = false;
    int32_t leaderType = ZelLeaderType::kNone;
    ZelRmCString dimstyleName = {};
    int32_t textStyleMode = 0, textRotationMode = 0;
    XoGeScale3d scale = {};
    double dimensionScale = 1;
    int8_t flagA = 0, flagB = 0;  // these three belong to the tool that placed the tag
    int32_t valueC = 0;

    Volo::ErrorStatus apply(ZelDbEntity& tag) const;  // the tag is open for write
    // Returns KeyNotFound if the tag has none. The scale is the present one, because the tag can have been scaled
    // since.
    Volo::ErrorStatus read(const ZelDbEntity& tag);
};

// Keeps the settings in the tag.
class ZelOverrideTagSettings : public ZelOverride {
    XO_CLASS(ZelOverrideTagSettings)

public:
    ZelTagSettings settings;

    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;
};
