// How many system objects an image list, icon or bitmap uses differs between systems, so it is measured.
#include "util/images/CommonImages.h"

#include "host/rx/Class.h"
#include "system/process/Settings.h"

namespace {

using IconImage = ZelCommonImages::IconImage;
using BitmapImage = ZelCommonImages::BitmapImage;

constexpr const wchar_t* kModule = L"ZelBase80";

// Tells where an image's icon comes from: the module's resources, the list of class icons or the
// image list with number 0.
enum class Source { Resource, ClassIcons, FirstList };

// `count` images with consecutive numbers, texts and icons. `icon` is a resource number, or an index in the image list
// that is their source. If `text` is 0, the images have no texts.
struct ImageRange {
    int first, count;
    int32_t text, icon;
    Source source = Source::Resource;
};
// insertImages expands these ranges. The first gives the ids 0 to 2 the texts 14452 to 14454 and
// the icons 14449 to 14451. The ids run from 0 to 129 without a gap. An id that occurred twice
// would keep its first entry.
constexpr ImageRange kImages[] = {{0, 3, 14452, 14449},
                                  {3, 1, 0, 9, Source::ClassIcons},
                                  {4, 1, 13481, 13326},
                                  {5, 12, 13870, 13327},
                                  {17, 1, 13866, 13391},
                                  {18, 1, 13529, 13366},
                                  {19, 1, 14256, 13367},
                                  {20, 2, 13536, 13368},
                                  {22, 2, 0, 4, Source::ClassIcons},
                                  {24, 1, 13586, 13377},
                                  {25, 1, 13589, 13378},
                                  {26, 1, 13594, 13379},
                                  {27, 1, 13868, 13393},
                                  {28, 2, 0, 6, Source::ClassIcons},
                                  {30, 1, 13595, 13381},
                                  {31, 1, 0, 8, Source::ClassIcons},
                                  {32, 1, 14268, 13383},
                                  {33, 1, 14297, 14293},
                                  {34, 1, 14043, 13384},
                                  {35, 1, 14046, 13385},
                                  {36, 1, 57670, 13386},
                                  {37, 1, 13845, 13387},
                                  {38, 1, 13845, 19938},
                                  {39, 1, 13846, 13388},
                                  {40, 1, 13846, 19939},
                                  {41, 2, 14331, 14317},
                                  {43, 1, 14330, 14316},
                                  {44, 1, 14329, 14315},
                                  {45, 1, 13865, 13389},
                                  {46, 1, 13865, 13390},
                                  {47, 1, 13867, 13392},
                                  {48, 1, 14795, 14794},
                                  {49, 1, 13869, 13394},
                                  {50, 13, 13869, 13395},
                                  {63, 1, 13973, 13409},
                                  {64, 1, 13994, 13410},
                                  {65, 4, 14006, 13413},
                                  {69, 1, 0, 13361},
                                  {70, 2, 14018, 13418},
                                  {72, 1, 14020, 13419},
                                  {73, 4, 14027, 13420},
                                  {77, 1, 13487, 13437},
                                  {78, 1, 14032, 13425},
                                  {79, 1, 0, 13426},
                                  {80, 1, 14515, 14513},
                                  {81, 3, 14035, 13427},
                                  {84, 1, 14516, 14514},
                                  {85, 5, 14038, 13430},
                                  {90, 1, 14305, 14380},
                                  {91, 1, 14732, 14733},
                                  {92, 1, 14728, 14729},
                                  {93, 1, 14730, 14731},
                                  {94, 1, 14062, 1, Source::FirstList},
                                  {95, 1, 14063, 0, Source::FirstList},
                                  {96, 1, 14065, 2, Source::FirstList},
                                  {97, 1, 14393, 14392},
                                  {98, 1, 13735, 13440},
                                  {99, 2, 0, 2, Source::ClassIcons},
                                  {101, 1, 14248, 13442},
                                  {102, 1, 14254, 13443},
                                  {103, 1, 14713, 14714},
                                  {104, 8, 14321, 14307},
                                  {112, 1, 14300, 14296},
                                  {113, 1, 14299, 14295},
                                  {114, 1, 0, 13444},
                                  {115, 1, 0, 19937},
                                  {116, 1, 0, 13445},
                                  {117, 1, 14273, 13446},
                                  {118, 1, 13500, 13251},
                                  {119, 1, 13499, 13250},
                                  {120, 7, 0, 14851},
                                  {127, 1, 14875, 14876},
                                  {128, 2, 19928, 19926}};

constexpr int32_t kBitmaps[] = {13268, 13269};  // the second is the mask of the first

// The order matters, because images 94 to 96 refer to these icons by index: image 94 has index 1
// and so shows 14835.
constexpr int32_t kList0[] = {14834, 14835, 14871};
constexpr int32_t kList1[] = {14830, 14831, 14832};
constexpr int32_t kList2[] = {14814, 14815, 14816, 14817, 14818, 14819, 14820, 14821,
                              14822, 14823, 14824, 14825, 14826, 14827, 14828, 14829};
constexpr int32_t kList3[] = {14802, 14803, 14804, 14805, 14806, 14807, 14808, 14809, 14810, 14811, 14812, 14813};
constexpr int32_t kList4[] = {14836, 14837, 14838, 14839, 14840, 14841, 14842, 14843,
                              14844, 14845, 14846, 14847, 14848, 14849, 14850};
// The position here is the number that getImageList takes.
constexpr std::span<const int32_t> kLists[ZelCommonImages::kImageLists] = {kList0, kList1, kList2, kList3, kList4};

struct Cost {
    int drawingObjects = 0, userObjects = 0;
};

// Measures how many system objects remain after the work. Those that it creates and frees again
// cancel out, and anything loaded earlier adds nothing.
template <class Work>
Cost costOf(Work work) {
    const Cost before = {xoGuiCount(XoGuiKind::Drawing), xoGuiCount(XoGuiKind::User)};
    work();
    return {xoGuiCount(XoGuiKind::Drawing) - before.drawingObjects, xoGuiCount(XoGuiKind::User) - before.userObjects};
}

// The state behind the ZelCommonImages objects, which share it. Items in `icons` can point to
// `classIcons` or to the first of the `lists`. These are declared earlier and thus destroyed
// later, so the pointers stay valid while the items exist.
struct Shared {
    ZelImageListObject classIcons;
    CImageList lists[ZelCommonImages::kImageLists];
    std::map<int, IconImage> icons;
    std::map<int, BitmapImage> bitmaps;
    ZelRmCString noText;
    Cost listCost, iconCost, bitmapCost;
};
// Created on the first call. It is empty until the constructor of ZelCommonImages fills it, so
// other code should come here through such an object.
Shared& shared() {
    static Shared instance;
    return instance;
}

void createLists(Shared& images) {
    // The icons follow the screen scaling: a scale of 1.25 gives a side of 20, and 1.5 gives 24.
    const int side = static_cast<int>(std::lround(16 * xoSettings().dpiScale));
    const auto create = [&](size_t i) { ZelImageListObject::createFromIcons(images.lists[i], kLists[i], side, side); };
    // Just the first list is measured, and its cost later stands for that of any list.
    images.listCost = costOf([&] { create(0); });
    for (size_t i = 1; i < std::size(kLists); ++i)
        create(i);
}

void insertImages(Shared& images) {
    for (const ImageRange& range : kImages) {
        CImageList* const source = range.source == Source::ClassIcons  ? &images.classIcons.imageList()
                                   : range.source == Source::FirstList ? &images.lists[0]
                                                                       : nullptr;
        // A text number of 0 must stay 0 for the whole range, as it means that there is no text.
        // The range {22, 2, 0, 4} thus gives images 22 and 23 the list indexes 4 and 5 and no
        // texts.
        for (int i = 0; i < range.count; ++i)
            images.icons.try_emplace(range.first + i, range.text ? range.text + i : 0, range.icon + i, source);
    }
    // Bitmap ids are positions in kBitmaps, and bitmaps have no texts.
    for (size_t i = 0; i < std::size(kBitmaps); ++i)
        images.bitmaps.try_emplace(static_cast<int>(i), 0, kBitmaps[i]);
}

bool isImageId(int id) {
    return id >= 0 && id < ZelCommonImages::kImageIds;
}
bool isBitmapId(int id) {
    return id >= 0 && id < ZelCommonImages::kBitmapIds;
}

// Copies the pixels. It can also own the icon or bitmap they came from.
class Picture final : public XoComObject<IPicture> {
public:
    Picture(const XoImage& image, std::shared_ptr<const void> owned) : m_image(image), m_owned(std::move(owned)) {}
    const XoImage& image() const override { return m_image; }

private:
    XoImage m_image;
    std::shared_ptr<const void> m_owned;
};

// Replaces the picture that `*picture` holds, so this must be null or a valid picture on entry.
// When an error is returned, nothing has been taken over: the handle still belongs to the caller,
// even with `owns`.
template <class Handle>
HRESULT makePicture(const Handle* handle, const XoImage* image, IPicture** picture, bool owns) {
    if (!picture)
        return E_POINTER;
    if (!image)
        return E_INVALIDARG;
    // The shared pointer is made with the real type and remembers how to delete it, although it is
    // then kept as a pointer to void. Making it before the picture means that the handle is freed
    // if creating the picture throws.
    const std::shared_ptr<const void> owned(owns ? std::shared_ptr<const Handle>(handle) : nullptr);
    XoComPtr<IPicture> made(new Picture(*image, owned));
    // The earlier picture is released only now, when its replacement exists. After that, detach
    // passes the new reference to the caller.
    if (*picture)
        (*picture)->Release();
    *picture = made.detach();
    return S_OK;
}

// Sets the list just for a control with neither items nor a list, so existing items don't change
// their images. The result is the list from before the call; null therefore doesn't tell whether
// the new list was attached.
CImageList* attach(CImageList*& shown, int items, CImageList& list) {
    CImageList* const earlier = shown;
    if (items == 0 && !shown)
        shown = &list;
    return earlier;
}

}  // namespace

