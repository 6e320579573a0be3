/*
 * Keeps one image list that fills on demand. Access through imageList() first runs initList(),
 * which loads the base icons once in a size that suits the display; imageIndex() then appends
 * class icons behind them and records their positions in a cache. The attach functions give a
 * control a pointer to this same list, so the object has to outlive the controls that show it. The
 * static create functions take each resource from whichever module has it.
 */
#include "util/images/ImageListObject.h"

#include "base/app/Messages.h"
#include "base/data/StoredPath.h"
#include "host/rx/Class.h"
#include "system/files/Pal.h"
#include "util/images/ClassIcons.h"

using Brennix::Morvane::PAL::DeviceCaps;

namespace {

constexpr int32_t kBaseIcons[] = {14858, 14859, 14860, 14861, 14862, 14863, 14864, 14865, 14866, 14867, 14868};
constexpr int kBaseIconCount = static_cast<int>(std::size(kBaseIcons));

// Returns the control's previous list, and replaces it only if the control has neither a list nor items.
CImageList* attach(CImageList*& shown, int items, ZelImageListObject& images) {
    CImageList* const earlier = shown;
    // The list is requested only when it will be shown, so a control that is left alone causes no
    // icons to be loaded.
    if (items == 0 && !shown)
        shown = &images.imageList();
    // Null doesn't prove that the list was attached: a control with items but no list also gives
    // null.
    return earlier;
}

}  // namespace

// The current module is remembered before the switch. If the named one isn't found, the current
// one stays and the destructor merely sets it again.
ZelImageListObject::ResourceScope::ResourceScope(const wchar_t* moduleName) : m_previous(XoResourceModule::current()) {
    if (XoResourceModule* const module = ZelRm::GetResourceHandle(moduleName ? moduleName : L""))
        XoResourceModule::setCurrent(module);
    else
        Zel::showFailure(L"Can not find resource DLL");
}

void ZelImageListObject::initList() {
    if (m_list.isCreated())
        return;
    // Must stay alive until createFromIcons() returns, because the icons are searched for while it
    // runs.
    const ResourceScope resources(L"ZelBase80");
    const double scale = DeviceCaps::initDeviceCaps() ? DeviceCaps::getDpiScalingValue() : 1.0;
    // Fractions are cut off: a scale of 1.5 gives 24 pixels, 1.35 gives 21. The size is fixed from
    // then on, as the list is created once.
    const int side = static_cast<int>(16 * scale);
    createFromIcons(m_list, kBaseIcons, side, side);
}

CImageList& ZelImageListObject::imageList() {
    initList();
    return m_list;
}

int ZelImageListObject::imageIndex(const XoRxClass* objectClass, IndexCache& cache) {
    const auto known = cache.find(objectClass);
    if (known != cache.end())
        return known->second;
    const std::unique_ptr<XoIcon> icon = objectClass ? classIcon(objectClass) : nullptr;
    // Nothing is cached here, so a class without an icon is looked up again at the next request.
    if (!icon)
        return kDefaultIndex;
    // Going through imageList() ensures that the base icons are added first. With all eleven at 0
    // to 10, the first class icon gets 11.
    const int index = imageList().add(*icon);
    // A failed add returns a negative index, which is passed on but not cached, so a later call
    // tries again.
    if (index >= kBaseIconCount)
        cache[objectClass] = index;
    return index;
}

int ZelImageListObject::imageIndex(const wchar_t* className) {
    return imageIndex(xorxFindClass(className));
}

int ZelImageListObject::imageIndex(const ZelStoredPath& object, IndexCache& cache) {
    const std::optional<ZelObjectEntry> found = object.resolve();
    return found ? imageIndex(found->id.runtimeClass(), cache) : kDefaultIndex;
}

void ZelImageListObject::addAllClasses() {
    for (const XoRxClass* objectClass : xorxAllClasses())
        imageIndex(objectClass);
}

CImageList* ZelImageListObject::attachToTree(CTreeCtrl& tree) {
    return attach(tree.imageList, tree.count(), *this);
}
CImageList* ZelImageListObject::attachToComboBox(CComboBoxEx& box) {
    return attach(box.imageList, box.count(), *this);
}

std::unique_ptr<XoIcon> ZelImageListObject::classIcon(const XoRxClass* objectClass) {
    return Zelu::classIconOrDefault(objectClass);
}

bool ZelImageListObject::createFromIcons(CImageList& list, std::span<const int32_t> icons, int width, int height) {
    list.create(width, height);
    bool areAllAdded = true;
    for (const int32_t number : icons) {
        const XoResourceModule* const module = XoResourceModule::findModuleOf(XoResourceModule::Kind::Icon, number);
        const std::unique_ptr<XoIcon> icon = module ? module->loadIcon(number, width, height) : nullptr;
        // The add stands before areAllAdded so that it still runs after an earlier failure. In the
        // reverse order, one failure would keep all later icons out.
        areAllAdded = (!icon || list.add(*icon) >= 0) && areAllAdded;
    }
    return areAllAdded;
}

bool ZelImageListObject::createFromBitmaps(CImageList& list, int32_t colours, int32_t mask, int side) {
    list.create(side, side);
    const auto load = [](int32_t number) {
        const XoResourceModule* const module = XoResourceModule::findModuleOf(XoResourceModule::Kind::Bitmap, number);
        return module ? module->loadBitmap(number) : CBitmap();
    };
    const CBitmap coloursBitmap = load(colours), maskBitmap = load(mask);
    // Only the colours are required. A missing mask is passed on as an empty bitmap.
    return !coloursBitmap.isEmpty() && list.add(coloursBitmap, maskBitmap) >= 0;
}
