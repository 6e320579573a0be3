// The context menu items of objects whose materials show a surface hatch, and of the components of a hatch edit.
#include "base/display/DisplayManager.h"
#include "base/inplace/InplaceEdits.h"
#include "base/materials/MaterialDef.h"
#include "base/materials/MaterialDisplayProps.h"
#include "base/materials/MaterialOverrides.h"
#include "base/materials/SurfaceHatchEditor.h"
#include "base/session/Session.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/gs/ViewState.h"
#include "profiles/inplace/InplaceEditHandler.h"
#include "styles/materials/MaterialCommands.h"
#include "styles/materials/MaterialTexts.h"
#include "ui/cmd/MenuRows.h"
#include "util/dialogs/GraphicsDialogs.h"

using namespace ZelMaterial;

namespace {

constexpr uintptr_t kEditHatchPlace = zelMenuPlace(11);

// Pairs each menu item with its command; onMenuCommand hands the table over for the lookup.
constexpr ZelMenuRow kMenuRows[] = {
    {MenuItem::kAddHatch, Command::kAddHatch},
    {MenuItem::kEditHatchInPlace, Command::kEditHatchInPlace},
    {MenuItem::kEditHatch, Command::kEditHatch},
};

// An object belongs to a running edit exactly when an editor is found for its id.
bool isEditComponent(XoDbObjectId id) {
    return !ZelInplaceEdits::editorOf(id).isNull();
}

// The class is asked for through a host dialog request, whose handler fills it in. Both tests must
// hold: a mass element without an editor is an ordinary object and keeps its menu.
bool isTemporaryMassElement(const ZelDbEntity& entity) {
    ZelDbMassElemParams request;
    // The class stays null if no module handles the request.
    XoApHostDialogZelDbMassElem::instance()->showDialog(&request);
    return entity.isKindOf(request.massElementClass) && isEditComponent(entity.id());
}

// Collects from three sources: the component overrides, the entity itself and its sub-objects.
// Sub-objects that can't be opened are skipped. The one caller only asks whether some material
// matches, so order and duplicates don't matter.
XoDbObjectIdArray materialsOf(const ZelDbEntity& entity) {
    XoDbObjectIdArray materials, parts;
    for (int i = 0; i < entity.overrideCount(); ++i)
        if (const auto* own = xoCast<ZelComponentMaterialOverride>(entity.overrideAt(i)))
            materials.append(own->material);
    entity.materialIds(materials);
    entity.subObjects(parts);
    for (const XoDbObjectId id : parts)
        if (const XoDbOpened<ZelDbEntity> part(id); part)
            part->materialIds(materials);
    return materials;
}

bool showsSurfaceHatch(const ZelDbEntity& entity) {
    const XoDbObjectIdArray materials = materialsOf(entity);
    // The display lookup is spared when there is no material, since any_of over an empty array is
    // false anyway.
    const XoDbObjectId representation = materials.isEmpty() ? XoDbObjectId() : findViewMaterialRepresentation();
    return std::any_of(materials.begin(), materials.end(), [&](XoDbObjectId material) {
        const XoDbOpened<ZelMaterialDisplayProps> properties(Zel::materialDisplayProps(material, representation));
        return properties && properties->look(ZelMaterialDisplayProps::kSurfaceHatch).isShown;
    });
}

}  // namespace

// Gives a null id if there is no display manager, no display set, or not exactly one
// representation for material definitions in the set.
XoDbObjectId findViewMaterialRepresentation() {
    XoDbDatabase* const db = xodbWorkingDatabase();
    ZelDisplayManager* const manager = zelBaseSession()->displayManager(db);
    if (!manager)
        return {};
    XoGeVector3d direction = XoGsViewState::current(db).viewDirection();
    // A view along +Z is looked up as if seen from (1, 1, 1), so the oblique view's display set
    // decides. A view from below, along -Z, is not codirectional and keeps its direction.
    if (direction.isCodirectionalTo(XoGeVector3d::kZAxis))
        direction = XoGeVector3d(1, 1, 1).normal();
    const XoDbOpened<ZelDbDispRepSet> set(manager->displaySet(manager->currentConfiguration(), direction));
    const XoDbObjectIdArray found = set ? set->repIdsFor(ZelDbMaterialDef::desc()) : XoDbObjectIdArray();
    // With two or more representations the choice would be ambiguous, so it is treated like none.
    return found.size() == 1 ? found.front() : XoDbObjectId();
}

// Offers a menu only for a single selected entity; null means that there is nothing to add.
CMenu* ZelUiCmdMaterialDef::getContextMenu(XoRxClass* objectClass, const XoDbObjectIdArray& ids) {
    if (!objectClass || !objectClass->isDerivedFrom(ZelDbEntity::desc()) || ids.size() != 1)
        return nullptr;
    const XoDbObjectId id = ids.front();
    // Compares the exact class, so a class derived from the component takes the general path
    // below. Components get a menu only during an edit.
    if (objectClass == ZelDbSurfaceHatchComponent::desc()) {
        CMenu* const menu = isEditComponent(id) ? loadMenu(kComponentMenu) : nullptr;
        if (menu)
            menu->setData(MenuItem::kEditHatch, kEditHatchPlace);
        return menu;
    }
    const XoDbOpened<ZelDbEntity> entity(id);
    // The null test must come first, as the other two dereference the entity.
    if (!entity || !showsSurfaceHatch(*entity) || isTemporaryMassElement(*entity))
        return nullptr;
    CMenu* const menu = loadMenu(kObjectMenu);
    ZelUiInplaceEditorCommandHandler::updateContextMenuItem(menu, id, true, MenuItem::kAddHatch);
    // Adding is always passed as possible, while editing in place depends on the entity already
    // holding a surface hatch override.
    ZelUiInplaceEditorCommandHandler::updateContextMenuItem(menu, id, ZelDbSurfaceHatchOverride::isAnyIn(*entity),
                                                            MenuItem::kEditHatchInPlace);
    return menu;
}

int ZelUiCmdMaterialDef::onMenuCommand(int32_t item) {
    return zelSendMenuCommand(*this, kMenuRows, item);
}
