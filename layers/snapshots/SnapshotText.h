// Helpers for the two text forms of a snapshot.
#pragma once

#include "layers/states/LayerStateInfo.h"

namespace ZelSnapshotText {

inline constexpr size_t kMaxNameLength = 255, kMaxTextLength = 500;

// The forms cannot escape a double quote, so it is written as an apostrophe.
inline std::wstring withoutQuotes(std::wstring text) {
    std::ranges::replace(text, L'"', L'\'');
    return text;
}

// Drawings that plot by colour have no plot style names, and write a placeholder.
inline std::wstring plotStyleText(const CLayerStateInfo& state, const XoDbDatabase* database) {
    return Zel::usesNamedPlotStyles(database) ? withoutQuotes(state.plotStyleName()) : L"F";
}

}  // namespace ZelSnapshotText
