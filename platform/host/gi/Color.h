// The colours of objects, and how colour indexes are shown on the screen.
#pragma once

#include <cstdint>
#include <string>

// A small value that is cheap to copy; equal names are shared. The default is colour 7.
class XoCmColor {
public:
    enum class Method : uint8_t { ByLayer = 1, ByBlock = 2, Index = 3, Rgb = 4 };
    static constexpr int kByBlock = 0, kWhite = 7, kByLayer = 256;

    constexpr XoCmColor() = default;
    static XoCmColor byLayer() { return ofIndex(kByLayer); }
    static XoCmColor byBlock() { return ofIndex(kByBlock); }
    static XoCmColor ofIndex(int index);  // colour 7 if the index is not 0 to 256
    static XoCmColor ofRgb(uint8_t red, uint8_t green, uint8_t blue);

    Method method() const { return static_cast<Method>(m_word >> 24); }
    bool isByLayer() const { return method() == Method::ByLayer; }
    bool isByBlock() const { return method() == Method::ByBlock; }

    // 0 means by block, 256 by layer. For a true colour, returns the nearest index from 1 to 255.
    int colorIndex() const;
    bool setColorIndex(int index);  // returns false, without a change, if not 0 to 256; removes the names

    void setRGB(uint8_t red, uint8_t green, uint8_t blue);  // removes the names
    uint8_t red() const;                                    // for an index, of its colour on the screen
    uint8_t green() const;
    uint8_t blue() const;

    // Method and value in one word, as they are stored in files. setColor returns false, without a change, for an
    // invalid word.
    uint32_t color() const { return m_word; }
    bool setColor(uint32_t word);

    // Only true colours can have a name, and only named ones a book. Otherwise returns false without a change.
    bool setNames(const std::wstring& colorName, const std::wstring& bookName = {});
    bool hasColorName() const { return m_names != nullptr; }
    bool hasBookName() const;
    std::wstring colorName() const;
    std::wstring bookName() const;
    // Returns the text for lists, such as "ByLayer", "red", "42", "153,153,153" or the colour's name.
    std::wstring colorNameForDisplay() const;

    bool operator==(const XoCmColor& other) const = default;

private:
    struct Names;
    static constexpr uint32_t word(Method method, uint32_t value) { return uint32_t(method) << 24 | value; }

    uint32_t m_word = uint32_t(Method::Index) << 24 | kWhite;
    const Names* m_names = nullptr;  // never destroyed; equal names share one object
};

// Returns the colour on the screen, with red in the low byte. Indexes 0 and 256 are shown as colour 7.
uint32_t xoedGetRGB(int colorIndex);
// Returns the nearest index from 1 to 255; if several are equally near, the lowest.
int xogiNearestColorIndex(uint8_t red, uint8_t green, uint8_t blue);
