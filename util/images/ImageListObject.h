#pragma once

#include <map>
#include <span>

#include "host/db/ObjectId.h"
#include "system/resources/ResourceModule.h"
#include "system/windows/Controls.h"

class ZelStoredPath;

// An image list with the icons of runtime classes, for trees and combo boxes. It begins with eleven base icons; the
// icon of a class is added when it is first requested, and never removed.
class ZelImageListObject {
public:
    using IndexCache = std::map<const XoRxClass*, int>;
    static constexpr int kDefaultIndex = 10;  // for classes without an icon

    ZelImageListObject() = default;
    virtual ~ZelImageListObject() = default;

    // Both return the control's previous image list. A control that has items or an image list is not changed.
    virtual CImageList* attachToTree(CTreeCtrl& tree);
    virtual CImageList* attachToComboBox(CComboBoxEx& box);
    virtual std::unique_ptr<XoIcon> classIcon(const XoRxClass* objectClass);  // null if there is none

    void initList();
    CImageList& imageList();

    // With its own `cache`, a caller gets separate entries in the list.
    int imageIndex(const XoRxClass* objectClass, IndexCache& cache);
    int imageIndex(const XoRxClass* objectClass) { return imageIndex(objectClass, m_indexes); }
    int imageIndex(XoDbObjectId id) { return imageIndex(id.runtimeClass()); }
    int imageIndex(const wchar_t* className);
    // These return kDefaultIndex if the object can't be found at present.
    int imageIndex(const ZelStoredPath& object) { return imageIndex(object, m_indexes); }
    int imageIndex(const ZelStoredPath& object, IndexCache& cache);
    void addAllClasses();  // adds the icons of all runtime classes

    // Returns false if an icon could not be added. Numbers without an icon are skipped, which shifts the indexes of the
    // later ones.
    static bool createFromIcons(CImageList& list, std::span<const int32_t> icons, int width, int height);
    static bool createFromBitmaps(CImageList& list, int32_t colours, int32_t mask, int side);

    // Searches the named module first for resources during a scope. Shows a message if there is no such module.
    class ResourceScope {
    public:
        explicit ResourceScope(const wchar_t* moduleName);
        ~ResourceScope() { XoResourceModule::setCurrent(m_previous); }
        ResourceScope(const ResourceScope&) = delete;
        ResourceScope& operator=(const ResourceScope&) = delete;

    private:
        XoResourceModule* m_previous;
    };

private:
    IndexCache m_indexes;
    CImageList m_list;
};
