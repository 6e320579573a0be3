#include "base/anchors/Frames.h"

#include "host/db/filing/DwgFiler.h"

void Zel::writeFrame(XoDbDwgFiler& filer, const std::optional<XoGeMatrix3d>& frame) {
    filer.writeBool(frame.has_value());
    if (frame)
        filer.writeMatrix3d(*frame);
}

std::optional<XoGeMatrix3d> Zel::readFrame(XoDbDwgFiler& filer) {
    bool isThere = false;
    XoGeMatrix3d frame;
    filer.readBool(isThere);
    return isThere && filer.readMatrix3d(frame) == Volo::ErrorStatus::Ok ? std::optional(frame) : std::nullopt;
}
