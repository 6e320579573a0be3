// What the value prompts of both families ask for, with its limits: each family gives these a face of its own.
//
// `askFor` asks until the value holds. With a default Enter takes it, even when it lies outside the range.
#pragma once

#include "base/geometry/Constants.h"
#include "host/ge/PointsAndVectors.h"
#include "ui/prompts/Question.h"

// Of distances and numbers. Others mean Any; AtLeast and AtMost only hold where a limit was set.
namespace PromptMode {
enum : int32_t { Any = 0, NoNegative = 1, NoZero = 2, Positive = 3, InRange = 4, AtLeast = 5, AtMost = 6 };
}
namespace PromptAngleMode {  // angles number theirs otherwise
enum : int32_t { Any = 0, NoZero = 1, InRange = 2 };
}

struct ZelUiIntInput {
    int32_t mode = PromptMode::Any, value = 0, minimum = 0, maximum = 0;

    // Both checks tell the user what is wrong.
    bool checkMode() const;
    int askFor(ZelUiQuestion question, const int32_t* byDefault = nullptr);
};

struct ZelUiDoubleInput {
    double value = 0, minimum = 0, maximum = 0;
    int32_t mode = PromptMode::Any;
    int32_t units = -1, precision = -1;  // of the numbers shown; -1: as the drawing has them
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

struct ZelUiBasePoint {  // of the rubber band, and where distances and angles begin; UCS
    XoGePoint3d basePoint;
    bool useBasePoint = false;

    void setBasePoint(const XoGePoint3d& point) {
        basePoint = point;
        useBasePoint = true;
    }
    const XoGePoint3d* basePointUsed() const { return useBasePoint ? &basePoint : nullptr; }
};

struct ZelUiDistInput : ZelUiDoubleInput, ZelUiBasePoint {
    bool nullAllowed = false;  // Enter then ends the question; the answer is 0 all the same

    // An empty text for the default shows the number itself.
    int askFor(ZelUiQuestion question, const double* byDefault = nullptr, const std::wstring& defaultText = {});
};

struct ZelUiAngleInput : ZelUiBasePoint {
    bool nullAllowed = false;  // as for distances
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

    int askFor(ZelUiQuestion question);  // the point becomes "LASTPOINT"
};

struct ZelUiCornerInput {
    XoGePoint3d corner, basePoint;
    bool dashed = false, noLimits = false;

    int askFor(ZelUiQuestion question);
};

// The keyword goes into the question's input text, and is its answer: a Value. `onEmpty` is the question's own.
int zelAskKeyword(ZelUiQuestion question, bool takesEmpty);
// An empty answer takes the default, if there is one.
int zelAskText(const wchar_t* message, const ZelRmCString* byDefault, bool allowsSpaces,
               ZelUiQuestion::Interruption interruption, ZelRmCString& value);
