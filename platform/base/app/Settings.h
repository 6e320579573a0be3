// The settings that the product's applications keep in the registry tree.
//
//   machine\Software\Brennix\Zel\<section>                       defaults for all users; never written
//   user\Software\Brennix\Zel\Profiles\<host profile>\<section>  the user's settings
//   user\Software\Brennix\Zel\<application>                      lists that belong to one application
//
// A section can be a path with backslashes. When the host profile changes, the user's settings come from the new
// profile.
#pragma once

#include "system/registry/RegistryTree.h"
#include "system/text/Text.h"

const ZelRmCString& getZelRegPath();

class ZelRegistryInfo {
public:
    // Makes a store of the user's settings or, if `user` is false, of the defaults. `root` is the key of the product
    // family; a text without a backslash means getZelRegPath(). The caller deletes the store.
    static ZelRegistryInfo* create(bool user, const wchar_t* root, const wchar_t* module);
    virtual ~ZelRegistryInfo() = default;

    // While the store is switched off, reading returns the defaults and writing does nothing. It is on at the start.
    void setMode(int on) { m_isOn = on != 0; }

    bool getBool(const wchar_t* section, const wchar_t* key, bool byDefault) const;
    int32_t getInt(const wchar_t* section, const wchar_t* key, int32_t byDefault) const;
    double getReal(const wchar_t* section, const wchar_t* key, double byDefault) const;
    ZelRmCString getText(const wchar_t* section, const wchar_t* key, const wchar_t* byDefault) const;
    std::optional<ZelRmCString> findText(const wchar_t* section, const wchar_t* key) const;  // nothing if it is not set
    // These do nothing in a store of defaults.
    void setBool(const wchar_t* section, const wchar_t* key, bool value);
    void setInt(const wchar_t* section, const wchar_t* key, int32_t value);
    void setReal(const wchar_t* section, const wchar_t* key, double value);
    void setText(const wchar_t* section, const wchar_t* key, const wchar_t* value);

protected:
    ZelRegistryInfo(bool user, const wchar_t* root, const wchar_t* module);
    const ZelRmCString& root() const { return m_root; }
    const ZelRmCString& module() const { return m_module; }

private:
    ZelRmCString path(const wchar_t* section) const;
    XoRegKey open(const wchar_t* section) const;
    XoRegKey make(const wchar_t* section) const;

    bool m_isUser, m_isOn = true;
    ZelRmCString m_root, m_module;
};

// The store of the user's settings of one application, with access to the application's own key.
class ZelRegistryInfoDesktop : public ZelRegistryInfo {
public:
    explicit ZelRegistryInfoDesktop(const wchar_t* module) : ZelRegistryInfo(true, nullptr, module) {}
    XoRegKey getAppRegistryKey(uint32_t access) const;  // not open if there is no such key
};