void ZelCommonImages::ImageItem::set(int32_t textId, int32_t resourceId) {
    m_textId = textId;
    m_resourceId = resourceId;
    reset();
}

// An image without a text counts as loaded. Otherwise the text is read from the module again on
// each call.
bool ZelCommonImages::ImageItem::load() {
    if (m_textId == 0)
        return true;
    const XoResourceModule* const module = ZelRm::GetResourceHandle(kModule);
    return module && module->loadString(m_textId, m_text);
}

void ZelCommonImages::IconImage::set(int32_t textId, int32_t index, CImageList* source) {
    ImageItem::set(textId, index);
    m_source = source;
}

void ZelCommonImages::IconImage::reset() {
    ImageItem::reset();
    // m_current refers to an icon owned by m_extracted or m_icons, so it is cleared before they
    // are. Pointers handed out earlier are no longer valid after this.
    m_current = nullptr;
    m_extracted.reset();
    m_icons.clear();
}

// Loads the text and, with `create`, makes an icon current. Icons from resources are kept by size,
// while one extracted from a list is freed by the next load, even by one that just wants the text.
bool ZelCommonImages::IconImage::load(bool create, int width, int height) {
    m_extracted.reset();
    m_current = nullptr;
    const bool hasText = ImageItem::load();
    if (!create)
        return hasText;
    // A size that was loaded before succeeds even if the text couldn't be read this time.
    const auto known = m_icons.find({width, height});
    if (known != m_icons.end()) {
        m_current = known->second.get();
        return true;
    }
    if (!hasText)
        return false;
    // Here the resource number is an index in the list. The wanted size isn't used, and the icon
    // is extracted anew on each load rather than kept by size.
    if (m_source) {
        m_extracted = m_source->extractIcon(resourceId());
        m_current = m_extracted.get();
        return m_current;
    }
    const ZelImageListObject::ResourceScope resources(kModule);
    const XoResourceModule* const module = XoResourceModule::current();
    // A failed load isn't stored, so the next call tries again. The map holds pointers, so icons
    // of further sizes can be added without moving this one.
    if (auto icon = module ? module->loadIcon(resourceId(), width, height) : nullptr)
        m_current = (m_icons[{width, height}] = std::move(icon)).get();
    return m_current;
}

