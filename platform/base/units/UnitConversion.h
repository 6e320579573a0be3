// Gives a drawing another unit of length: everything in it keeps its real size.
//
// Block definitions are scaled themselves, so references to them only move. References to other drawings, whose objects
// stay as they are, change their scale.
#pragma once

#include "base/units/Units.h"
#include "host/ap/HostServices.h"
#include "host/db/tables/Styles.h"

struct XoDbViewData;

class ZelUnitConversion {
public:
    ZelUnitConversion(int from, int to, XoDbDatabase* db);
    ~ZelUnitConversion() { end(); }
    ZelUnitConversion(const ZelUnitConversion&) = delete;
    ZelUnitConversion& operator=(const ZelUnitConversion&) = delete;

    double factor() const { return m_factor; }  // from old to new lengths

    // Scales all that can be scaled, also on locked layers, and answers the first failure. The text stands beside the
    // progress.
    Volo::ErrorStatus run(const ZelRmCString& text);
    void finish(const ZelRmCString& text) const;  // a format, printed with the number of objects
    // Makes the model's views show the same parts as before. False when one of them can't be changed.
    bool keepViews(const ZelRmCString& text);
    void end() { m_progress->stop(); }

    void refresh() const;  // what follows the unit: tolerances, and the host's insertion unit if the user wants that

private:
    void scaleBlock(XoDbObjectId id);
    void scaleEntity(XoDbObjectId id);
    void scaleSettings();
    XoDbViewData scaled(XoDbViewData view) const;
    void note(Volo::ErrorStatus status);

    int m_from, m_to, m_count = 0;
    double m_factor;
    XoGeMatrix3d m_scaling;
    XoDbDatabase* m_database;
    std::unique_ptr<XoApProgressMeter> m_progress = xodbHostApplicationServices()->newProgressMeter();
    Volo::ErrorStatus m_firstFailure = Volo::ErrorStatus::Ok;
};

// The lengths that text and dimension styles give. They are recorded before the user chooses a unit, and converted when
// he wants that.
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
