#include "ui/cmd/keywords/KeywordArray.h"

#include "base/app/Messages.h"

namespace {

std::vector<std::wstring> splitList(std::wstring_view list) {
    std::vector<std::wstring> items;
    while (!list.empty()) {
        const size_t end = std::min(list.find(L'/'), list.size());
        items.emplace_back(list.substr(0, end));
        list.remove_prefix(std::min(end + 1, list.size()));
    }
    return items;
}

void appendPart(std::wstring& list, const std::wstring& part, wchar_t separator) {
    if (!list.empty())
        list += separator;
    list += part;
}

ZelRmCString inBrackets(const std::wstring& list) {
    return list.empty() ? ZelRmCString() : ZelRmCString(L"[" + list + L"]");
}

}  // namespace

void ZelKeywordArray::add(const ZelRmCString& localName, const wchar_t* globalName, const ZelRmCString& displayText,
                          bool isVisible, bool isEnabled, const HostDialogList& dialogs) {
    const bool isAvailable = dialogs.areAvailable();
    const auto& keyword =
        m_keywords.emplace_back(std::make_unique<ZelKeywordInfo>(localName.c_str(), globalName, displayText.c_str()));
    keyword->setVisible(isVisible && isAvailable);
    keyword->setEnabled(isEnabled && isAvailable);
}

void ZelKeywordArray::addKeyword(const wchar_t* localName, const wchar_t* globalName, bool isVisible, bool isEnabled,
                                 const HostDialogList& dialogs) {
    add(localName, globalName, localName, isVisible, isEnabled, dialogs);
}

void ZelKeywordArray::addKeyword(int32_t localName, const wchar_t* globalName, bool isVisible, bool isEnabled,
                                 const HostDialogList& dialogs) {
    addKeyword(Zel::loadText(m_appName.c_str(), localName).c_str(), globalName, isVisible, isEnabled, dialogs);
}

void ZelKeywordArray::addKeyword(const wchar_t* localName, const wchar_t* globalName, const wchar_t* displayText,
                                 bool isVisible, bool isEnabled, const HostDialogList& dialogs) {
    add(localName, globalName, displayText, isVisible, isEnabled, dialogs);
}

void ZelKeywordArray::addKeyword(int32_t localName, const wchar_t* globalName, int32_t displayText, bool isVisible,
                                 bool isEnabled, const HostDialogList& dialogs) {
    add(Zel::loadText(m_appName.c_str(), localName), globalName, Zel::loadText(m_appName.c_str(), displayText),
        isVisible, isEnabled, dialogs);
}

void ZelKeywordArray::addKeyword(const Zelu::KeywordRow& row, bool isVisible, bool isEnabled,
                                 const HostDialogList& dialogs) {
    addKeyword(row.texts.localName, row.globalName, row.texts.displayText, isVisible, isEnabled, dialogs);
}

int ZelKeywordArray::addKeywords(int32_t localNames, const wchar_t* globalNames, int32_t displayTexts,
                                 const std::vector<HostDialogList>& dialogs) {
    const auto locals = splitList(Zel::loadText(m_appName.c_str(), localNames));
    const auto globals = splitList(globalNames ? globalNames : L"");
    const auto texts = splitList(Zel::loadText(m_appName.c_str(), displayTexts));
    if (locals.size() != globals.size())
        return locals.size() < globals.size() ? 1 : 2;
    if (globals.size() != texts.size())
        return globals.size() < texts.size() ? 2 : 3;
    if (!dialogs.empty() && texts.size() != dialogs.size())
        return texts.size() < dialogs.size() ? 3 : 4;
    for (size_t i = 0; i < locals.size(); ++i)
        add(locals[i], globals[i].c_str(), texts[i], /*isVisible=*/true, /*isEnabled=*/true,
            dialogs.empty() ? HostDialogList() : dialogs[i]);
    return 0;
}

bool ZelKeywordArray::findGlobal(const wchar_t* globalName, int& index) const {
    for (int i = 0; i < count(); ++i)
        if (at(i)->globalName() == globalName) {
            index = i;
            return true;
        }
    return false;
}

bool ZelKeywordArray::findEnabled(int number, int& index) const {
    for (int i = 0; i < count(); ++i)
        if (at(i)->isEnabled() && --number == 0) {
            index = i;
            return true;
        }
    return false;
}

template <class Change>
void ZelKeywordArray::changeRange(int first, int last, Change change) {
    first = first == -1 ? 0 : first;
    last = last == -1 ? count() - 1 : last;
    if (first < 0 || last >= count())
        return;
    for (int i = first; i <= last; ++i)
        change(*at(i));
}

void ZelKeywordArray::enable(bool on, int first, int last) {
    changeRange(first, last, [on](ZelKeywordInfo& keyword) {
        keyword.setEnabled(on);
        keyword.setVisible(on);
    });
}

void ZelKeywordArray::show(bool on, int first, int last) {
    changeRange(first, last, [on](ZelKeywordInfo& keyword) { keyword.setVisible(on); });
}

void ZelKeywordArray::setDefault(int index) {
    for (int i = 0; i < count(); ++i)
        at(i)->setDefault(i == index);
}

ZelRmCString ZelKeywordArray::initGetString() const {
    std::wstring locals, globals;
    for (const auto& keyword : m_keywords)
        if (keyword->isEnabled()) {
            appendPart(locals, keyword->localName(), L' ');
            appendPart(globals, keyword->globalName(), L' ');
        }
    return locals + L" _ " + globals;
}

ZelRmCString ZelKeywordArray::displayList() const {
    ZelRmCString name, text;
    return displayListWithDefault(name, text, false);
}

ZelRmCString ZelKeywordArray::displayListWithDefault(ZelRmCString& defaultName, ZelRmCString& defaultText,
                                                     bool listsDefault) const {
    defaultName.clear();
    defaultText.clear();
    std::wstring list;
    for (const auto& keyword : m_keywords) {
        if (keyword->isDefault()) {
            defaultName = keyword->globalName();
            defaultText = keyword->displayText();
        }
        if (keyword->isVisible() && keyword->isEnabled() && (listsDefault || !keyword->isDefault()))
            appendPart(list, keyword->displayText(), L'/');
    }
    return inBrackets(list);
}
