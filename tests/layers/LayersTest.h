// A fixture for the tests of layer standards, keys, states and snapshots.
#pragma once

#include "host/db/ChangeJournal.h"
#include "host/db/Opened.h"
#include "host/db/tables/SymbolTables.h"
#include "layers/LayerTexts.h"
#include "layers/standards/StandardsList.h"
#include "layers/states/LayerStateInfo.h"
#include "layers/storage/Archives.h"
#include "layers/storage/WholeFiles.h"
#include "system/ui/UiScript.h"
#include "tests/support/HostTest.h"

using Volo::ErrorStatus;
using Layer = XoDbLayerTableRecord;

struct FieldRule {
    const wchar_t* name;
    uint32_t width;
    wchar_t delimiter = 0;
    bool isOptional = false, isFixed = true;
};

// Gives the standard one component and one descriptive field for each rule.
inline XoZelUkLayerStandard& define(XoZelUkLayerStandard& standard, const std::vector<FieldRule>& rules) {
    standard.clear();
    for (const FieldRule& rule : rules) {
        const int index = standard.getComponentFieldCount();
        XoZelUkLayerComponentField& component = *standard.insertComponentField(index);
        component.setName(rule.name);
        component.setDelimiter(rule.delimiter);
        component.setMaxWidth(rule.width);
        component.setDefaultValue(std::wstring(rule.width, L'X').c_str());
        component.setOptional(rule.isOptional);
        component.setFixed(rule.isFixed);
        XoZelUkLayerDescriptiveField& field = *standard.insertDescriptiveField(index);
        field.setName(rule.name);
        field.insertComponentAt(0, index);
    }
    return standard;
}

// Adds a standard for names such as "A-WALL-FULL-N", whose last two fields are optional.
inline XoZelUkLayerStandard& addOfficeStandard(XoZelUkLayerStandardsList& list, const wchar_t* name = L"LS",
                                               wchar_t delimiter = L'-') {
    XoZelUkLayerStandard& standard = define(
        *list.add(name),
        {{L"Disc", 1}, {L"Major", 4, delimiter}, {L"Minor", 4, delimiter, true}, {L"Status", 1, delimiter, true}});
    standard.getDescriptiveField(0)->getDescription().addChild(L"A", L"Architecture");
    standard.getDescriptiveField(1)->getDescription().addChild(std::wstring(1, delimiter) + L"WALL", L"Walls");
    return standard;
}

// Returns the name, the flags that differ from a new layer's, the colour and the linetype: "A off noplot 7 Dashed".
inline std::wstring lookOf(const CLayerStateInfo& state) {
    const NodeState& flags = state.flags();
    return xoFormat(L"%s%s%s%s%s%s%s %d %s", state.name(), flags.on() ? L"" : L" off",
                    flags.frozen() ? L" frozen" : L"", flags.locked() ? L" locked" : L"",
                    flags.plot() ? L"" : L" noplot", flags.vpDefault() ? L" newvp" : L"",
                    flags.vpFrozen() ? L" vp" : L"", state.color().colorIndex(), state.linetype());
}

class LayersTest : public HostTest {
protected:
    // Runs the work as a command, that is, with the document locked and as one undo step.
    void command(const std::function<void()>& work) {
        m_work = work;
        if (!std::exchange(m_isDefined, true))
            session().defineCommand(L"Work", 0, [this] { m_work(); });
        run(L"WORK\n");
    }

    void reopen() {
        const std::wstring path = xoFormat(L"C:\\plan%d.dwg", ++m_saveCount);
        ASSERT_EQ(database()->saveAs(path.c_str()), ErrorStatus::Ok);
        session().closeDocument(document());
        ASSERT_NE(session().openDocument(path.c_str()), nullptr);
    }

    // Makes a missing layer, and returns the layer open for write.
    XoDbOpened<Layer> layer(const wchar_t* name) {
        XoDbObjectId id = xodbLayerId(*database(), name);
        if (id.isNull()) {
            auto* const made = new Layer;
            made->setName(name);
            XoDbOpened<XoDbSymbolTable>(database()->tableId(XoDbTable::Layers), XoDb::OpenMode::ForWrite)
                ->add(made, id);
            made->close();
        }
        return XoDbOpened<Layer>(id, XoDb::OpenMode::ForWrite);
    }

    // Describes all layers but "0" as lookOf does.
    std::wstring layers() const {
        std::wstring text;
        const XoDbObjectIdArray ids = XoDbOpened<XoDbSymbolTable>(database()->tableId(XoDbTable::Layers))->records();
        for (size_t index = 1; index < ids.size(); ++index)
            text += (index > 1 ? L"; " : L"") +
                    lookOf(CLayerStateInfo(database(), *XoDbOpened<Layer>(ids[index]), nullptr));
        return text;
    }

    // Returns the output and the dialogs since the last call.
    std::wstring messages() {
        std::wstring text = output();
        const std::vector<std::wstring>& dialogs = XoUiScript::instance().transcript();
        for (; m_seenDialogs < dialogs.size(); ++m_seenDialogs)
            text += dialogs[m_seenDialogs];
        return text;
    }

    // Looks for the longest piece of the text that holds neither an insert nor a quote.
    testing::AssertionResult said(int32_t number) {
        std::wstring longest, piece;
        for (const wchar_t character : zelText(number) + L"%") {
            if (std::wstring_view(L"%\"\n").find(character) == std::wstring_view::npos)
                piece += character;
            else if (const std::wstring ended = std::exchange(piece, {}); ended.size() > longest.size())
                longest = ended;
        }
        const std::wstring text = messages();
        return testing::AssertionResult(!longest.empty() && text.find(longest) != std::wstring::npos) << xoToUtf8(text);
    }

    static void answer(int button) { XoUiScript::instance().expect(XoUiScript::kTaskDialog, L"", {button, {}}); }

private:
    std::function<void()> m_work;
    bool m_isDefined = false;
    int m_saveCount = 0;
    size_t m_seenDialogs = 0;
};