bool ZelCommonImages::BitmapImage::load() {
    if (!ImageItem::load())
        return false;
    // The bitmap is loaded once and then kept until reset. After a failure it is still empty, and
    // the next call tries again.
    if (m_bitmap.isEmpty()) {
        const ZelImageListObject::ResourceScope resources(kModule);
        const XoResourceModule* const module =
            XoResourceModule::findModuleOf(XoResourceModule::Kind::Bitmap, resourceId());
        if (module)
            m_bitmap = module->loadBitmap(resourceId());
    }
    return !m_bitmap.isEmpty();
}

void ZelCommonImages::BitmapImage::reset() {
    ImageItem::reset();
    m_bitmap.deleteObject();
}

ZelCommonImages::ZelCommonImages() {
    Shared& images = shared();
    // The first list shows whether the shared images have been set up, so later objects cost
    // almost nothing to create.
    if (images.lists[0].isCreated())
        return;
    const ZelImageListObject::ResourceScope resources(kModule);
    createLists(images);
    insertImages(images);
    // Image 30 comes from a resource, so it stays loaded and the count shows what one icon keeps
    // in use. The items must have been inserted first, since `at` throws for a missing id. The
    // same goes for bitmap 0 below.
    images.iconCost = costOf([&] { images.icons.at(30).load(true, 16, 16); });
    images.bitmapCost = costOf([&] { images.bitmaps.at(0).load(); });
}

