// The dialogs of polygons and their styles.
#include "base/profiles/Polygon.h"
#include "base/profiles/PolygonStyle.h"
#include "companion/StyleKindRow.h"
#include "companion/dialogs/StandardDialogs.h"
#include "host/db/Database.h"
#include "util/dialogs/ModifyDialogs.h"

using Volo::ErrorStatus;

namespace {

// The same constant declares the field and reads it, so the two names cannot drift apart.
constexpr const wchar_t* kHidesLinework = L"hidesLinework";

const ZelStyleKindRow kStyleKind(ZelDbPolygonStyle::kDictionary, &ZelDbPolygon::desc, &ZelDbPolygonStyle::desc,
                                 &ZelDbPolygonStyleDictionary::desc);

ErrorStatus modifyPolygons(ZelUiPromptPolygonModifyParams& record, ZelDialogForm& form) {
    return zelShowModifyDialog(record.ids, form);
}
const ZelDialogRow kModify(L"ZelUiPromptPolygonModify", zelModifyFields(), &modifyPolygons);

ErrorStatus editStyles(ZelDialogForm& form) {
    // The dialog receives the address of this local object, so it must live until the call
    // returns.
    ZelDbPolygonStyleDictionary styles(xodbWorkingDatabase());
    // Called with the entry that is being edited. An entry of another class is passed over, and a
    // field that was left empty keeps the setting the style already has.
    return zelShowDefinitionDialog(&styles, form, [&](ZelDbDictRecord& entry) {
        if (auto* const style = xoCast<ZelDbPolygonStyle>(&entry); style && form.has(kHidesLinework))
            form.require(style->setHidesLineworkBelow(form.flag(kHidesLinework)));
    });
}
const ZelDialogRow kStyles(L"ZelPolygonStyleEditor",
                           zelDefinitionFields({{kHidesLinework, L"", L"yes or no: hides the linework below"}}),
                           &editStyles);

}  // namespace
