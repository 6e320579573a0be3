/*
 * Gives clients defaults that do nothing: samples are not refused, no preview or dimension
 * appears, and a typed value is answered with Ok but not used.
 */
#include "ui/prompts/jigs/JigClient.h"

int ZelUiPrJigBase::jigSampler(int32_t&) {
    return 0;
}
int ZelUiPrJigBase::jigUpdate() {
    return 0;
}
int ZelUiPrJigBase::jigDraw(ZelStreamVolo&) {
    return 0;
}
XoEdDimDataArray* ZelUiPrJigBase::jigDimData(double) {
    return nullptr;
}
Volo::ErrorStatus ZelUiPrJigBase::jigSetDimValue(const XoEdDimData*, double) {
    return Volo::ErrorStatus::Ok;
}
Volo::ErrorStatus ZelUiPrJigBase::jigSetDimValuePoint(const XoEdDimData*, double, int32_t&, XoGePoint3d&) {
    return Volo::ErrorStatus::Ok;
}
