// The group-code form of snapshots. The name of a layer is followed by one block for each snapshot that has its state:
//
//   "A-WALL"
//   (1000 . "{Plan")       The start of the block of the snapshot "Plan".
//   (1070 . 4)             The flags.
//   (1070 . -7)            The colour; negative if the layer is off.
//   (1000 . "Dashed")      The linetype.
//   (1071 . -3)            The lineweight, the plot flag and the plot style. Older files lack all three.
//   (1071 . 1)
//   (1005 . "Normal")
//   (1000 . "A-WALL")      The layer's name again, only if it is frozen in the current viewport.
//   (1000 . "Plan}")       The end of the block. Unknown lines before it are skipped.
#include "host/db/filing/DxfCodes.h"
#include "host/db/tables/SymbolNames.h"
#include "layers/LayerTexts.h"
#include "layers/snapshots/SnapShot.h"
#include "layers/snapshots/SnapshotText.h"
#include "layers/storage/TextScanner.h"
#include "layers/storage/WholeFiles.h"

using namespace ZelSnapshotText;

namespace {

namespace ExtendedData = XoDbDxfCode::ExtendedData;
// The position in this array is the bit number in the file: Frozen is 1, VpDefault 2 and Locked 4.
// Another order would change the meaning of existing files.
constexpr ZelLayerFlag kFileFlagBits[] = {ZelLayerFlag::Frozen, ZelLayerFlag::VpDefault,
                                          ZelLayerFlag::Locked};  // From the lowest bit up.

std::wstring line(int code, int value) {
    return xoFormat(L"(%d . %d)\n", code, value);
}

// The quotation marks delimit the value, which is why the text passes through withoutQuotes.
std::wstring line(int code, const std::wstring& text) {
    return xoFormat(L"(%d . \"%s\")\n", code, withoutQuotes(text));
}

std::wstring entryOf(const CLayerStateInfo& state, const ZelRmCString& snapshotName, const XoDbDatabase* database) {
    const NodeState& flags = state.flags();
    int bits = 0;
    // Every state other than kNo sets the bit. A layer that is frozen and locked gets 1 + 4 = 5.
    for (size_t bit = 0; bit < std::size(kFileFlagBits); ++bit)
        bits |= flags.state(kFileFlagBits[bit]) != NodeState::kNo ? 1 << bit : 0;
    const int color = state.color().colorIndex();

    std::wstring text = L"\"" + withoutQuotes(state.name()) + L"\"\n" + line(ExtendedData::Text, L"{" + snapshotName);
    // The sign of the colour carries the On flag, so colour 7 is written as -7 for a layer that is
    // off. readLook takes the two apart again.
    text += line(ExtendedData::Short, bits) + line(ExtendedData::Short, flags.on() == NodeState::kNo ? -color : color);
    text += line(ExtendedData::Text, state.linetype());
    // The plot flag is stricter than the other flags: only kYes is written as 1.
    text += line(ExtendedData::Long, state.lineweight()) +
            line(ExtendedData::Long, flags.plot() == NodeState::kYes ? 1 : 0);
    text += line(ExtendedData::Handle, plotStyleText(state, database));
    // The line is left out for a layer that is not frozen in the viewport, and readViewportMarker
    // takes its absence as "no".
    if (flags.vpFrozen() != NodeState::kNo)
        text += line(ExtendedData::Text, state.name());
    return text + line(ExtendedData::Text, snapshotName + L"}");
}

// The reading functions return false or nothing if the text is malformed.
class GroupCodeReader {
public:
    GroupCodeReader(std::wstring_view text, XoDbDatabase* database) : m_text(text), m_database(database) {}

