// Called only by other modules.
// Editors for display themes. A module that defines themes registers its editors when it is loaded.
#pragma once

#include <memory>
#include <vector>

#include "host/db/ObjectId.h"
#include "host/rx/Class.h"

class ZelDisplayThemeUiEditorBase : public XoRxObject {
    XO_CLASS(ZelDisplayThemeUiEditorBase)

public:
    virtual bool edit(XoDbObjectId theme) = 0;  // lets the user edit it; returns false if cancelled
};

class XoRxLibraryRange;

// Holds one editor of each editor class, in the order of registration.
class ZelDisplayThemeUiEditorManager {
public:
    static ZelDisplayThemeUiEditorManager& instance();

    // Takes ownership of the editor. Returns false, and leaves it with the caller, if it is null or one of the same
    // class is already registered.
    bool registerEditor(std::unique_ptr<ZelDisplayThemeUiEditorBase>&& editor);
    void unregisterEditor(const XoRxClass* editorClass);    // deletes the editor, if there is one
    size_t removeThoseOf(const XoRxLibraryRange& library);  // returns how many editors those were

    // These return null if there is none.
    ZelDisplayThemeUiEditorBase* findEditor(const XoRxClass* editorClass) const;
    ZelDisplayThemeUiEditorBase* editorAt(int index) const;
    int editorCount() const { return static_cast<int>(m_editors.size()); }

private:
    std::vector<std::unique_ptr<ZelDisplayThemeUiEditorBase>> m_editors;
};
