// The dialog of ZelNapkin.
#include "base/data/Dictionaries.h"
#include "companion/dialogs/DialogRow.h"
#include "system/text/Format.h"
#include "util/dialogs/GraphicsDialogs.h"

namespace {

// Counts up until a name is free: if Sketch1 and Sketch2 are taken, it returns Sketch3. Without a
// list there is nothing to compare with, and Sketch1 is returned.
std::wstring unusedBlockName(const ZelStrObjIdList* blocks) {
    for (int number = 1;; ++number)
        if (const std::wstring name = xoFormat(L"Sketch%d", number); !blocks || blocks->find(name.c_str()).isNull())
            return name;
}

Volo::ErrorStatus askForSketch(ZelUiDlgNapkinSketchParams& record, ZelDialogForm& form) {
    // The default has to be in place before the form is asked.
    form.setDefault(L"name", unusedBlockName(record.blocks));
    if (!form.ask())
        return Volo::ErrorStatus::RefusedByUser;
    record.blockName = form.text(L"name");
    // The default is free, but a name that was typed need not be, so it is looked up again.
    // Without a list any name is accepted.
    if (record.blocks && !record.blocks->find(record.blockName.c_str()).isNull())
        form.refuse(xoFormat(L"The drawing already has a block named \"%s\".", record.blockName));
    // A plot scale must be greater than zero.
    record.scale = form.real(L"scale", XoInit::NoZero | XoInit::NoNegative);
    record.strokeCount = static_cast<int32_t>(form.choice(L"style", {L"tight", L"loose", L"messy"}));
    record.flag = form.flag(L"overshoot");
    return Volo::ErrorStatus::Ok;
}

const ZelDialogRow kSketch(L"ZelUiDlgNapkinSketch",
                           {{L"name", L"", L"of the new block"},
                            {L"scale", L"48", L"plot scale"},
                            {L"style", L"loose", L"tight, loose or messy: one, two or three strokes"},
                            {L"overshoot", L"yes", L"strokes run past the ends of lines"}},
                           &askForSketch);

}  // namespace
