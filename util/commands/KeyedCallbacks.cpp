#include "util/commands/KeyedCallbacks.h"

#include "host/rx/LibraryRange.h"

using Volo::ErrorStatus;

static const XoRxLeftoverCheck kForgetsCallbacks(L"a callback with a key", [](const XoRxLibraryRange& library) {
    return ZelKeyedCallbacks::instance().removeThoseOf(library);
});

ZelKeyedCallbacks& ZelKeyedCallbacks::instance() {
    static ZelKeyedCallbacks callbacks;
    return callbacks;
}

ErrorStatus ZelKeyedCallbacks::add(uint64_t key, Callback callback) {
    return m_callbacks.emplace(key, callback).second ? ErrorStatus::Ok : ErrorStatus::AlreadyListed;
}

ErrorStatus ZelKeyedCallbacks::remove(uint64_t key) {
    m_callbacks.erase(key);
    return ErrorStatus::Ok;
}

size_t ZelKeyedCallbacks::removeThoseOf(const XoRxLibraryRange& library) {
    return library.eraseFrom(m_callbacks, [](const auto& entry) { return entry.second; });
}

ErrorStatus ZelKeyedCallbacks::invoke(uint64_t key) {
    const auto found = m_callbacks.find(key);
    if (found == m_callbacks.end())
        return ErrorStatus::KeyNotFound;
    const Callback callback = found->second;  // the function can remove itself
    callback();
    return ErrorStatus::Ok;
}
