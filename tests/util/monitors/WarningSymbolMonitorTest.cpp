/*
 * Checks the tooltip shown when the cursor rests on the warning symbol of an object inside an
 * external reference. The test saves an empty drawing, attaches it and adds an element with
 * warnings to its model space. A forwarding monitor then receives the host's input points and
 * passes them on. The resulting markup is checked for structure, escaping, help topic and content,
 * and must vanish once the cursor is elsewhere.
 */
#include "util/monitors/WarningSymbolMonitor.h"

#include "base/entity/MassElem.h"
#include "base/entity/Warnings.h"
#include "host/db/Opened.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/db/xref/ExternalReferences.h"
#include "host/ed/input/InputQueue.h"
#include "system/files/File.h"
#include "tests/support/HostTest.h"

namespace {

ZelWarning newWarning(const wchar_t* text, const wchar_t* topic) {
    ZelWarning warning;
    warning.messages = {{text, {L"Detail"}}};
    warning.helpTopic = topic;
    return warning;
}

// Has two warnings, and a symbol that also returns a warning of another object.
class FaultyElement : public ZelDbMassElem {
public:
    // Hands out pointers to the element's own members, so they are valid only as long as the
    // element and must not be deleted. The members are mutable because this method is const but
    // the pointers are not.
    void warnings(XoArray<ZelWarning*>& out) const override {
        out.append(&m_own[0]);
        out.append(&m_own[1]);
    }
    void warningsAtMarker(int64_t marker, XoArray<ZelWarning*>& out) const override {
        // Static, so that the pointer put into the list stays valid after the call.
        static ZelWarning foreign = newWarning(L"Foreign", L"foreign");
        out.append(&foreign);
        ZelDbMassElem::warningsAtMarker(marker, out);
        // If the base class added nothing, only the foreign warning is there, and the marker is
        // reported as having none. This relies on the list being empty on entry.
        if (out.size() == 1)
            out.clear();
    }

private:
    mutable ZelWarning m_own[2] = {newWarning(L"Width < depth", L"widths.HTM"), newWarning(L"Second", L"second")};
};

// Passes the host's input points to the monitor, as the product does.
class Forwarder : public XoEdInputPointMonitor {
public:
    // Keeps the monitor's answer for the test and reports success to the host whatever it was. The
    // answer starts at -1, so a 0 proves that the monitor was called.
    Volo::ErrorStatus monitorInputPoint(const XoEdInputPoint& input, XoEdInputPointMonitorResult& result) override {
        answer = monitor.monitorInputPoint(input, result);
        return Volo::ErrorStatus::Ok;
    }
    ZelWarningSymbolMonitor monitor;
    int answer = -1;
};

// Checks that tags are closed in order and that no special characters are left unescaped.
bool isWellFormed(std::wstring_view xaml) {
    std::vector<std::wstring> open;
    while (!xaml.empty()) {
        // A tag runs to its '>' and plain text to the next '<'. Text at the very end finds no '<',
        // and std::min then removes all that is left.
        const size_t end = xaml.find(xaml[0] == L'<' ? L'>' : L'<');
        if (xaml[0] != L'<') {
            xaml.remove_prefix(std::min(end, xaml.size()));
            continue;
        }
        // A stray '<' in text is taken for the start of a tag: in "Width < depth</Run>" that tag
        // would reach to the last '>' and contain another '<', so the check fails.
        if (end == std::wstring_view::npos || xaml.substr(1, end - 1).find(L'<') != std::wstring_view::npos)
            return false;
        // Attributes are cut off at the first space, because the closing tag repeats only the
        // name. Tags that end in '/' close themselves and are not remembered.
        const std::wstring tag(xaml.substr(1, end - 1)), name = tag.substr(0, tag.find(L' '));
        if (tag[0] == L'/' && (open.empty() || open.back() != tag.substr(1)))
            return false;
        if (tag[0] == L'/')
            open.pop_back();
        else if (tag.back() != L'/')
            open.push_back(name);
        xaml.remove_prefix(end + 1);
    }
    return open.empty();
}

TEST_F(HostTest, WarningSymbolTooltipListsTheObjectsWarnings) {
    // The ampersand in the file name has to appear escaped in the tooltip.
    const std::wstring file = xoFromUtf8(testing::TempDir()) + L"this & that.dwg";
    ASSERT_EQ(XoDbDatabase().saveAs(file.c_str()), Volo::ErrorStatus::Ok);
    session().check([&] {
        XoDbObjectId reference, id;
        ASSERT_EQ(xoedXrefAttach(file.c_str(), nullptr, reference), Volo::ErrorStatus::Ok);
        const XoDbOpened<XoDbBlockReference> shown(reference);
        const XoDbOpened<XoDbBlockTableRecord> block(shown->blockTableRecord());
        // The element goes into the model space of the referenced drawing, not that of the current
        // one.
        const XoDbOpened<XoDbBlockTableRecord> space(block->referenceDatabase()->modelSpaceId(),
                                                     XoDb::OpenMode::ForWrite);
        auto* const element = new FaultyElement;
        element->setSize(100, 100, 10);
        ASSERT_EQ(space->append(element, id), Volo::ErrorStatus::Ok);
        element->close();
    });
    run();
    Forwarder forwarder;
    document()->inputPointManager()->addPointMonitor(&forwarder);
    session().feed(XoEdInputToken::rest({0, 0, 0}));
    run();
    const std::wstring tip = document()->inputPointManager()->tooltip();
    EXPECT_EQ(forwarder.answer, 0);
    EXPECT_TRUE(isWellFormed(tip)) << xoToUtf8(tip);
    const auto holds = [&](const wchar_t* text) { return tip.find(text) != std::wstring::npos; };
    EXPECT_TRUE(holds(L"this &#38; that.dwg"));
    EXPECT_TRUE(holds(L"Width &#60; depth"));
    EXPECT_TRUE(holds(L"HelpTopic=\"widths\"")) << "the first topic, without its extension";
    EXPECT_TRUE(holds(L"Second"));
    // The symbol returns this warning, but the element's own warnings() does not list it.
    EXPECT_FALSE(holds(L"Foreign"));

    session().feed(XoEdInputToken::rest({500, 500, 0}));
    run();
    EXPECT_EQ(document()->inputPointManager()->tooltip(), L"");
    // The forwarder is a local object, so the document must let go of it before the test ends.
    document()->inputPointManager()->removePointMonitor(&forwarder);
    XoFile::remove(file);
}

}  // namespace
