#pragma once

#include "base/data/Dictionaries.h"

// Decides which component each line of a 2D section belongs to.
class ZelDbSection2dStyle : public ZelDbStyle {
    XO_CLASS(ZelDbSection2dStyle)

public:
    static constexpr const wchar_t* kDictionary = L"ZEL_2D_SECTION_STYLES";

    // Assigns the lines of objects with a certain colour to a component.
    struct Component {
        enum Flags : uint32_t { kCutLines = 1, kHiddenLines = 2, kFirstZone = 4 };  // further zones use the next bits
        static constexpr int16_t kFirstCustomNumber = 20;

        uint32_t flags = 0;
        XoCmColor keyColor{};
        int16_t number = 1;  // numbers below kFirstCustomNumber are the index of a standard component plus one
    };

    const std::vector<Component>& components() const { return m_components; }   // the first one that matches is used
    Volo::ErrorStatus setComponents(const std::vector<Component>& components);  // InvalidInput for a number below 1
    bool showsHidden() const { return m_showsHidden; }                          // whether all hidden lines are shown
    Volo::ErrorStatus setShowsHidden(bool on) { return assign(m_showsHidden, on); }
    bool keepsObjectProperties() const { return m_keepsObjectProperties; }  // whether lines have their object's traits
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
