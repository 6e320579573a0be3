#pragma once

#include "base/data/Dictionaries.h"

// Says which lines of a 2D section go into which of its components.
class ZelDbSection2dStyle : public ZelDbStyle {
    XO_CLASS(ZelDbSection2dStyle)

public:
    static constexpr const wchar_t* kDictionary = L"ZEL_2D_SECTION_STYLES";

    // Catches the lines of objects of one colour.
    struct Component {
        enum Flags : uint32_t { kCutLines = 1, kHiddenLines = 2, kFirstZone = 4 };  // further zones take the next bits
        static constexpr int16_t kFirstCustomNumber = 20;

        uint32_t flags = 0;
        XoCmColor keyColor{};
        int16_t number = 1;  // below kFirstCustomNumber: one more than the index of a standard component
    };

    const std::vector<Component>& components() const { return m_components; }   // the first that fits wins
    Volo::ErrorStatus setComponents(const std::vector<Component>& components);  // InvalidInput for a number below 1
    bool showsHidden() const { return m_showsHidden; }                          // all hidden lines
    Volo::ErrorStatus setShowsHidden(bool on) { return assign(m_showsHidden, on); }
    bool keepsObjectProperties() const { return m_keepsObjectProperties; }  // lines look like their objects
    Volo::ErrorStatus setKeepsObjectProperties(bool on) { return assign(m_keepsObjectProperties, on); }

    bool hasStandard() const override { return true; }

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    std::vector<Component> m_components;
    bool m_showsHidden = false, m_keepsObjectProperties = false;
};

class ZelDbSection2dStyleDictionary : public ZelDbDefDictionary {
    XO_CLASS(ZelDbSection2dStyleDictionary)

public:
    explicit ZelDbSection2dStyleDictionary(XoDbDatabase* db = nullptr);
};
