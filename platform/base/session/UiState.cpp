/*
 * One walk over the fields serves both storing and loading, so the order in the archive is the
 * same for both. serialize() runs that walk on a copy of the state, and Transfer takes the
 * direction from the archive's mode. The copy replaces the object only if no transfer has failed.
 */
#include "base/session/UiState.h"

namespace {

// Stores or loads values, depending on the archive's mode. After a failure it does nothing more.
class Transfer {
public:
    explicit Transfer(ZelArchive& archive) : m_archive(archive) {}
    bool isComplete() const { return m_isComplete; }

    void bytes(void* data, size_t size) {
        const auto count = static_cast<uint32_t>(size);
        // A failure sticks: later calls leave their targets untouched, so it is enough to ask
        // isComplete() once at the end.
        if (m_isComplete && count > 0)
            m_isComplete = isStoring() ? m_archive.write(data, count) : m_archive.read(data, count);
    }
    template <class T>
    void value(T& value) {
        bytes(&value, sizeof value);
    }
    // Lists are loaded piece by piece, because a damaged file can contain any size.
    template <class List>
    void list(List& items) {
        uint32_t left = static_cast<uint32_t>(items.size());
        value(left);
        constexpr uint32_t kPiece = 1u << 16;
        if (isStoring()) {
            bytes(items.data(), items.size() * sizeof items[0]);
            return;
        }
        items.clear();
        // The list grows by at most 65536 elements ahead of what has been read. For example,
        // 150000 elements arrive as 65536, 65536 and 18928, and a wrong size ends at the first
        // read that fails.
        for (; m_isComplete && left > 0; left -= std::min(left, kPiece)) {
            const size_t from = items.size(), more = std::min(left, kPiece);
            items.resize(from + more);
            bytes(items.data() + from, more * sizeof items[0]);
        }
    }
    template <class Map, class Entry>
    void map(Map& entries, Entry entry) {
        uint32_t count = static_cast<uint32_t>(entries.size());
        value(count);
        if (isStoring()) {
            for (auto& [key, content] : entries) {
                // Keys inside a map are const, but `entry` takes a changeable reference because it
                // also loads.
                auto copy = key;
                entry(copy, content);
            }
            return;
        }
        for (entries.clear(); m_isComplete && count > 0; --count) {
            typename Map::key_type key{};
            typename Map::mapped_type content{};
            entry(key, content);
            // If a key occurs twice, the first entry stays, since emplace does not replace.
            entries.emplace(std::move(key), std::move(content));
        }
    }

private:
    bool isStoring() const { return m_archive.mode() == ZelArchive::kStoring; }
    ZelArchive& m_archive;
    bool m_isComplete = true;
};

}  // namespace

void ZelUiState::serialize(ZelArchive& archive) {
    archive.header();
    ZelUiState state = *this;
    Transfer transfer(archive);
    transfer.map(state.viewports, [&](int32_t& number, ViewportState& viewport) {
        transfer.value(number);
        transfer.value(viewport.displayConfiguration);
        transfer.value(viewport.viewHeight);
    });
    transfer.map(state.texts, [&](std::wstring& name, std::wstring& text) {
        transfer.list(name);
        transfer.list(text);
    });
    transfer.list(state.bytes);
    if (transfer.isComplete())
        *this = std::move(state);
}
