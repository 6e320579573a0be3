// The dialogs of profile definitions and masks, and their lines in "%show".
#include "app/CoreServices.h"
#include "base/blocks/MaskBlockDef.h"
#include "base/blocks/MaskBlockRef.h"
#include "base/display/DisplayManager.h"
#include "base/profiles/ProfileDef.h"
#include "base/session/Session.h"
#include "companion/dialogs/StandardDialogs.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/ed/script/ScriptEntries.h"
#include "ui/cmd/CommandGroupManager.h"
#include "util/dialogs/DefinitionDialogs.h"

using Volo::ErrorStatus;

namespace {

// --- Definitions ---

constexpr const wchar_t* kFromDrawing = L"fromDrawing";

// Profiles and masks share these fields because editShapeDefinitions() reads them for both. The
// default "no" allows the flag to be read without first testing whether it was filled in.
ZelDialogFields shapeDefinitionFields() {
    return zelDefinitionFields({{kFromDrawing, L"no", L"yes or no: takes the shape from curves that are picked next"}});
}

ErrorStatus editShapeDefinitions(ZelDict* definitions, ZelDialogForm& form) {
    // The callback gets the entry that the dialog works on and adds what is special to shapes.
    return zelShowDefinitionDialog(definitions, form, [&](ZelDbDictRecord& entry) {
        // The order of the two conditions matters: picking starts only after a yes. If it then
        // yields no shape, the form refuses the answer.
        if (form.flag(kFromDrawing) && !zelCommandGroupManager()->setDefinitionFromDrawing(&entry, false))
            form.refuse(L"No shape was picked.");
    });
}

ErrorStatus editProfiles(ZelUiDlgProfileDefDictParams& record, ZelDialogForm& form) {
    return editShapeDefinitions(record.definitions, form);
}
const ZelDialogRow kProfiles(L"ZelUiDlgProfileDefDict", shapeDefinitionFields(), &editProfiles);

ErrorStatus editMaskDefinitions(ZelUiDlgMaskBlockDefDictParams& record, ZelDialogForm& form) {
    // The definition that the caller starts from becomes the default name, which must be set
    // before the shared function shows the form. The test is needed because the list is used right
    // here.
    if (record.definitions)
        form.setDefault(L"name", record.definitions->nameOf(record.startDefinition));
    return editShapeDefinitions(record.definitions, form);
}
const ZelDialogRow kMaskDefinitions(L"ZelUiDlgMaskBlockDefDict", shapeDefinitionFields(), &editMaskDefinitions);

// --- The view in which a mask hides an object ---

ErrorStatus selectView(ZelUiDlgSelectViewParams& record, ZelDialogForm& form) {
    // The choice depends on the display manager of the working drawing and on the class of the
    // object, so without either of them there is nothing to offer.
    ZelDisplayManager* const display = zelBaseDisplayManager(zelBaseSession(), xodbWorkingDatabase());
    if (!display || !record.objectClass)
        return ErrorStatus::InvalidInput;
    // This is the set that the current configuration uses when looking along Z, that is, in plan.
    // It serves only to find a default; if it does not open, the form simply has none.
    const XoDbOpened<ZelDbDispRepSet> planSet(
        display->displaySet(display->currentConfiguration(), XoGeVector3d::kZAxis));
    const XoDbObjectIdArray views = display->repsOfClass(record.objectClass);
    // Every representation of the class is listed in the form, and one that the plan set also
    // holds is proposed as the answer.
    for (const XoDbObjectId view : views) {
        form.addText(xoScriptName(view));
        if (planSet && planSet->has(view))
            form.setDefault(L"view", xoScriptName(view));
    }
    if (!form.ask())
        return ErrorStatus::RefusedByUser;
    // The name is looked up among all representations of the drawing, so it may well exist and
    // still not suit the object. The test against the list made above catches that case as well as
    // an unknown name.
    record.selectedView = display->representations().idOf(form.text(L"view").c_str());
    if (!views.contains(record.selectedView))
        form.refuse(L"The object has no display representation named \"" + form.text(L"view") + L"\".");
    return ErrorStatus::Ok;
}
const ZelDialogRow kViews(L"ZelUiDlgSelectView", {{L"view", L"", L"a display representation of the object"}},
                          &selectView);

// --- %show ---

std::wstring shapeText(const ZelGeProfile& profile) {
    return L"rings " + std::to_wstring(profile.ringCount()) + L" area " + xoScriptNumber(profile.area());
}

// Both dictionaries write their ids to one array, so a single loop prints the profiles and then
// the masks.
void listProfiles(const XoScriptArguments&, XoScriptLines& lines) {
    XoDbObjectIdArray ids;
    ZelDbProfileDefDictionary(xodbWorkingDatabase()).ids(ids);
    ZelDbMaskBlockDefDictionary(xodbWorkingDatabase()).ids(ids);
    for (const XoDbObjectId id : ids) {
        // The id is tried as a profile and then as a mask; a try that does not open prints
        // nothing. The insertion point of a profile has only two coordinates, so zero is added as
        // the third for printing.
        if (const XoDbOpened<ZelDbProfileDef> profile(id); profile)
            lines.push_back(L"profile " + xoScriptName(id) + L" " + shapeText(*profile->profile()) + L" insertion " +
                            xoScriptPoint({profile->insertionPoint().x, profile->insertionPoint().y, 0}));
        if (const XoDbOpened<ZelDbMaskBlockDef> mask(id); mask)
            lines.push_back(L"mask " + xoScriptName(id) + L" " + shapeText(*mask->profile()) +
                            (mask->additionalGraphicsId().isNull() ? L"" : L" with graphics"));
    }
}
const XoScriptSubject kProfileList(L"profiles", L"The profile definitions and mask definitions.", &listProfiles);

void describeMasks(const ZelDbEntity& entity, XoScriptLines& lines) {
    // Overrides of other classes give null in the cast and are passed over. The mask is printed by
    // its handle and the view by its name.
    for (int i = 0; i < entity.overrideCount(); ++i)
        if (const auto* const attachment = xoCast<ZelOverrideMaskBlock>(entity.overrideAt(i)))
            lines.push_back(L"masked by " + xoScriptHandle(attachment->maskId()) + L" in " +
                            xoScriptName(attachment->viewId()));
}
const XoScriptObjectLines kMaskLines(L"product objects: the masks that are attached", &describeMasks);

}  // namespace
