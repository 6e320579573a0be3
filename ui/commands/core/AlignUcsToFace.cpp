// Aligns the UCS with a face of a solid object. The user picks the face, an origin on it, and a rotation.
#include "host/ed/Ucs.h"
#include "tools/ucs/AlignUcsToFaceMonitor.h"
#include "ui/commands/core/CoreCommandTexts.h"
#include "ui/commands/core/CoreCommands.h"
#include "ui/prompts/PrValues.h"
#include "ui/prompts/PromptValues.h"
#include "util/documents/SysVarStack.h"
#include "util/text/CoreTexts.h"

namespace Text = ZelCoreCommandText;

namespace {

bool setUcs(const XoGeMatrix3d& ucs) {
    return xoedSetCurrentUCS(ucs) == XoResult::Normal;
}

bool pickFace(ZelAlignUcsToFaceMonitor& monitor) {
    ZelUiPromptPoint prompt(zelText(Text::kPickFace));
    monitor.saveAndClearOsmode();
    const int result = prompt.go();
    monitor.restoreOsmode();
    monitor.holdsFace = true;
    if (result == PromptResult::Value && !monitor.faceProfile())
        zelPrintFailure(Text::kNoFaceThere);
    return result == PromptResult::Value && monitor.faceProfile();
}

// Makes the face the current UCS and asks for a point in it. The icon is off meanwhile, since that UCS is provisional.
std::optional<XoGePoint3d> askOrigin(const XoGeMatrix3d& face) {
    ZelSysVarStack variables;
    variables.push(L"UCSICON", 0);
    ZelUiPromptPoint prompt(zelText(Text::kUcsOrigin));
    if (!setUcs(face) || prompt.go() != PromptResult::Value)
        return {};
    return prompt.point;
}

bool placeUcsOn(const XoGeMatrix3d& face) {
    const std::optional<XoGePoint3d> origin = askOrigin(face);
    if (!origin)
        return false;
    const XoGeMatrix3d moved = face * XoGeMatrix3d::translation({origin->x, origin->y, 0});
    ZelUiPrAngleDef rotation(zelText(Text::kUcsRotation), {}, PromptAngleMode::Any, {0, 0, origin->z}, 0);
    return setUcs(moved) && rotation.go() == PromptResult::Value &&
           setUcs(moved * XoGeMatrix3d::rotation(rotation.value(), XoGeVector3d::kZAxis));
}

}  // namespace

void ZelCoreCommands::alignUcsToFace() {
    ZelAlignUcsToFaceMonitor monitor;
    XoGeMatrix3d formerUcs;
    if (!pickFace(monitor) || xoedGetCurrentUCS(formerUcs) != XoResult::Normal)
        return;
    if (!placeUcsOn(monitor.faceCoordinateSystem()))
        setUcs(formerUcs);
}
