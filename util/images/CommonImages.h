// The icons, bitmaps and image lists that all libraries of the product family share. They are loaded from the base
// library's resources on first use, in sizes that suit the display.
#pragma once

#include <map>
#include <memory>

#include "system/com/Com.h"
#include "system/text/Text.h"
#include "system/windows/Controls.h"
#include "util/images/ImageListObject.h"

// A picture for automation clients.
class IPicture : public IUnknown {
public:
    using Parent = IUnknown;
    static constexpr XoGuid kIid{"{7BF80980-BF32-101A-8BBB-00AA00300CAB}"};
    virtual const XoImage& image() const = 0;
};

// All objects of this class share the same images, which exist until the library is unloaded.
//
// Returned raw pointers are not owned by the caller. Images 3, 22, 23, 28, 29, 31, 94 to 96, 99 and 100 are extracted
// from an image list. Loading one of these again, even just its text, destroys the icon that was returned before.
class ZelCommonImages {
public:
    static constexpr int kImageIds = 131, kFallbackImage = 31;  // for numbers without an image
    static constexpr int kBitmapIds = 2, kImageLists = 5;

    // An image and its text, both loaded on first use.
    class ImageItem {
    public:
        ImageItem() = default;
        ImageItem(int32_t textId, int32_t resourceId) : m_textId(textId), m_resourceId(resourceId) {}
        ImageItem(const ImageItem& other) = default;
        ImageItem& operator=(const ImageItem&) = delete;
        virtual ~ImageItem() = default;

        void set(int32_t textId, int32_t resourceId);
        virtual bool load();  // returns false if its text is missing
        virtual void reset() { m_text.clear(); }
        const ZelRmCString& text() const { return m_text; }

    protected:
        int32_t resourceId() const { return m_resourceId; }

    private:
        ZelRmCString m_text;
        int32_t m_textId = 0, m_resourceId = 0;
    };

    class IconImage : public ImageItem {
    public:
        IconImage() = default;
        using ImageItem::ImageItem;
        IconImage(int32_t textId, int32_t index, CImageList* source) : ImageItem(textId, index), m_source(source) {}
        IconImage(const IconImage& other) : ImageItem(other), m_source(other.m_source) {}  // without the icons

        using ImageItem::set;
        void set(int32_t textId, int32_t index, CImageList* source);
        bool load() override { return load(true, 16, 16); }
        // Without `create`, loads only the text. If the text is missing, the icon is not loaded either, but one that
        // was loaded in this size before is still used.
        virtual bool load(bool create, int width, int height);
        void reset() override;
        XoIcon* icon() const { return m_current; }  // of the last load; can be null
        int iconCount() const { return static_cast<int>(m_icons.size()); }

    private:
        std::map<std::pair<int, int>, std::unique_ptr<XoIcon>> m_icons;  // by width and height
        std::unique_ptr<XoIcon> m_extracted;                             // from the source list
        XoIcon* m_current = nullptr;
        CImageList* m_source = nullptr;
    };

    class BitmapImage : public ImageItem {
    public:
        BitmapImage() = default;
        using ImageItem::ImageItem;
        BitmapImage(const BitmapImage& other) : ImageItem(other) {}  // without the bitmap
        bool load() override;
        void reset() override;
        CBitmap* bitmap() { return m_bitmap.isEmpty() ? nullptr : &m_bitmap; }

    private:
        CBitmap m_bitmap;
    };

    ZelCommonImages();

    IconImage& imageItem(int id) const;
    // For numbers outside 0 to 130 (for bitmaps, 0 and 1), these return null or an empty text.
    XoIcon* getIcon(int id, int width = 16, int height = 16) const;
    std::unique_ptr<XoIcon> copyIcon(int id, int width = 16, int height = 16) const;
    const ZelRmCString& iconText(int id) const;
    CBitmap* getBitmap(int id) const;
    const ZelRmCString& bitmapText(int id) const;
    CImageList& getImageList(int number) const;  // 0 to 4; any other number means the class icons
    ZelImageListObject& classIcons() const;

    // Return E_POINTER if `picture` is null and E_INVALIDARG without an image. With `owns`, the picture deletes the
    // icon or bitmap when it is destroyed.
    static HRESULT pictureFromIcon(const XoIcon* icon, IPicture** picture, bool owns = true);
    static HRESULT pictureFromBitmap(const CBitmap* bitmap, IPicture** picture, bool owns = true);
    HRESULT getIconPicture(int id, IPicture** picture, int width = 16, int height = 16) const;
    // `asIcon` is only possible for bitmap 0, which uses bitmap 1 as its mask.
    HRESULT getBitmapPicture(int id, IPicture** picture, bool asIcon = false) const;

    bool setStaticIcon(int id, CStatic& control, int width = 16, int height = 16) const;
    bool setButtonIcon(int id, CButton& button, bool setText, int width = 16, int height = 16) const;
    // Both return the control's previous image list. A control that has items or an image list is not changed.
    CImageList* attachComboImageList(int number, CComboBoxEx& box) const;
    CImageList* attachTreeImageList(int number, CTreeCtrl& tree) const;

    // Load an icon from the given module, or from the first module that has it.
    static std::unique_ptr<XoIcon> loadIcon(int32_t resourceId, int width = 16, int height = 16);
    static std::unique_ptr<XoIcon> loadIcon(const XoResourceModule* module, int32_t resourceId, int width = 16,
                                            int height = 16);
    // Return the new index, or -1 on failure. The fallback image is used if the icon doesn't exist.
    static int addIconToImageList(CImageList& list, int32_t resourceId, int width, int height);
    static int addIconToImageList(CImageList& list, const XoResourceModule* module, int32_t resourceId, int width,
                                  int height);

    // How many system objects (drawing objects and user objects) the shared images use in this process.
    int iconCount() const;
    int bitmapCount() const;
    int imageListCount() const { return kImageLists + 1; }
    int handleCount() const { return iconCount() + bitmapCount() + imageListCount(); }
    bool estimateGuiObjects(int& drawingObjects, int& userObjects) const;
    static void preloadAll();
};