    // The outer loop takes one layer name per round and the inner loop its blocks. Each layer
    // needs at least one block, so text without a layer fails, and after success snapshots() is
    // not empty.
    bool readAll() {
        m_text.skipWhiteSpace();
        do {
            const std::optional<std::wstring> layerName = m_text.quoted(kMaxNameLength);
            if (!layerName || layerName->empty())
                return false;
            m_text.skipWhiteSpace();
            do {
                if (!readBlock(*layerName))
                    return false;
            } while (m_text.rest().starts_with(L'('));
        } while (!m_text.isAtEnd());
        return true;
    }

    const std::vector<std::unique_ptr<SnapShot>>& snapshots() const { return m_snapshots; }

private:
    // Reads a line of that code, or nothing at all.
    template <class ReadValue>
    auto readLine(int code, ReadValue readValue) {
        // Works on a copy of the scanner and takes over its position only when the whole line has
        // matched. A failed attempt therefore consumes nothing, which lets callers try optional
        // lines.
        ZelTextScanner ahead = m_text;
        decltype(readValue(ahead)) value;
        if (ahead.accept(L"(") && ahead.integer() == code && ahead.accept(L" . "))
            value = readValue(ahead);
        if (value && ahead.accept(L") "))
            m_text = ahead;
        else
            value.reset();
        return value;
    }

    std::optional<int> readNumber(int code) {
        return readLine(code, [](ZelTextScanner& text) { return text.integer(); });
    }

    std::optional<std::wstring> readText(int code) {
        return readLine(code, [](ZelTextScanner& text) { return text.quoted(kMaxTextLength); });
    }

    // Reads the line only if it holds that text.
    bool acceptText(const std::wstring& wanted, bool ignoreCase) {
        // readText moves on past any text line, even one with a different text, so the position
        // has to be put back when the text is not the wanted one.
        const ZelTextScanner before = m_text;
        const std::optional<std::wstring> text = readText(ExtendedData::Text);
        if (text && (ignoreCase ? xoEqualNoCase(*text, wanted) : *text == wanted))
            return true;
        m_text = before;
        return false;
    }

    bool skipLine() {
        // integer() is tested for being present, not for its value, so a line with code 0 is
        // skipped too. A failure may leave the position inside the line, and the caller then gives
        // up on the text.
        return m_text.accept(L"(") && m_text.integer() && m_text.accept(L" . ") && m_text.upTo(L')', kMaxTextLength) &&
               m_text.accept(L" ");
    }

    bool readLook(CLayerStateInfo& state) {
        // Both lines have the same code, so only their order tells them apart: the flags come
        // first, then the colour.
        const std::optional<int> bits = readNumber(ExtendedData::Short), color = readNumber(ExtendedData::Short);
        const std::optional<std::wstring> linetype = readText(ExtendedData::Text);
        if (!bits || !color || !linetype)
            return false;
        // Reverses the loop in entryOf. The value 4 sets Locked and clears Frozen and VpDefault.
        for (size_t bit = 0; bit < std::size(kFileFlagBits); ++bit)
            state.setState(kFileFlagBits[bit], (*bits & (1 << bit)) != 0);
        // For -7 the layer becomes off and gets colour 7. Zero counts as on.
        state.setState(ZelLayerFlag::On, *color >= 0);
        state.setColor(XoCmColor::ofIndex(std::abs(*color)));
        state.setLinetype(*linetype);
        return true;
    }

    bool readPlotSettings(CLayerStateInfo& state) {
        const std::optional<int> lineweight = readNumber(ExtendedData::Long);
        // An older block has no lineweight line. That is no mistake, and the state keeps the
        // settings it was made with.
        if (!lineweight)
            return true;
        const std::optional<int> plots = readNumber(ExtendedData::Long);
        const std::optional<std::wstring> plotStyle = readText(ExtendedData::Handle);
        // Once the lineweight is there, the other two must follow. The state is changed only after
        // this check, so it gets all three settings or none.
        if (!plots || !plotStyle)
            return false;
        state.setLineweight(*lineweight);
        state.setState(ZelLayerFlag::Plot, *plots != 0);
        state.setPlotStyleName(*plotStyle);
        return true;
    }

