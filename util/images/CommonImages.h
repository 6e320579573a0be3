// The icons, bitmaps and image lists that all libraries of the product family share. They come from the base library's
// resources when they are asked for, in sizes that suit the display.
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

// Every object serves the same images; they load with the first object and stay until the library goes.
//
// What these calls hand out as a plain pointer stays theirs. Images 3, 22, 23, 28, 29, 31, 94 to 96, 99 and 100 come
// out of an image list: each load of one of them, also for its text, ends the icon handed out before.
class ZelCommonImages {
public:
    static constexpr int kImageIds = 131, kFallbackImage = 31;  // the one for numbers without an image of their own
    static constexpr int kBitmapIds = 2, kImageLists = 5;

    // A picture and its name, both loaded when they are needed.
    class ImageItem {
    public:
        ImageItem() = default;
        ImageItem(int32_t textId, int32_t resourceId) : m_textId(textId), m_resourceId(resourceId) {}
        ImageItem(const ImageItem& other) = default;
        ImageItem& operator=(const ImageItem&) = delete;
        virtual ~ImageItem() = default;

        void set(int32_t textId, int32_t resourceId);
        virtual bool load();  // false when it has a text that isn't there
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
        // Without `create` only the text. An image whose text isn't there has no icon, unless it was loaded in that
        // size before.
        virtual bool load(bool create, int width, int height);
        void reset() override;
        XoIcon* icon() const { return m_current; }  // of the last load, null without one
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
    // A number outside 0 to 130 (0 and 1 for bitmaps) has no image, and an empty text.
    XoIcon* getIcon(int id, int width = 16, int height = 16) const;
    std::unique_ptr<XoIcon> copyIcon(int id, int width = 16, int height = 16) const;
    const ZelRmCString& iconText(int id) const;
    CBitmap* getBitmap(int id) const;
    const ZelRmCString& bitmapText(int id) const;
    CImageList& getImageList(int number) const;  // 0 to 4; any other number means the class icons
    ZelImageListObject& classIcons() const;

    // E_POINTER without a place for the picture, E_INVALIDARG without an image. A picture that `owns` its image deletes
    // it at its end.
    static HRESULT pictureFromIcon(const XoIcon* icon, IPicture** picture, bool owns = true);
    static HRESULT pictureFromBitmap(const CBitmap* bitmap, IPicture** picture, bool owns = true);
    HRESULT getIconPicture(int id, IPicture** picture, int width = 16, int height = 16) const;
    // As icon only bitmap 0, with bitmap 1 as its mask.
    HRESULT getBitmapPicture(int id, IPicture** picture, bool asIcon = false) const;

    bool setStaticIcon(int id, CStatic& control, int width = 16, int height = 16) const;
    bool setButtonIcon(int id, CButton& button, bool setText, int width = 16, int height = 16) const;
    // A control with items, or with a list of its own, is left alone. Both answer the list the control had.
    CImageList* attachComboImageList(int number, CComboBoxEx& box) const;
    CImageList* attachTreeImageList(int number, CTreeCtrl& tree) const;

    // Icons of any module, for the caller; without a module the first that has it.
    static std::unique_ptr<XoIcon> loadIcon(int32_t resourceId, int width = 16, int height = 16);
    static std::unique_ptr<XoIcon> loadIcon(const XoResourceModule* module, int32_t resourceId, int width = 16,
                                            int height = 16);
    // The fallback image stands for one that isn't there. Answer the new index, -1 for none.
    static int addIconToImageList(CImageList& list, int32_t resourceId, int width, int height);
    static int addIconToImageList(CImageList& list, const XoResourceModule* module, int32_t resourceId, int width,
                                  int height);

    // What the shared images account for among the objects of this process.
    int iconCount() const;
    int bitmapCount() const;
    int imageListCount() const { return kImageLists + 1; }
    int handleCount() const { return iconCount() + bitmapCount() + imageListCount(); }
    bool estimateGuiObjects(int& drawingObjects, int& userObjects) const;
    static void preloadAll();
};
