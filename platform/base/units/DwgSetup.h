// The product's settings for a drawing: its units, its scale and the source of its layers. They are added to the
// drawing with the first object of the product; until then, the defaults apply.
#pragma once

#include <array>

#include "base/data/DbObject.h"
#include "base/units/Units.h"

// The host's formats for distances that the product uses.
namespace ZelDistanceFormat {
enum : int32_t { kDecimal = 2, kArchitectural = 4, kFractional = 5 };
}

struct ZelDwgSetupValues {
    struct Quantity {
        int32_t unit = Zel::kNoUnit;  // kNoUnit: the drawing's unit squared or cubed, without suffix
        int32_t precision = 2;
        ZelRmCString suffix;
        bool operator==(const Quantity&) const = default;
    };
    int32_t linearUnit = Zel::kMillimetre;
    int32_t displayFormat = ZelDistanceFormat::kDecimal;  // the host shows lengths in this form
    int32_t precision = 4, anglePrecision = 2;
    Quantity area, volume;

    double scaleValue = 100;        // 100 stands for a scale of 1:100; follows CANNOSCALE
    double annotationHeight = 2.5;  // on paper, see Zel::paperUnit
    bool scaleObjects = true;       // converts inserted objects to the drawing's unit
    bool insertionUnitsFollow = true;
    bool hostWithoutExtension = false;  // the product's extension of the host was missing when units were chosen

    ZelRmCString layerKeyStyle, layerKeyFile;
    bool autoImport = true;
    int64_t layerKeyFileTime = 0;  // when it was last imported, in 100 ns since 1601

    std::array<uint16_t, 4> version = {};  // of the product that saved the drawing
    int16_t versionCode = 8;               // the same as one number, see ZelDatabaseDataZelBase::KWPDwgVersion

    bool operator==(const ZelDwgSetupValues&) const = default;
};

class ZelDbDwgSetup : public ZelDbDictRecord {
    XO_CLASS(ZelDbDwgSetup)

public:
    const ZelDwgSetupValues& values() const { return m_values; }
    Volo::ErrorStatus setValues(const ZelDwgSetupValues& values);
    // Sets the defaults for the drawing's insertion unit, with the form in which it shows lengths.
    void initFromDatabase(const XoDbDatabase* db);
    // Makes the host show lengths in the form that is stored here. `setValues` does this, too.
    void showLengthsInForm() const;

    // Convert an area or a volume from drawing units to the unit in which it is shown. `suffix` gets the text that
    // follows the number.
    double convertArea(double value, ZelRmCString* suffix = nullptr) const;
    double convertVolume(double value, ZelRmCString* suffix = nullptr) const;

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    ZelDwgSetupValues m_values;
};

namespace Zel {

XoDbObjectId setupId(XoDbDatabase* db, bool create = false);  // null if there is none and `create` is false
std::unique_ptr<ZelDbDwgSetup> defaultSetup(const XoDbDatabase* db);
ZelDwgSetupValues setupValues(XoDbDatabase* db);  // the defaults if it has no set-up
// Gives a new drawing, into which objects of the source were written, the unit of the source. Without a set-up it would
// be taken to be in its insertion unit, which can be another one.
void handOverUnit(XoDbDatabase* source, XoDbDatabase* written);

// Sizes on paper, such as the heights of texts, are in inches in imperial drawings and in millimetres in all others.
int paperUnit(int drawingUnit);
// Returns the scale at which new objects are drawn: 100 stands for 1:100. A viewport has its own, and a sheet is 1:1.
double dimensionScale(XoDbDatabase* db);
Volo::ErrorStatus followAnnotationScale(XoDbDatabase* db);  // stores CANNOSCALE in the set-up after it has changed
// Converts a size on paper to the length in drawing units that has this size when it is printed at `dimensionScale`.
double paperToDrawing(double size, XoDbDatabase* db);
// Returns the factor by which a tag of height 1 is enlarged, for the given unit. kNoUnit means the drawing's unit.
double tagScale(XoDbDatabase* db, int unit);

bool isProductDrawing(const XoDbDatabase* db);  // whether it contains objects of the product
void updateDatabase(XoDbDatabase* db);          // raises the version of an older drawing
void setUpDatabase(XoDbDatabase* db);           // prepares a drawing that has just been opened

}  // namespace Zel
