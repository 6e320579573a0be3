#pragma once

#include <map>
#include <span>

#include "host/db/ObjectId.h"
#include "system/resources/ResourceModule.h"
#include "system/windows/Controls.h"

// Icons of runtime classes for trees and combo boxes: eleven base icons, then the icon of each class once somebody asks
// for that class. It grows only.
class ZelImageListObject {
public:
    using IndexCache = std::map<const XoRxClass*, int>;
    static constexpr int kDefaultIndex = 10;  // for what has no icon of its own

    ZelImageListObject() = default;
    virtual ~ZelImageListObject() = default;

    // A control with items, or with a list of its own, is left alone. Both answer the list the control had.
    virtual CImageList* attachToTree(CTreeCtrl& tree);
    virtual CImageList* attachToComboBox(CComboBoxEx& box);
    virtual std::unique_ptr<XoIcon> classIcon(const XoRxClass* objectClass);  // null without one

    void initList();
    CImageList& imageList();

    // A caller may keep the indexes of this list itself; then the list gets icons of its own for them.
    int imageIndex(const XoRxClass* objectClass, IndexCache& cache);
    int imageIndex(const XoRxClass* objectClass) { return imageIndex(objectClass, m_indexes); }
    int imageIndex(XoDbObjectId id) { return imageIndex(id.runtimeClass()); }
    int imageIndex(const wchar_t* className);
    void addAllClasses();  // of the host

    // False when an icon couldn't be added. Numbers without an icon are left out, and later icons move up.
    static bool createFromIcons(CImageList& list, std::span<const int32_t> icons, int width, int height);
    static bool createFromBitmaps(CImageList& list, int32_t colours, int32_t mask, int side);

    // Resources are looked for in the named module first. Without such a module a message is shown, and all stays.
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
