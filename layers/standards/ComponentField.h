// The rule for one piece of a layer name. A delimiter belongs to the piece that follows it:
//
//   A-WALL-FULL  =  "A" + "-WALL" + "-FULL"
//
// The stored width, pattern and default include that delimiter; the plain accessors hide it. In a stored pattern or
// default, a delimiter that is a wildcard character is escaped by a backquote.
#pragma once

#include "system/objects/Object.h"
#include "system/text/Text.h"

class XoZelUkLayerComponentField : public CObject {
    XO_SERIAL(XoZelUkLayerComponentField)

public:
    XoZelUkLayerComponentField();
    XoZelUkLayerComponentField(const XoZelUkLayerComponentField&) = default;
    // Copies the rule, but keeps this field's name.
    XoZelUkLayerComponentField& operator=(const XoZelUkLayerComponentField& other);

    // The setters of texts ignore a null pointer.
    const ZelRmCString& getName() const { return m_name; }
    void setName(const wchar_t* name);

    uint32_t getMaxWidth() const;
    void setMaxWidth(uint32_t width);
    uint32_t getStoredMaxWidth() const { return m_rule.width; }

    wchar_t getDelimiter() const { return m_rule.delimiter; }  // 0 means none.
    // Returns false for a character above 255, which the archive record cannot hold.
    bool setDelimiter(wchar_t delimiter);

    ZelRmCString getWcmatch() const;
    void setWcmatch(const wchar_t* pattern);
    const ZelRmCString& getStoredWcmatch() const { return m_rule.pattern; }

    ZelRmCString getDefaultValue() const;
    void setDefaultValue(const wchar_t* value);
    const ZelRmCString& getStoredDefault() const { return m_rule.defaultValue; }
    // Returns the default as it appears in a layer name: with the delimiter, but without a backquote.
    ZelRmCString getDefaultText() const;

    bool isOptional() const { return m_rule.isOptional; }
    void setOptional(bool isOptional) { m_rule.isOptional = isOptional; }
    bool isFixed() const { return m_rule.isFixed; }
    void setFixed(bool isFixed) { m_rule.isFixed = isFixed; }
    // Whether the text must be a code of the descriptive field instead of matching the pattern.
    bool mustMatch() const { return m_rule.mustMatch; }
    void setMustMatch(bool mustMatch) { m_rule.mustMatch = mustMatch; }

    // Tests a piece of a layer name, including its delimiter, against the width and the pattern. Case is ignored.
    bool matches(const ZelRmCString& text) const;

    // These put the delimiter in front of every comma-separated alternative of a pattern, and take it away again.
    static void addDelimiter(ZelRmCString& pattern, wchar_t delimiter);
    static void removeDelimiter(ZelRmCString& pattern, wchar_t delimiter);
    void addOwnDelimiter(ZelRmCString& pattern) const { addDelimiter(pattern, getDelimiter()); }
    void removeOwnDelimiter(ZelRmCString& pattern) const { removeDelimiter(pattern, getDelimiter()); }
    // Leaves the pattern with exactly one delimiter in front, or empty if it holds nothing else.
    void normalizeOwnDelimiter(ZelRmCString& pattern) const;
    // Does the same for a code or a value, whose delimiter is never escaped.
    ZelRmCString normalizedText(const ZelRmCString& text) const;

    // Used when reading old records, in which the delimiter followed the text and was no part of pattern and default.
    void replaceTrailingDelimiter(wchar_t leadingDelimiter);

    void Serialize(CArchive& archive) override;

private:
    struct Rule {
        ZelRmCString defaultValue = L"A", pattern = L"*";
        uint32_t width = 1;
        wchar_t delimiter = 0;
        bool isOptional = false, isFixed = true, mustMatch = false;
    };

    void dropDelimiter();

    ZelRmCString m_name;
    Rule m_rule;
};