    // The marker of a layer named "Plan}" looks like the end of the block of "Plan". It is then followed by that end.
    bool readViewportMarker(const std::wstring& layerName, const std::wstring& end) {
        const ZelTextScanner before = m_text;
        const bool looksLikeEnd = acceptText(end, false);
        // If the layer "Plan}" has its marker in a block of "Plan", the same line comes twice, so
        // the first one is the marker. If it comes once, it is the end of the block and must be
        // left for readBlock.
        const bool isOnlyTheEnd = looksLikeEnd && !acceptText(end, false);
        // The lines above only looked ahead, so the marker is read again from the old position.
        m_text = before;
        return !isOnlyTheEnd && acceptText(layerName, true);
    }

    bool readBlock(const std::wstring& layerName) {
        const std::optional<std::wstring> start = readText(ExtendedData::Text);
        // The limits count the brace: at least one character must follow it, and the name itself
        // may have kMaxNameLength characters.
        if (!start || !start->starts_with(L'{') || start->size() < 2 || start->size() > kMaxNameLength + 1)
            return false;
        // From "{Plan" this gives the name "Plan" and the end text "Plan}".
        const std::wstring snapshotName = start->substr(1), end = snapshotName + L"}";
        CLayerStateInfo state(m_database);
        state.setName(layerName);
        if (!readLook(state) || !readPlotSettings(state))
            return false;
        state.setVpFrozen(readViewportMarker(layerName, end));
        // Each round either finds the end or consumes a line. At the end of the text skipLine
        // fails, so an unclosed block is refused and the loop cannot run on.
        while (!acceptText(end, false))
            if (!skipLine())
                return false;
        snapshotNamed(snapshotName).addState(state);
        return true;
    }

    SnapShot& snapshotNamed(const ZelRmCString& name) {
        // A new name inserts a null pointer, which is filled in below. The map ignores case, so
        // "{Plan" and "{PLAN" go into one snapshot under the spelling that came first.
        SnapShot*& snapshot = m_byName[name];
        if (!snapshot) {
            snapshot = m_snapshots.emplace_back(std::make_unique<SnapShot>(m_database)).get();
            snapshot->setName(name);
        }
        return *snapshot;
    }

    ZelTextScanner m_text;
    XoDbDatabase* m_database;
    // Holds the snapshots in the order in which their names first appear. The map's pointers stay
    // valid when this vector grows, because it moves only the owning pointers.
    std::vector<std::unique_ptr<SnapShot>> m_snapshots;
    std::map<ZelRmCString, SnapShot*, XoLessNoCase> m_byName;
};

}  // namespace

bool SnapShot::writeGroupCodeFile(const ZelRmCString& path) const {
    // Checked before anything is written, so a refused name leaves an existing file alone.
    if (xodbSNValid(m_name.c_str(), 0, m_database) != XoResult::Normal) {
        Zel::showFailure(zelText(ZelLayerText::kInvalidSnapshotName));
        return false;
    }
    std::wstring text = L"\n";
    for (int index = stateCount() - 1; index >= 0; --index)
        text += entryOf(stateAt(index), m_name, m_database);
    Zel::requireWritten(Zel::writeWholeFile(path, text));
    return true;
}

bool SnapShot::readGroupCodeFile(const ZelRmCString& path) {
    const std::wstring text = Zel::readWholeTextFile(path);
    // The reader is given a view of the text, which is declared first and so outlives it.
    GroupCodeReader reader(text, m_database);
    if (!reader.readAll())
        return false;
    // A successful readAll has stored at least one snapshot, so front() exists. This object takes
    // over only the name; the states stay in the reader's snapshots.
    if (m_name.isEmpty())
        m_name = reader.snapshots().front()->getName();
    // Saving starts only after the whole file has been read. It stops at the first snapshot for
    // which saveImported returns false, and those before it have been handled by then.
    return std::ranges::all_of(reader.snapshots(), [](const auto& snapshot) { return snapshot->saveImported(); });
}
