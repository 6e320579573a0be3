#include "util/commands/KeyedCallbacks.h"

using Volo::ErrorStatus;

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

ErrorStatus ZelKeyedCallbacks::invoke(uint64_t key) {
    const auto found = m_callbacks.find(key);
    if (found == m_callbacks.end())
        return ErrorStatus::KeyNotFound;
    const Callback callback = found->second;  // the function can remove itself
    callback();
    return ErrorStatus::Ok;
}
