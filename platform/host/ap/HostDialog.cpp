#include "host/ap/HostDialog.h"

#include <cxxabi.h>

#include "host/rx/DynamicLinker.h"
#include "system/text/Text.h"

XO_HOST_CLASS_BODY(XoApHostDialogParams, XoRxObject, nullptr, nullptr)

std::wstring XoApHostDialog::name() const {
    int status = 0;
    char* const demangled = abi::__cxa_demangle(typeid(*this).name(), nullptr, nullptr, &status);
    std::wstring name = xoFromUtf8(status == 0 ? demangled : typeid(*this).name());
    std::free(demangled);
    if (const size_t scope = name.rfind(L"::"); scope != std::wstring::npos)
        name.erase(0, scope + 2);
    constexpr std::wstring_view prefix = L"XoApHostDialog";
    return name.starts_with(prefix) ? name.substr(prefix.size()) : name;
}

bool XoApHostDialog::isAvailable() const {
    return XoApHostDialogService::instance().find(name()) != nullptr;
}

Volo::ErrorStatus XoApHostDialog::showDialog(XoApHostDialogParams* record) {
    const auto* registered = XoApHostDialogService::instance().find(name());
    if (!registered)
        return Volo::ErrorStatus::InvalidInput;
    const auto implementation = *registered;  // a copy, since the dialog can be removed while it is shown
    return implementation(record);
}

XoApHostDialogService& XoApHostDialogService::instance() {
    static XoApHostDialogService service;
    return service;
}

bool XoApHostDialogService::add(const std::wstring& dialog, Implementation implementation) {
    return implementation && m_implementations.try_emplace(dialog, std::move(implementation)).second;
}

bool XoApHostDialogService::remove(const std::wstring& dialog) {
    return m_implementations.erase(dialog) != 0;
}

const XoApHostDialogService::Implementation* XoApHostDialogService::find(const std::wstring& dialog) const {
    const auto at = m_implementations.find(dialog);
    return at == m_implementations.end() ? nullptr : &at->second;
}

std::vector<std::wstring> XoApHostDialogService::removeThoseOf(const XoRxLibraryRange& library) {
    std::vector<std::wstring> removed;
    std::erase_if(m_implementations, [&](const auto& entry) {
        const bool isOfLibrary = library.contains(entry.second);
        if (isOfLibrary)
            removed.push_back(L"dialog " + entry.first);
        return isOfLibrary;
    });
    return removed;
}
