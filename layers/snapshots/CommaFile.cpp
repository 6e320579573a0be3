// The comma form of a snapshot: its name on the first line, and then one line for each layer.
//
//   "A-WALL", "On", "Thawed", "VPthawed", "Locked", 7 , "Dashed", "", 1, "Walls", -3 , "Plot", "Normal"
//
// After the flags come the colour, the linetype and its file, whether the description is set, the description, the
// lineweight, the plot flag and the plot style. In older files a line ends after the description.
#include "layers/snapshots/SnapShot.h"
#include "layers/snapshots/SnapshotText.h"
#include "layers/storage/TextScanner.h"
#include "layers/storage/WholeFiles.h"
#include "system/text/Format.h"

using namespace ZelSnapshotText;

namespace {

struct FlagWords {
    ZelLayerFlag kind;
    const wchar_t *yes, *no;
};
constexpr FlagWords kLeadingFlags[] = {
    {ZelLayerFlag::On, L"On", L"Off"},
    {ZelLayerFlag::Frozen, L"Frozen", L"Thawed"},
    {ZelLayerFlag::VpDefault, L"VPfrozen", L"VPthawed"},
    {ZelLayerFlag::Locked, L"Locked", L"Unlocked"},
};
constexpr FlagWords kPlotFlag = {ZelLayerFlag::Plot, L"Plot", L"NoPlot"};

std::wstring textField(const std::wstring& text) {
    return L"\"" + withoutQuotes(text) + L"\", ";
}

std::wstring flagField(const CLayerStateInfo& state, const FlagWords& flag) {
    return textField(state.flags().state(flag.kind) != NodeState::kNo ? flag.yes : flag.no);
}

std::wstring lineOf(const CLayerStateInfo& state, const XoDbDatabase* database) {
    std::wstring text = textField(state.name());
    for (const FlagWords& flag : kLeadingFlags)
        text += flagField(state, flag);
    text +=
        xoFormat(L"%d , ", state.color().colorIndex()) + textField(state.linetype()) + textField(state.linetypeFile());
    text += xoFormat(L"%d, ", state.isDescriptionSet() ? 1 : 0);
    text += textField(state.description().substr(0, kMaxTextLength - 1));
    text += xoFormat(L"%d , ", state.lineweight()) + flagField(state, kPlotFlag);
    return text + L"\"" + plotStyleText(state, database) + L"\"\n";
}

// Reads lines into one state, so that a line of the older form keeps the last values of the line before it.
class CommaReader {
public:
    CommaReader(const ZelTextScanner& text, XoDbDatabase* database) : m_text(text), m_state(database) {
        m_state.setVpFrozen(NodeState::kNo);
        m_text.skipWhiteSpace();
    }

    bool isAtEnd() const { return m_text.isAtEnd(); }

    // Returns null if the line is malformed.
    const CLayerStateInfo* readLine() {
        m_state.setName(readText(kMaxNameLength));
        for (const FlagWords& flag : kLeadingFlags)
            readFlag(flag);
        m_state.setColor(XoCmColor::ofIndex(readNumber()));
        m_state.setLinetype(readText(kMaxNameLength));
        m_state.setLinetypeFile(readText(std::wstring::npos));
        const bool isDescriptionSet = readNumber() != 0;
        const std::wstring description = required(m_text.quoted(kMaxTextLength));
        m_state.setDescription(isDescriptionSet ? description : std::wstring());
        if (m_text.accept(L" , "))
            readPlotSettings();
        m_text.skipWhiteSpace();
        return m_isValid ? &m_state : nullptr;
    }

private:
    void readPlotSettings() {
        m_state.setLineweight(readNumber());
        readFlag(kPlotFlag);
        const std::wstring plotStyle = required(m_text.quoted(kMaxNameLength));
        if (Zel::usesNamedPlotStyles(m_state.database()))
            m_state.setPlotStyleName(plotStyle);
    }

    template <class Value>
    Value required(const std::optional<Value>& value) {
        m_isValid = m_isValid && value.has_value();
        return value.value_or(Value());
    }

    template <class Value>
    Value beforeComma(const std::optional<Value>& value) {
        m_isValid = m_isValid && m_text.accept(L" , ");
        return required(value);
    }

    std::wstring readText(size_t limit) { return beforeComma(m_text.quoted(limit)); }
    int readNumber() { return beforeComma(m_text.integer()); }

    void readFlag(const FlagWords& flag) {
        const ZelRmCString word = readText(kMaxNameLength);
        m_isValid = m_isValid && (word.equalsNoCase(flag.yes) || word.equalsNoCase(flag.no));
        m_state.setState(flag.kind, word.equalsNoCase(flag.yes));
    }

    ZelTextScanner m_text;
    CLayerStateInfo m_state;
    bool m_isValid = true;
};

}  // namespace

bool SnapShot::writeCommaFile(const ZelRmCString& path) const {
    std::wstring text = m_name;
    std::ranges::replace(text, L'\n', L' ');
    text += L'\n';
    for (int index = stateCount() - 1; index >= 0; --index)
        text += lineOf(stateAt(index), m_database);
    Zel::requireWritten(Zel::writeWholeFile(path, text));
    return true;
}

bool SnapShot::readCommaFile(const ZelRmCString& path) {
    const std::wstring content = Zel::readWholeTextFile(path);
    ZelTextScanner text(content);
    const std::optional<std::wstring> name = text.upTo(L'\n');
    if (!name || name->empty())
        return false;
    m_name = *name;
    for (CommaReader reader(text, m_database); !reader.isAtEnd();) {
        const CLayerStateInfo* const state = reader.readLine();
        if (!state)
            return false;
        addState(*state);
    }
    return saveImported();
}
