/*
 * Talks to the properties palette through one dialog object of the host. A function fills a fresh
 * record, send() stamps it with the request and passes it on, and the answer is read back from the
 * same record, so no state is kept here between calls. The warning about a folded palette takes
 * another path: it defines a task dialog page under an id and then shows that page.
 */
#include "ui/prompts/create/PropertiesPalette.h"

#include "base/app/Messages.h"
#include "host/ed/WinMsg.h"
#include "system/ui/TaskDialog.h"
#include "util/dialogs/HostDialogs.h"
#include "util/dialogs/PaletteDialog.h"

namespace {

using Record = ZelUiPropertiesPaletteParams;

Volo::ErrorStatus send(Record& record, Record::Request request) {
    record.request = request;
    return XoApHostDialogZelUiPropertiesPalette::instance()->showDialog(&record);
}

void defineAnchoredDialog(const wchar_t* id) {
    // The enumerators are message numbers in the resource, 1 to 4, so their order must match the
    // texts there.
    enum Message : int32_t { kMainText = 1, kContent, kGoOn, kStop };
    constexpr const wchar_t* kResources = L"ZelResUI";
    constexpr int kCreate = 1001;
    WqHostTaskDialog dialog(kResources);
    dialog.setFlags(WqHostTaskDialog::kCommandLinks);
    dialog.setMainText(Zel::loadText(kResources, kMainText));
    dialog.setContentText(Zel::loadText(kResources, kContent));
    dialog.addButton(kCreate, Zel::loadText(kResources, kGoOn));
    // This button's number comes from the header, because callers compare it with the result of
    // the dialog.
    dialog.addButton(kDontCreate, Zel::loadText(kResources, kStop));
    dialog.setDefaultButton(kCreate);
    WqTaskDialog::definePage(id, dialog);
}

}  // namespace

bool isPropertiesPaletteShown() {
    Record record;
    send(record, Record::QueryShown);
    return record.isShown;
}

bool isPropertiesPaletteAnchored() {
    Record record;
    send(record, Record::QueryAnchored);
    return record.isAnchored;
}

void showPropertiesPalette() {
    Record record;
    send(record, Record::Open);
}

XoComPtr<IUnknown> queryPropertiesPaletteObject(IUnknown* object, bool isWanted) {
    Record record;
    record.object = object;
    // If nothing is sent, the record's pointer is still null, and so is the result.
    if (object && isWanted)
        send(record, Record::ShowObject);
    return record.exchangedObject;
}

void exchangePropertiesPaletteObject(XoComPtr<IUnknown>& object) {
    if (!object)
        return;
    Record record;
    record.exchangedObject = object;
    send(record, Record::ExchangeObject);
    object = record.exchangedObject;
}

void setPropertiesPaletteObject(IUnknown* object) {
    Record record;
    record.object = object;
    send(record, Record::SetCreatedObject);
}

bool propertiesPaletteRequest5(XoDbObject* object) {
    Record record;
    record.firstArgument = object;
    // Other errors count as success, so only a refusal by the user stops the caller.
    return send(record, Record::EditObject) != Volo::ErrorStatus::RefusedByUser;
}

void propertiesPaletteRequest3(void* valueA, void* valueB) {
    Record record;
    // The order is reversed here: `valueB` travels as the first argument and `valueA` as the
    // second.
    record.firstArgument = valueB;
    record.secondArgument = valueA;
    send(record, Record::TwoArguments);
}

int showPropertyPaletteAnchoredDialog() {
    constexpr const wchar_t* kId = L"VivAvuVeve.ZelUiPromptCreateEx.PropertyPaletteAnchored";
    defineAnchoredDialog(kId);
    return WqTaskDialog::show(kId, VoloGetCurrentDwgView());
}
