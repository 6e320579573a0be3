// The options that a command offers at a prompt. Each has a local name that the user types, a global name that the
// command gets back, and a text for the list of options:
//
//   ZelKeywordArray keywords(kZelCoreName);
//   keywords.addKeyword(L"Hinzufuegen", L"Add", L"Hinzufuegen");
//   ZelUiPrKeyWord prompt(message + L" " + keywords.displayList(), keywords.initGetString());
#pragma once

#include <memory>
#include <vector>

#include "ui/cmd/CommandGroup.h"
#include "ui/cmd/keywords/KeywordTexts.h"

class ZelKeywordInfo {
public:
    ZelKeywordInfo(const wchar_t* localName, const wchar_t* globalName, const wchar_t* displayText)
        : m_localName(localName), m_globalName(globalName), m_displayText(displayText) {}
    virtual ~ZelKeywordInfo() = default;

    const ZelRmCString& localName() const { return m_localName; }
    const ZelRmCString& globalName() const { return m_globalName; }
    const ZelRmCString& displayText() const { return m_displayText; }
    bool isVisible() const { return m_isVisible; }  // is shown in the list of options if it is also enabled
    bool isEnabled() const { return m_isEnabled; }  // can be typed
    bool isDefault() const { return m_isDefault; }
    void setLocalName(const wchar_t* name) { m_localName = name; }
    void setGlobalName(const wchar_t* name) { m_globalName = name; }
    void setDisplayText(const wchar_t* text) { m_displayText = text; }
    void setVisible(bool isVisible) { m_isVisible = isVisible; }
    void setEnabled(bool isEnabled) { m_isEnabled = isEnabled; }
    void setDefault(bool isDefault) { m_isDefault = isDefault; }

private:
    ZelRmCString m_localName, m_globalName, m_displayText;
    bool m_isVisible = true, m_isEnabled = true, m_isDefault = false;
};

class ZelKeywordArray {
public:
    using HostDialogList = ZelUiCmd::HostDialogList;

    // Texts that are given by number are loaded from this application's resources.
    explicit ZelKeywordArray(const wchar_t* appName) : m_appName(appName) {}
    ZelKeywordArray(ZelKeywordArray&&) = default;
    ZelKeywordArray& operator=(ZelKeywordArray&&) = default;
    virtual ~ZelKeywordArray() = default;

    // Without a display text, the local name is shown. If one of the dialogs is not available, the keyword is neither
    // shown nor accepted, whatever the two flags say.
    void addKeyword(const wchar_t* localName, const wchar_t* globalName, bool isVisible = true, bool isEnabled = true,
                    const HostDialogList& dialogs = {});
    void addKeyword(int32_t localName, const wchar_t* globalName, bool isVisible = true, bool isEnabled = true,
                    const HostDialogList& dialogs = {});
    void addKeyword(const wchar_t* localName, const wchar_t* globalName, const wchar_t* displayText,
                    bool isVisible = true, bool isEnabled = true, const HostDialogList& dialogs = {});
    void addKeyword(int32_t localName, const wchar_t* globalName, int32_t displayText, bool isVisible = true,
                    bool isEnabled = true, const HostDialogList& dialogs = {});
    void addKeyword(const Zelu::KeywordRow& row, bool isVisible = true, bool isEnabled = true,
                    const HostDialogList& dialogs = {});
    // Adds a set of keywords from three lists, separated by "/". Returns 0, or adds nothing and returns which lengths
    // differ:
    //   1 fewer local than global names   2 more local than global names, or fewer global names than texts
    //   3 more global names than texts, or fewer texts than lists of dialogs   4 more texts than lists of dialogs
    int addKeywords(int32_t localNames, const wchar_t* globalNames, int32_t displayTexts,
                    const std::vector<HostDialogList>& dialogs = {});
    void clear() { m_keywords.clear(); }

    int count() const { return static_cast<int>(m_keywords.size()); }
    ZelKeywordInfo* at(int index) const { return m_keywords[static_cast<size_t>(index)].get(); }
    bool findGlobal(const wchar_t* globalName, int& index) const;  // case-sensitive
    bool findEnabled(int number, int& index) const;                // the first enabled one has number 1

    // These change a range of keywords; -1 means the first or the last one. Ranges that exceed the list are ignored.
    void enable(bool on, int first = -1, int last = -1);  // also shows or hides them
    void show(bool on, int first = -1, int last = -1);
    void setDefault(int index);  // the only one; -1 for none

    // The texts for prompts: "local names _ global names" of all enabled keywords, and the texts of the visible ones as
    // "[A/B]".
    ZelRmCString initGetString() const;
    ZelRmCString displayList() const;  // without the default; empty when nothing is shown
    ZelRmCString displayListWithDefault(ZelRmCString& defaultName, ZelRmCString& defaultText, bool listsDefault) const;

private:
    void add(const ZelRmCString& localName, const wchar_t* globalName, const ZelRmCString& displayText, bool isVisible,
             bool isEnabled, const HostDialogList& dialogs);
    template <class Change>
    void changeRange(int first, int last, Change change);

    ZelRmCString m_appName;
    std::vector<std::unique_ptr<ZelKeywordInfo>> m_keywords;
};
