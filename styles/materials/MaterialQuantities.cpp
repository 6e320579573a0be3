// ZelMaterialList and ZelMaterialQuery: the volume of each material in the selected objects.
#include <cwctype>

#include "base/display/CollectingStreams.h"
#include "base/display/DisplayManager.h"
#include "base/entity/DbEntity.h"
#include "base/materials/MaterialDef.h"
#include "base/units/DwgSetup.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/ed/input/UnitText.h"
#include "styles/materials/MaterialCommands.h"
#include "styles/materials/MaterialTexts.h"
#include "ui/prompts/PrEntitySet.h"
#include "util/dialogs/DefinitionDialogs.h"
#include "util/text/CoreTexts.h"
#include "util/view/StreamGrDraw.h"

using Volo::ErrorStatus;
using ZelMaterial::Text;

namespace {

constexpr int kDecimalUnits = 2;
// Matches the row that listMaterials prints: 30 characters for the name, 4 blanks and 16 for the
// volume make 50. Change them together.
constexpr size_t kRuleLength = 50;

// Returns false if the user selects nothing.
bool streamSelection(ZelStreamBody& bodies) {
    ZelUiPrEntitySet prompt(zelText(Text::SelectObjects));
    prompt.addAllowedClass(ZelDbEntity::desc());
    prompt.setRejectLocked(true);
    if (prompt.go() != PromptResult::Value)
        return false;
    // A display set that cannot be opened is reported here, but the result is still true. The
    // callers then go on with an empty stream and end with their message that there is nothing to
    // list or query.
    zelBaseReportStatus(ZelUiCmdMaterialDef::streamObjectsInCurrentDisplaySet(bodies, prompt.selectedIds()));
    return true;
}

// The stream also collects the bodies that have no material definition.
XoDbObjectIdArray materialsIn(const ZelStreamBody& bodies) {
    XoDbObjectIdArray materials;
    for (int i = 0, count = bodies.materialCount(); i < count; ++i)
        if (const XoDbObjectId material = bodies.materialAt(i); Zel::isMaterialDef(material))
            materials.append(material);
    return materials;
}

struct VolumeText {
    std::wstring number;
    ZelRmCString suffix;
};

VolumeText volumeText(double volume, XoDbDatabase* db) {
    ZelDbDwgSetup setup;
    setup.setValues(Zel::setupValues(db));
    VolumeText text;
    // One call gives both the converted number and its suffix, so the two belong to the same unit.
    // The precision comes from the drawing's setup as well.
    text.number = xodbRToS(setup.convertVolume(volume, &text.suffix), kDecimalUnits, setup.values().volume.precision);
    // A suffix that starts with a letter is set off by a blank, so 12.5 with "CF" reads "12.5 CF";
    // one that starts with another character follows the number directly. The test for an empty
    // suffix has to come first, because front() needs a character.
    if (!text.suffix.isEmpty() && std::iswalpha(static_cast<wint_t>(text.suffix.front())))
        text.suffix.insert(0, L" ");
    return text;
}

// Returns null if the user cancels.
XoDbObjectId chooseMaterial(ZelDict& materials, const XoDbObjectIdArray& offered) {
    ZelUiDlgGenericDefIdParams request(&materials, XoDbObjectIdArray(offered.size()), 0);
    request.offered = offered;
    request.setCaption(zelText(Text::QueryTitle));
    request.setPrompt(zelText(Text::ChooseMaterial));
    const ErrorStatus answer = XoApHostDialogZelUiDlgGenericDefId::instance()->showDialog(&request);
    return answer == ErrorStatus::Ok ? request.selectedId() : XoDbObjectId();
}

}  // namespace

ErrorStatus ZelUiCmdMaterialDef::streamObjectsInCurrentDisplaySet(ZelStreamBody& stream, const XoDbObjectIdArray& ids) {
    XoDbDatabase* const db = xodbWorkingDatabase();
    const ZelStreamVolo currentView(db);
    // The current view decides which display set is used, so the quantities depend on the view in
    // which the command is run.
    const XoDbOpened<ZelDbDispRepSet> set(Zel::displaySetId(currentView));
    if (!set)
        return set.status();
    // Both settings are pushed for this loop and popped after it, so that the caller's stream is
    // left as it came. Do not add a return in between.
    stream.pushDisplaySet(set->id());
    stream.pushViewDirection(currentView.viewDirection());
    // An id that cannot be opened is skipped without a trace in the status; Ok means just that the
    // display set was opened.
    for (const XoDbObjectId id : ids)
        if (const XoDbOpened<XoDbEntity> entity(id); entity)
            stream.streamEntity(entity.get(), true);
    stream.popDisplaySet();
    stream.popViewDirection();
    return ErrorStatus::Ok;
}

void ZelUiCmdMaterialDef::listMaterials() {
    XoDbDatabase* const db = xodbWorkingDatabase();
    ZelStreamBody bodies(db);
    if (!streamSelection(bodies))
        return;
    const XoDbObjectIdArray collected = materialsIn(bodies);
    if (collected.isEmpty())
        return zelPrint(Text::NothingToList);
    zelPrint(Text::ListHeading);
    xoutPrint(L"\n" + std::wstring(kRuleLength, L'-'));
    const ZelDbMaterialDefDictionary materials(db);
    // A material for which the dictionary has no name gets no row.
    for (const XoDbObjectId material : collected)
        if (const ZelRmCString name = materials.nameOf(material); !name.isEmpty()) {
            const VolumeText volume = volumeText(bodies.quantity(material), db);
            xoutPrintf(L"\n%30s    %16s", name, volume.number + volume.suffix);
        }
}

void ZelUiCmdMaterialDef::queryMaterial() {
    XoDbDatabase* const db = xodbWorkingDatabase();
    ZelStreamBody bodies(db);
    if (!streamSelection(bodies))
        return;
    ZelDbMaterialDefDictionary materials(db);
    XoDbObjectIdArray offered = materialsIn(bodies);
    // Materials without a name go before the test for emptiness, so the dialog does not open with
    // nothing to choose from.
    std::erase_if(offered, [&](XoDbObjectId id) { return materials.nameOf(id).isEmpty(); });
    if (offered.isEmpty())
        return zelPrint(Text::NothingToQuery);
    const XoDbObjectId chosen = chooseMaterial(materials, offered);
    // Also ends the command after a cancelled dialog, whose null id is not among the offered ones.
    if (!offered.contains(chosen))
        return;

    const VolumeText volume = volumeText(bodies.quantity(chosen), db);
    zelPrint(Text::Quantity, volume.number, volume.suffix);
    ZelStreamGrDraw screen(db);
    screen.pushColor(XoCmColor::kWhite);
    // The stream that gave the volume also supplies the bodies, so what is drawn is what was
    // measured.
    for (const Ostrel::Body& body : bodies.bodiesOf(chosen))
        screen.drawBody(body);
}
