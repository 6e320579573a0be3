// Editors for display themes, offered by the modules that have themes. A module registers its editors when it is loaded
// and takes them out before it goes: the registry outlives it.
#pragma once

#include <memory>
#include <vector>

#include "host/db/ObjectId.h"
#include "host/rx/Class.h"

class ZelDisplayThemeUiEditorBase : public XoRxObject {
    XO_CLASS(ZelDisplayThemeUiEditorBase)

public:
    virtual bool edit(XoDbObjectId theme) = 0;  // lets the user change it; false when he gives up
};

// One editor for each class of editors, in the order in which they came.
class ZelDisplayThemeUiEditorManager {
public:
    static ZelDisplayThemeUiEditorManager& instance();

    // Takes the editor. False, and it stays the caller's, for null and while there is one of its very class.
    bool registerEditor(std::unique_ptr<ZelDisplayThemeUiEditorBase>&& editor);
    void unregisterEditor(const XoRxClass* editorClass);  // deletes it; nothing for a class without one

    // These answer null without one.
    ZelDisplayThemeUiEditorBase* findEditor(const XoRxClass* editorClass) const;
    ZelDisplayThemeUiEditorBase* editorAt(int index) const;
    int editorCount() const { return static_cast<int>(m_editors.size()); }

private:
    std::vector<std::unique_ptr<ZelDisplayThemeUiEditorBase>> m_editors;
};
