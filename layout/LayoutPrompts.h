// The questions and steps that the commands of layout curves, grids and grid volumes share.
// A question returns nothing if the user cancels it.
#pragma once

#include <array>
#include <optional>

#include "base/app/Messages.h"
#include "base/data/ObjectPtr.h"
#include "base/layout/LayoutAxis.h"
#include "host/ed/CommandStack.h"
#include "host/ge/PointsAndVectors.h"
#include "ui/cmd/keywords/KeywordTexts.h"

namespace ZelLayout {

constexpr int32_t kModal = XoEdCommandFlag::Modal, kCreates = XoEdCommandFlag::CreatesObject,
                  kPickfirst = XoEdCommandFlag::UsePickfirst, kRedraw = XoEdCommandFlag::Redraw;

// Converts to the unit of the working drawing.
double fromInches(double inches);
// The default of most lengths: ten feet.
double defaultLength();

// The rubber band starts at `from`, which is a world point.
using RubberBand = std::optional<XoGePoint3d>;
std::optional<double> askSize(int32_t message, double byDefault, const RubberBand& from = {});   // above 0
std::optional<double> askOffset(int32_t message, double byDefault = 0);                          // 0 or more
std::optional<double> askSweep(int32_t message, double byDefault, const RubberBand& from = {});  // an angle above 0
std::optional<double> askAngularOffset(int32_t message);
std::optional<int32_t> askCount(int32_t message, int32_t byDefault);  // 1 or more

struct ModeQuestion {
    int32_t message;
    std::array<ZelKeywordTexts, 3> keywords;  // in the order of ZelLayoutMode
};
// Enter chooses the manual mode.
std::optional<ZelLayoutMode> askMode(const ModeQuestion& question);

// Leaves out objects on locked layers. Returns no ids if the user cancels.
XoDbObjectIdArray selectObjects(int32_t message, XoRxClass* objectClass);
enum class LockedLayers { Allowed, Refused };
// Returns the null id if the user cancels.
XoDbObjectId selectObject(int32_t message, XoRxClass* objectClass, LockedLayers locked);
// Unlike selectObject, this ignores what was selected before the command.
XoDbObjectId pickObject(int32_t message, XoRxClass* objectClass);

// Asks the command group of the class to show the properties of the objects.
void requestProperties(XoRxClass* objectClass, const XoDbObjectIdArray& ids);
// Opens the properties palette and selects the objects for it. Returns false if they cannot be selected.
bool showInPalette(const XoDbObjectIdArray& ids);

// Calls `change` with each object open for write. If the object cannot be opened or `change` returns a failure, the
// status is reported and that object stays as it was.
template <class Object, class Change>
void changeEach(const XoDbObjectIdArray& ids, const Change& change) {
    for (const XoDbObjectId id : ids) {
        ZelObjExPtr<Object> object(id, XoDb::OpenMode::ForWrite);
        const Volo::ErrorStatus status = object ? change(*object) : object.status();
        if (object && status != Volo::ErrorStatus::Ok)
            object.detach()->cancel();
        zelBaseReportStatus(status);
    }
}

}  // namespace ZelLayout
