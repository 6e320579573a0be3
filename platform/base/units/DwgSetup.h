// How the product works in a drawing: its units, its scale, where layers come from. A drawing gets one with its first
// product object; readers of plain drawings take defaultSetup.
#pragma once

#include <array>

#include "base/data/DbObject.h"
#include "base/units/Units.h"

struct ZelDwgSetupValues {
    struct Quantity {
        int32_t unit = Zel::kNoUnit;  // none: the square or cube of the drawing's unit, without suffix
        int32_t precision = 2;
        ZelRmCString suffix;
        bool operator==(const Quantity&) const = default;
    };
    int32_t linearUnit = Zel::kMillimetre;
    int32_t displayFormat = 2;  // as the host's formats of distances
    int32_t precision = 4, anglePrecision = 2;
    Quantity area, volume;

    double scaleValue = 100;        // drawing lengths for one on paper
    double annotationHeight = 2.5;  // on paper, in drawing units
    bool scaleObjects = true;       // inserted ones, to the drawing's unit
    bool insertionUnitsFollow = true;
    bool hostWithoutExtension = false;  // the product's extension of the host was missing when units were chosen

    ZelRmCString layerKeyStyle, layerKeyFile;
    bool autoImport = true;
    int64_t layerKeyFileTime = 0;  // when it was last imported, in 100 ns since 1601

    std::array<uint16_t, 4> version = {};  // of the product that saved the drawing
    int16_t versionCode = 8;               // the same as one number: see ZelDatabaseDataZelBase::KWPDwgVersion

    bool operator==(const ZelDwgSetupValues&) const = default;
};

class ZelDbDwgSetup : public ZelDbDictRecord {
    XO_CLASS(ZelDbDwgSetup)

public:
    const ZelDwgSetupValues& values() const { return m_values; }
    Volo::ErrorStatus setValues(const ZelDwgSetupValues& values);
    void initFromDatabase(const XoDbDatabase* db);  // what suits its measurement

    // An area or a volume in drawing units as the set-up shows it; `suffix` gets what stands behind it.
    double convertArea(double value, ZelRmCString* suffix = nullptr) const;
    double convertVolume(double value, ZelRmCString* suffix = nullptr) const;

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    ZelDwgSetupValues m_values;
};

namespace Zel {

XoDbObjectId setupId(XoDbDatabase* db, bool create = false);  // null for a plain drawing unless it is made
std::unique_ptr<ZelDbDwgSetup> defaultSetup(const XoDbDatabase* db);
ZelDwgSetupValues setupValues(XoDbDatabase* db);  // of its set-up, else the defaults

// By how much a tag of height 1 is drawn larger, in that unit; 0 is the drawing's.
double tagScale(XoDbDatabase* db, int unit);
double dimensionScale(XoDbDatabase* db);

bool isProductDrawing(const XoDbDatabase* db);   // holds objects of the product
void updateDatabase(XoDbDatabase* db, int = 1);  // raises the version of an older drawing
void setUpDatabase(XoDbDatabase* db, int = 1);   // what opening does, for a drawing without document

}  // namespace Zel
