/*
 * Lists the display configurations of the drawing as menu items and applies the picked one to the
 * chosen viewports. `fill` stores these viewports, and the checks for the current and the varying
 * state as well as `onCommand` work on them, so it has to run first. Items are matched to
 * configurations by their text, not by their number. The display manager is looked up anew in each
 * step and can be missing.
 */
#include "ui/prompts/utilities/ConfigurationMenu.h"

#include "base/app/Messages.h"
#include "base/display/DisplayManager.h"
#include "base/session/Session.h"
#include "host/db/Opened.h"
#include "host/db/entities/Viewport.h"
#include "host/db/objects/Layout.h"
#include "ui/prompts/PrEntitySet.h"
#include "util/documents/DocLockWrite.h"
#include "util/text/CoreTexts.h"
#include "util/view/Coordinates.h"

using Volo::ErrorStatus;

namespace {

constexpr int32_t kSelectViewports = 11891, kNoneOfItsOwn = 11894;
constexpr int32_t kVarying = 13510;  // a text of the base library
constexpr int32_t kFirstItem = 11926;

ZelDisplayManager* displayManager() {
    XoDbDatabase* const db = xodbWorkingDatabase();
    return db && zelBaseSession() ? zelBaseSession()->displayManager(db) : nullptr;
}

// Returns the selected viewports, or the current one if none was selected. Returns an empty list if the user cancels.
XoDbObjectIdArray chooseViewports() {
    // Outside paper space there is nothing to choose, so the user is not asked.
    if (!Zelu::isPaperSpaceActive(xodbWorkingDatabase()))
        return {xoedGetCurViewportObjectId()};
    ZelUiPrEntitySet prompt(zelText(kSelectViewports));
    prompt.addAllowedClass(XoDbViewport::desc());
    const int result = prompt.go();
    if (result == PromptResult::Value)
        return prompt.selectedIds();
    // An empty selection still means the current viewport, whereas other results give an empty
    // list, which makes `fill` return false.
    return result == PromptResult::Empty ? XoDbObjectIdArray{xoedGetCurViewportObjectId()} : XoDbObjectIdArray();
}

}  // namespace

// Skips numbers that are used for texts of the module.
void ZelRmConfigsCMenu::add(const ZelRmCString& text, bool isChecked) {
    // The first item gets max(0 + 1, 11926) = 11926. If the module has a text with that number,
    // 11927 is tried next, and so on.
    do
        m_lastItem = std::max(m_lastItem + 1, kFirstItem);
    while (!zelText(m_lastItem).isEmpty());
    append(isChecked ? uint32_t{kMenuChecked} : 0u, m_lastItem, text);
}

bool ZelRmConfigsCMenu::fill() {
    m_viewports = chooseViewports();
    ZelDisplayManager* const manager = displayManager();
    if (m_viewports.isEmpty() || !manager)
        return false;
    manager->currentConfiguration();  // makes sure that the drawing has at least one configuration

    // If the viewports differ, no configuration is checked; the extra item at the end gets the
    // check mark instead.
    const bool isDifferent = isVarying();
    XoDbObjectIdArray configurations;
    manager->configurations().ids(configurations);
    for (const XoDbObjectId id : configurations) {
        const XoDbOpened<ZelDbDispRepConfig> configuration(id);
        // Configurations that can't be opened or have no name are left out, since `onCommand`
        // could not find them by name.
        if (const ZelRmCString name = configuration ? configuration->objectName() : ZelRmCString(); !name.isEmpty())
            add(name, !isDifferent && isCurrent(id));
    }
    // Counted before the extra items are added, which would otherwise make an empty list look
    // filled.
    const bool hasConfigurations = count() > 0;
    if (isFilledForLayout())
        add(zelText(kNoneOfItsOwn), !isDifferent && isCurrent({}));
    if (isDifferent)
        add(Zel::loadText(L"ZelBase80", kVarying), true);
    return hasConfigurations;
}

bool ZelRmConfigsCMenu::isCurrent(XoDbObjectId configuration) const {
    const ZelDisplayManager* const manager = displayManager();
    if (!manager)
        return false;
    // `front` is only reached if the list has an entry, because `isFilledForLayout` tests that
    // first. A null id matches a viewport without a configuration of its own.
    return configuration ==
           (isFilledForLayout() ? manager->ownConfigurationOf(m_viewports.front()) : manager->currentConfigurationId());
}

bool ZelRmConfigsCMenu::isVarying() const {
    const ZelDisplayManager* const manager = displayManager();
    // Compares with the first viewport: A, A, B gives true at the third. An empty list gives false
    // without a call to `front`.
    return manager && std::any_of(m_viewports.begin(), m_viewports.end(), [&](XoDbObjectId viewport) {
               return manager->ownConfigurationOf(viewport) != manager->ownConfigurationOf(m_viewports.front());
           });
}

int ZelRmConfigsCMenu::onCommand(int32_t item) {
    ZelDisplayManager* const manager = displayManager();
    const ZelRmCString name = textOf(item);
    if (item < 1 || name.isEmpty() || !manager || name == Zel::loadText(L"ZelBase80", kVarying))
        return 0;
    XoDbObjectId configuration;
    // The id stays null only for the item for no own configuration. In model space that item
    // doesn't exist, so the same text would be looked up as an ordinary name.
    if (!isFilledForLayout() || name != zelText(kNoneOfItsOwn)) {
        configuration = manager->configurations().idOf(name.c_str());
        if (configuration.isNull())
            return 0;
    }

    // Taken only once there is something to apply, and held until the function returns.
    ZelDocLockWrite access(xodbWorkingDatabase());
    if (const ErrorStatus status = access.lock(true); status != ErrorStatus::Ok)
        return 0;  // the lock has reported the reason
    // A failure is reported for its viewport, and the remaining ones are still handled.
    for (const XoDbObjectId viewport : m_viewports)
        zelBaseReportStatus(manager->setConfiguration(viewport, configuration));
    refresh();
    return m_viewports.isEmpty() ? 0 : 1;
}

void ZelRmConfigsCMenu::refresh() {
    if (ZelDisplayManager* const manager = displayManager())
        manager->refresh();
}
