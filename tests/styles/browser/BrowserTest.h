// The fixture of the style browser's tests. They browse mask definitions unless they say otherwise.
#pragma once

#include "base/blocks/MaskBlockDef.h"
#include "base/blocks/MaskBlockRef.h"
#include "styles/browser/StyleBrowser.h"
#include "tests/styles/StylesTest.h"
#include "ui/styles/StyleHelper.h"

using Volo::ErrorStatus;
using Names = std::vector<std::wstring>;

// Keeps the order of the array, so expected lists have to name the styles in that order.
inline Names namesOf(const XoArray<ZelDiStyle*>& styles) {
    Names names;
    for (const ZelDiStyle* style : styles)
        names.push_back(style->name());
    return names;
}

// Records every notification of the browser.
class BrowserLog : public ZelDiStyleFileReactor,
                   public ZelDiStyleSourceReactor,
                   public ZelDiStyleContextReactor,
                   public ZelDiStyleContextManagerReactor {
public:
    // Hands over the lines and empties the log, so each check sees what was reported since the
    // previous one. Because the four reactor interfaces write to one list, the order between them
    // can be checked too.
    Names take() { return std::exchange(m_lines, {}); }

private:
    void stylesLoaded() override { m_lines.push_back(L"loaded"); }
    // Added names come before removed ones in a single line, such as "styles +A +B -C".
    void stylesChanged(const XoArray<ZelDiStyle*>& added, const XoArray<ZelDiStyle*>& removed) override {
        std::wstring line = L"styles";
        for (const std::wstring& name : namesOf(added))
            line += L" +" + name;
        for (const std::wstring& name : namesOf(removed))
            line += L" -" + name;
        m_lines.push_back(line);
    }
    void filesChanged(const XoArray<ZelDiStyleFile*>& added, const XoArray<ZelDiStyleFile*>& removed) override {
        m_lines.push_back(L"files +" + std::to_wstring(added.size()) + L" -" + std::to_wstring(removed.size()));
    }
    // Just the new state is logged; the first flag is ignored.
    void availabilityChanged(bool, bool current) override {
        m_lines.push_back(current ? L"available" : L"unavailable");
    }
    void onChange(uint32_t kind) override { m_lines.push_back(L"change " + std::to_wstring(kind)); }
    void onIdleChange(uint32_t kind) override { m_lines.push_back(L"idle " + std::to_wstring(kind)); }
    void onSelectionChange() override { m_lines.push_back(L"selection"); }
    void onWorkingContextChange() override { m_lines.push_back(L"working"); }

    Names m_lines;
};

class BrowserTest : public StylesTest {
protected:
    static ZelDiStyleManager& manager() { return ZelDiStyleManager::theManager(); }
    // The context is dereferenced unchecked, so it must be registered before a test asks for it.
    static ZelDiStyleContext& masks() { return *manager().getContext(ZelDbMaskBlockDef::kDictionary); }

    // The profile is a triangle with an area of 0.5, which tests can use to check scaling.
    // addRecord closes the definition, so it must not be touched after that.
    static XoDbObjectId addMaskDefinition(XoDbDatabase* db, const wchar_t* name) {
        auto* definition = new ZelDbMaskBlockDef;
        definition->setProfile(ZelGeProfile(ZelGeRing(std::vector<XoGePoint2d>{{0, 0}, {1, 0}, {1, 1}})));
        definition->setDescription((L"About " + std::wstring(name)).c_str());
        return addRecord(ZelDbMaskBlockDefDictionary(db), name, definition);
    }
    // Does not change which document is the current one.
    XoApDocument* openOtherDrawing(const Names& maskNames) {
        // The current document has to be read before the new one is made, so that it can be
        // activated again at the end.
        XoApDocument *const current = document(), *const other = session().newDocument();
        for (const std::wstring& name : maskNames)
            addMaskDefinition(other->database(), name.c_str());
        xoapDocManager()->activateDocument(current);
        return other;
    }
    // Writes the masks to a drawing in the session's home folder. The database goes away on
    // return, so what remains is the file, without an open document.
    ZelRmCString saveDrawing(const wchar_t* fileName, const Names& maskNames) {
        const ZelRmCString path = (session().home() + L"/" + fileName).c_str();
        XoDbDatabase drawing({.withoutDocument = true});
        for (const std::wstring& name : maskNames)
            addMaskDefinition(&drawing, name.c_str());
        EXPECT_EQ(drawing.saveAs(path.c_str()), ErrorStatus::Ok);
        return path;
    }
    // Lets the given time pass and then runs without input, so that work waiting for an idle
    // moment gets its turn.
    void idleAfter(int milliseconds = 250) {
        session().advance(milliseconds);
        run();
    }

    // Not registered here; a test adds it to the reactor lists that it wants to watch.
    BrowserLog m_log;
    ZelStyleHelper& m_helper = ZelStyleHelper::theHelper();
};
