// Converts a drawing to another unit of length, so that everything in it keeps its real size.
//
// The contents of block definitions are scaled, so block references are only moved. An external reference gets another
// scale instead, because the objects of its drawing stay as they are.
#pragma once

#include "base/units/Units.h"
#include "host/ap/HostServices.h"
#include "host/db/tables/Styles.h"

class XoDbDimension;
class XoDbIdMapping;

class ZelUnitConversion {
public:
    ZelUnitConversion(int from, int to, XoDbDatabase* db);
    ~ZelUnitConversion() { end(); }
    ZelUnitConversion(const ZelUnitConversion&) = delete;
    ZelUnitConversion& operator=(const ZelUnitConversion&) = delete;

    double factor() const { return m_factor; }  // the new length of an old length 1

    // Scales everything that can be scaled, also on locked layers, and returns the first failure. `text` is shown with
    // the progress.
    Volo::ErrorStatus run(const ZelRmCString& text);
    // Scales only what was copied from another drawing. Entities count only if they are primary or belong to blocks
    // that were copied too.
    Volo::ErrorStatus runOnCopies(const XoDbIdMapping& copies);
    // Lets these copies keep their numbers. Their blocks get the new unit, so that the host doesn't scale them either.
    void relabelCopies(const XoDbIdMapping& copies);
    // Prints the text, a format, with the number of objects that were scaled in the model and on the sheets.
    void finish(const ZelRmCString& text) const;
    // Scales the views so that they show the same parts as before. Returns false if one of them cannot be changed.
    bool keepViews(const ZelRmCString& text);
    void end() { m_progress->stop(); }

    void refresh() const;  // Sets the tolerances, and the host's insertion unit if the user wants that.

private:
    void scaleBlock(XoDbObjectId id);
    Volo::ErrorStatus scaleEntity(XoDbObjectId id);
    void scaleDefinition(XoDbObjectId id);
    void scaleStyle(XoDbObjectId id);
    void changeBlockUnit(XoDbObjectId id, double factor, int unit);
    void convertToDrawingUnit(XoDbObjectId block);
    void scaleSettings();
    void note(Volo::ErrorStatus status);

    int m_from, m_to, m_count = 0;
    double m_factor;
    XoGeMatrix3d m_scaling;
    XoDbDatabase* m_database;
    std::unique_ptr<XoApProgressMeter> m_progress = xodbHostApplicationServices()->newProgressMeter();
    Volo::ErrorStatus m_firstFailure = Volo::ErrorStatus::Ok;
};

namespace Zel {

XoDbDimensionData scaledSizes(XoDbDimensionData data, double factor);
// Scales the sizes that a dimension has in place of those of its style. The host's transformations keep them.
void scaleOwnSizes(XoDbDimension& dimension, double factor);

// Converts what was copied from a drawing in another unit, so that it keeps its real size, unless the user wants
// inserted objects to keep their numbers. A reference edit converts its copies itself. Called whenever the host has
// copied objects (see XoDbEventSink::deepCloneEnded).
void convertCopies(const XoDbIdMapping& copies);

}  // namespace Zel

// Records the lengths in text and dimension styles before the user chooses a unit, and converts them if the user wants
// that.
class ZelUnitValueRecorder {
public:
    explicit ZelUnitValueRecorder(XoDbDatabase* db);
    void convert(int from, int to) const;

private:
    XoDbDatabase* m_database;
    double m_rowIncrement;
    std::vector<std::pair<XoDbObjectId, double>> m_textSizes;
    std::vector<std::pair<XoDbObjectId, XoDbDimensionData>> m_dimensions;
};
