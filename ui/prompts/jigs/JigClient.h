// The functions that a jig calls while the cursor moves. The prompt that owns the jig implements them, or forwards the
// calls to its client.
#pragma once

#include "host/ed/input/DimData.h"
#include "host/ge/PointsAndVectors.h"
#include "host/rx/ErrorStatus.h"
#include "ui/prompts/Prompt.h"

class ZelStreamVolo;

class ZelUiPrJigBase : public ZelUiPrompt {
public:
    using ZelUiPrompt::ZelUiPrompt;

    // The results of these three are ignored.
    // There is a new sample; set `isRefused` to a non-zero number to reject it.
    virtual int jigSampler(int32_t& isRefused);
    virtual int jigUpdate();                     // the sample was accepted
    virtual int jigDraw(ZelStreamVolo& stream);  // the preview, in world coordinates

    // Returns the dimensions in which the user can type values; null by default.
    virtual XoEdDimDataArray* jigDimData(double viewScale);
    virtual Volo::ErrorStatus jigSetDimValue(const XoEdDimData* data, double value);
    // The same for a client, which can compute a point from the value.
    virtual Volo::ErrorStatus jigSetDimValuePoint(const XoEdDimData* data, double value, int32_t& hasPoint,
                                                  XoGePoint3d& point);
};
