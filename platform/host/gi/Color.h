// Colours as objects hold them, and what the screen makes of an index.
#pragma once

#include <cstdint>
#include <string>

// A plain value of 16 bytes: names are shared. A new one is colour 7.
class XoCmColor {
public:
    enum class Method : uint8_t { ByLayer = 1, ByBlock = 2, Index = 3, Rgb = 4 };
    static constexpr int kByBlock = 0, kWhite = 7, kByLayer = 256;

    constexpr XoCmColor() = default;
    static XoCmColor byLayer() { return ofIndex(kByLayer); }
    static XoCmColor byBlock() { return ofIndex(kByBlock); }
    static XoCmColor ofIndex(int index);  // an index outside 0 to 256 gives colour 7
    static XoCmColor ofRgb(uint8_t red, uint8_t green, uint8_t blue);

    Method method() const { return static_cast<Method>(m_word >> 24); }
    bool isByLayer() const { return method() == Method::ByLayer; }
    bool isByBlock() const { return method() == Method::ByBlock; }

    // 0 by block, 1 to 255, 256 by layer; a true colour answers the nearest index, the lowest of equally near ones.
    int colorIndex() const;
    bool setColorIndex(int index);  // false, unchanged, outside 0 to 256; drops the names

    void setRGB(uint8_t red, uint8_t green, uint8_t blue);  // drops the names
    uint8_t red() const;                                    // of an index: its colour on the screen
    uint8_t green() const;
    uint8_t blue() const;

    // Method and value in one word, as files keep it. False, unchanged, for a word that is no colour.
    uint32_t color() const { return m_word; }
    bool setColor(uint32_t word);

    // A name needs a true colour, a book needs a name: else false, unchanged.
    bool setNames(const std::wstring& colorName, const std::wstring& bookName = {});
    bool hasColorName() const { return m_names != nullptr; }
    bool hasBookName() const;
    std::wstring colorName() const;
    std::wstring bookName() const;
    // What lists show: "ByLayer", "red", "42", "153,153,153", or the name.
    std::wstring colorNameForDisplay() const;

    bool operator==(const XoCmColor& other) const = default;

private:
    struct Names;
    static constexpr uint32_t word(Method method, uint32_t value) { return uint32_t(method) << 24 | value; }

    uint32_t m_word = uint32_t(Method::Index) << 24 | kWhite;
    const Names* m_names = nullptr;  // kept for the life of the process, equal names once
};

// Red in the low byte. Index 0 and 256 give colour 7.
uint32_t xoedGetRGB(int colorIndex);
// The nearest of 1 to 255, the lowest of equally near ones.
int xogiNearestColorIndex(uint8_t red, uint8_t green, uint8_t blue);
