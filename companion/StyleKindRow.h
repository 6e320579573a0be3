// The kinds of styles that the companion enters in ZelStyleRegister on behalf of the modules that would own them. A
// file adds a kind by defining a static object.
#pragma once

class XoRxClass;

class ZelStyleKindRow {
public:
    using ClassOf = XoRxClass* (*)();  // such as &ZelDbPolygon::desc

    ZelStyleKindRow(const wchar_t* key, ClassOf objects, ClassOf styles, ClassOf dictionary);
    ~ZelStyleKindRow();
    ZelStyleKindRow(const ZelStyleKindRow&) = delete;
    ZelStyleKindRow& operator=(const ZelStyleKindRow&) = delete;

    static void registerAll();
    static void unregisterAll();

private:
    const wchar_t* m_key;
    ClassOf m_objects, m_styles, m_dictionary;
};
