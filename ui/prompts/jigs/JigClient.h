// What a jig asks while the cursor moves: the prompt that owns it answers, or hands the questions on to its client.
#pragma once

#include "host/ed/input/DimData.h"
#include "host/ge/PointsAndVectors.h"
#include "host/rx/ErrorStatus.h"
#include "ui/prompts/Prompt.h"

class ZelStreamVolo;

class ZelUiPrJigBase : public ZelUiPrompt {
public:
    using ZelUiPrompt::ZelUiPrompt;

    // What these answer has no effect.
    virtual int jigSampler(int32_t& isRefused);  // a new sample; refused when set to non-zero: nothing has changed then
    virtual int jigUpdate();                     // the sample holds
    virtual int jigDraw(ZelStreamVolo& stream);  // the preview, in world coordinates

    // Dimensions in which the user can type. None by default.
    virtual XoEdDimDataArray* jigDimData(double viewScale);
    virtual Volo::ErrorStatus jigSetDimValue(const XoEdDimData* data, double value);
    // The same for a client, which may work out a point from the value.
    virtual Volo::ErrorStatus jigSetDimValuePoint(const XoEdDimData* data, double value, int32_t& hasPoint,
                                                  XoGePoint3d& point);
};