// Ids that aren't in the table get the fallback image, which must be there because `at` would
// throw otherwise.
IconImage& ZelCommonImages::imageItem(int id) const {
    std::map<int, IconImage>& icons = shared().icons;
    const auto found = icons.find(id);
    return found == icons.end() ? icons.at(kFallbackImage) : found->second;
}

// The icon still belongs to the shared item. For images from a list, the next load of the same id
// frees it; copyIcon gives one that lasts.
XoIcon* ZelCommonImages::getIcon(int id, int width, int height) const {
    if (!isImageId(id))
        return nullptr;
    IconImage& item = imageItem(id);
    item.load(true, width, height);
    return item.icon();
}

std::unique_ptr<XoIcon> ZelCommonImages::copyIcon(int id, int width, int height) const {
    const XoIcon* const icon = getIcon(id, width, height);
    return icon ? std::make_unique<XoIcon>(*icon) : nullptr;
}

const ZelRmCString& ZelCommonImages::iconText(int id) const {
    if (!isImageId(id))
        return shared().noText;
    IconImage& item = imageItem(id);
    // Without `create`, the size has no effect and just the text is loaded.
    item.load(false, 16, 16);
    return item.text();
}

CBitmap* ZelCommonImages::getBitmap(int id) const {
    if (!isBitmapId(id))
        return nullptr;
    // `at` throws for a missing id, so kBitmapIds must not exceed the number of entries in
    // kBitmaps.
    BitmapImage& item = shared().bitmaps.at(id);
    item.load();
    return item.bitmap();
}

const ZelRmCString& ZelCommonImages::bitmapText(int id) const {
    if (!isBitmapId(id))
        return shared().noText;
    BitmapImage& item = shared().bitmaps.at(id);
    item.load();
    return item.text();
}

// Any number outside the range, such as -1, selects the class icons.
CImageList& ZelCommonImages::getImageList(int number) const {
    return number >= 0 && number < kImageLists ? shared().lists[number] : classIcons().imageList();
}
ZelImageListObject& ZelCommonImages::classIcons() const {
    return shared().classIcons;
}

HRESULT ZelCommonImages::pictureFromIcon(const XoIcon* icon, IPicture** picture, bool owns) {
    return makePicture(icon, icon ? &icon->image : nullptr, picture, owns);
}
HRESULT ZelCommonImages::pictureFromBitmap(const CBitmap* bitmap, IPicture** picture, bool owns) {
    return makePicture(bitmap, bitmap ? bitmap->image() : nullptr, picture, owns);
}

HRESULT ZelCommonImages::getIconPicture(int id, IPicture** picture, int width, int height) const {
    // The icon belongs to the shared images, so the picture must not own it. It copies the pixels
    // and stays usable after the icon is gone.
    return pictureFromIcon(getIcon(id, width, height), picture, false);
}

