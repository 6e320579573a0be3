// The values that the prompts of both families ask for, with their limits. Each family wraps them in its own classes.
//
// `askFor` asks until the value is within the limits. With a default, Enter accepts that, even if it is outside the
// range.
#pragma once

#include "base/geometry/Constants.h"
#include "host/ge/PointsAndVectors.h"
#include "ui/prompts/Question.h"

// The modes for distances and numbers. Any other number means Any. AtLeast and AtMost only work if a limit is set.
namespace PromptMode {
enum : int32_t { Any = 0, NoNegative = 1, NoZero = 2, Positive = 3, InRange = 4, AtLeast = 5, AtMost = 6 };
}
namespace PromptAngleMode {  // angles have different numbers
enum : int32_t { Any = 0, NoZero = 1, InRange = 2 };
}

struct ZelUiIntInput {
    int32_t mode = PromptMode::Any, value = 0, minimum = 0, maximum = 0;

    // Prints a message if the value is out of range.
    bool checkMode() const;
    int askFor(ZelUiQuestion question, const int32_t* byDefault = nullptr);
};

struct ZelUiDoubleInput {
    double value = 0, minimum = 0, maximum = 0;
    int32_t mode = PromptMode::Any;
    int32_t units = -1, precision = -1;  // for displayed numbers; -1 means the drawing's settings
    double baseMinimum = -ZelGe::noDistance, baseMaximum = ZelGe::noDistance;
    bool hasBaseRange = false;  // checked in every mode
    std::optional<double> limit;

    void setRange(double from, double to) {
        minimum = from;
        maximum = to;
    }
    void setBaseRange(double from, double to) {
        baseMinimum = from;
        baseMaximum = to;
    }
    void enableBaseRange(bool on) { hasBaseRange = on; }
    bool checkMode() const;
    bool checkBaseRange() const;
    int askFor(ZelUiQuestion question, const double* byDefault = nullptr);

protected:
    int askFor(ZelUiQuestion& question, const double* byDefault, const std::wstring& defaultText, bool takesEmpty);
};

struct ZelUiBasePoint {  // start of the rubber band, and of distances and angles; UCS
    XoGePoint3d basePoint;
    bool useBasePoint = false;

    void setBasePoint(const XoGePoint3d& point) {
        basePoint = point;
        useBasePoint = true;
    }
    const XoGePoint3d* basePointUsed() const { return useBasePoint ? &basePoint : nullptr; }
};

struct ZelUiDistInput : ZelUiDoubleInput, ZelUiBasePoint {
    bool nullAllowed = false;  // accepts Enter, but `askFor` then returns Cancelled

    // If `defaultText` is empty, the message shows the number itself.
    int askFor(ZelUiQuestion question, const double* byDefault = nullptr, const std::wstring& defaultText = {});
};

struct ZelUiAngleInput : ZelUiBasePoint {
    bool nullAllowed = false;  // see ZelUiDistInput
    double value = 0, minimum = 0, maximum = 0;
    int32_t mode = PromptAngleMode::Any;
    int32_t units = -1, precision = -1;

    void setRange(double from, double to) {
        minimum = from;
        maximum = to;
    }
    bool validate() const;
    int askFor(ZelUiQuestion question, const double* byDefault = nullptr);
};

struct ZelUiPointInput : ZelUiBasePoint {
    XoGePoint3d point;
    bool dashed = false, noLimits = false, nullAllowed = false;

    int askFor(ZelUiQuestion question);  // also stores the point in "LASTPOINT"
};

struct ZelUiCornerInput {
    XoGePoint3d corner, basePoint;
    bool dashed = false, noLimits = false;

    int askFor(ZelUiQuestion question);
};

// The keyword is stored in the question's input text, and the result is Value. The caller sets `onEmpty`.
int zelAskKeyword(ZelUiQuestion question, bool takesEmpty);
// An empty answer means the default, if there is one.
int zelAskText(const wchar_t* message, const ZelRmCString* byDefault, bool allowsSpaces,
               ZelUiQuestion::Interruption interruption, ZelRmCString& value);
