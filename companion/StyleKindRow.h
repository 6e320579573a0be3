// The kinds of styles that the companion enters in ZelStyleRegister on behalf of the modules that would own them. A
// file adds a kind by defining a static object.
#pragma once

class ZelStyleKindRow {
public:
    // The key of the dictionary, and the names of the classes of the objects, the styles and the dictionary.
    ZelStyleKindRow(const wchar_t* key, const wchar_t* objectClass, const wchar_t* styleClass,
                    const wchar_t* dictionaryClass);
    ~ZelStyleKindRow();
    ZelStyleKindRow(const ZelStyleKindRow&) = delete;
    ZelStyleKindRow& operator=(const ZelStyleKindRow&) = delete;

    static void registerAll();
    static void unregisterAll();

private:
    const wchar_t *m_key, *m_objectClass, *m_styleClass, *m_dictionaryClass;
};