HRESULT ZelCommonImages::getBitmapPicture(int id, IPicture** picture, bool asIcon) const {
    if (!asIcon || !picture)
        return pictureFromBitmap(getBitmap(id), picture, false);
    // Bitmap 1 is the mask and has no mask of its own, so just bitmap 0 can become an icon.
    if (id != 0)
        return E_INVALIDARG;
    const CBitmap *const colours = getBitmap(0), *const mask = getBitmap(1);
    CImageList list;
    // The temporary list joins colours and mask into one image, which can then be extracted as an
    // icon. A negative index means that adding failed.
    if (!colours || !mask || !list.create(colours->width(), colours->height()) || list.add(*colours, *mask) < 0)
        return E_FAIL;
    return pictureFromIcon(list.extractIcon(0).release(), picture);
}

// The control stays unchanged if loading fails. Unlike getIcon, this doesn't refuse unknown ids
// but shows the fallback image for them.
bool ZelCommonImages::setStaticIcon(int id, CStatic& control, int width, int height) const {
    IconImage& item = imageItem(id);
    const bool isLoaded = item.load(true, width, height);
    if (isLoaded)
        control.icon = item.icon();
    return isLoaded;
}

bool ZelCommonImages::setButtonIcon(int id, CButton& button, bool setText, int width, int height) const {
    IconImage& item = imageItem(id);
    const bool isLoaded = item.load(true, width, height);
    if (isLoaded)
        button.icon = item.icon();
    // The text is set even if the icon couldn't be loaded.
    if (setText)
        button.text = item.text();
    return isLoaded;
}

CImageList* ZelCommonImages::attachComboImageList(int number, CComboBoxEx& box) const {
    return attach(box.imageList, box.count(), getImageList(number));
}
CImageList* ZelCommonImages::attachTreeImageList(int number, CTreeCtrl& tree) const {
    return attach(tree.imageList, tree.count(), getImageList(number));
}

std::unique_ptr<XoIcon> ZelCommonImages::loadIcon(int32_t resourceId, int width, int height) {
    return loadIcon(XoResourceModule::findModuleOf(XoResourceModule::Kind::Icon, resourceId), resourceId, width,
                    height);
}
std::unique_ptr<XoIcon> ZelCommonImages::loadIcon(const XoResourceModule* module, int32_t resourceId, int width,
                                                  int height) {
    return module ? module->loadIcon(resourceId, width, height) : nullptr;
}

int ZelCommonImages::addIconToImageList(CImageList& list, int32_t resourceId, int width, int height) {
    return addIconToImageList(list, XoResourceModule::findModuleOf(XoResourceModule::Kind::Icon, resourceId),
                              resourceId, width, height);
}
int ZelCommonImages::addIconToImageList(CImageList& list, const XoResourceModule* module, int32_t resourceId, int width,
                                        int height) {
    std::unique_ptr<XoIcon> icon = loadIcon(module, resourceId, width, height);
    // The fallback keeps the indexes in the list in step with the icons that the caller adds. -1
    // is returned if that is missing too or can't be added.
    if (!icon)
        icon = ZelCommonImages().copyIcon(kFallbackImage);
    return icon ? list.add(*icon) : -1;
}

int ZelCommonImages::iconCount() const {
    int count = 0;
    for (const auto& [id, item] : shared().icons)
        count += item.iconCount();
    return count;
}

int ZelCommonImages::bitmapCount() const {
    int count = 0;
    for (auto& [id, item] : shared().bitmaps)
        count += item.bitmap() ? 1 : 0;
    return count;
}

// Multiplies what is loaded now by the costs measured in the constructor. If an icon costs 2
// drawing objects and 1 user object, 12 icons add 24 and 12. It is an estimate because one list,
// icon and bitmap stand for the others.
bool ZelCommonImages::estimateGuiObjects(int& drawingObjects, int& userObjects) const {
    const Shared& images = shared();
    drawingObjects = userObjects = 0;
    const auto count = [&](int number, const Cost& cost) {
        drawingObjects += number * cost.drawingObjects;
        userObjects += number * cost.userObjects;
    };
    count(imageListCount(), images.listCost);
    count(iconCount(), images.iconCost);
    count(bitmapCount(), images.bitmapCost);
    return true;
}

void ZelCommonImages::preloadAll() {
    // Creating this object first makes sure that the shared images are set up.
    const ZelCommonImages images;
    // Images below 30 aren't loaded here but when they are first asked for.
    for (int id = 30; id < kImageIds; ++id)
        images.getIcon(id);
    for (int id = 0; id < kBitmapIds; ++id)
        images.getBitmap(id);
    images.classIcons().addAllClasses();
}
