/*
 * Keeps a process-wide registry of theme editors, which it owns and looks up by exact runtime
 * class or by index. Registration refuses null and duplicates, so a lookup by class has at most
 * one match. Editors leave the registry singly by class, or together when a library range is
 * handed to the leftover check.
 */
#include "util/display/ThemeUiEditors.h"

#include "host/rx/LibraryRange.h"
#include "util/ClassAnnouncement.h"

ZEL_CORE_CLASS_BODY(ZelDisplayThemeUiEditorBase, XoRxObject, nullptr)

static const XoRxLeftoverCheck kForgetsEditors(nullptr, [](const XoRxLibraryRange& library) {
    return ZelDisplayThemeUiEditorManager::instance().removeThoseOf(library);
});

ZelDisplayThemeUiEditorManager& ZelDisplayThemeUiEditorManager::instance() {
    static ZelDisplayThemeUiEditorManager manager;
    return manager;
}

bool ZelDisplayThemeUiEditorManager::registerEditor(std::unique_ptr<ZelDisplayThemeUiEditorBase>&& editor) {
    // The caller's pointer is moved from only after these checks, so a refused editor isn't
    // destroyed. An editor of a derived class counts as different.
    if (!editor || findEditor(editor->isA()))
        return false;
    m_editors.push_back(std::move(editor));
    return true;
}

void ZelDisplayThemeUiEditorManager::unregisterEditor(const XoRxClass* editorClass) {
    std::erase_if(m_editors, [editorClass](const auto& editor) { return editor->isA() == editorClass; });
}

size_t ZelDisplayThemeUiEditorManager::removeThoseOf(const XoRxLibraryRange& library) {
    return library.eraseFrom(m_editors);
}

ZelDisplayThemeUiEditorBase* ZelDisplayThemeUiEditorManager::findEditor(const XoRxClass* editorClass) const {
    const auto found = std::find_if(m_editors.begin(), m_editors.end(),
                                    [editorClass](const auto& editor) { return editor->isA() == editorClass; });
    return found == m_editors.end() ? nullptr : found->get();
}

ZelDisplayThemeUiEditorBase* ZelDisplayThemeUiEditorManager::editorAt(int index) const {
    return index >= 0 && index < editorCount() ? m_editors[static_cast<size_t>(index)].get() : nullptr;
}
