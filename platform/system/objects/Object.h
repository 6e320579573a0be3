// Objects of the class library: they know their class by name and write themselves to archives.
//
//   class ZelNames : public CObject {
//       XO_SERIAL(ZelNames)
//   public:
//       void Serialize(CArchive& archive) override;
//   };
//   XO_SERIAL_BODY(ZelNames, CObject, 2)      // in one ".cpp"; 2 is the schema it writes
#pragma once

#include <memory>
#include <string_view>

class CArchive;
class CObject;

// Found by name from its construction to its destruction, that is while its library is loaded.
class CRuntimeClass {
public:
    using Maker = std::unique_ptr<CObject> (*)();
    CRuntimeClass(const char* name, int schema, const CRuntimeClass* parent, Maker maker);
    ~CRuntimeClass();
    CRuntimeClass(const CRuntimeClass&) = delete;

    const char* name() const { return m_name; }
    int schema() const { return m_schema; }
    const CRuntimeClass* parent() const { return m_parent; }
    bool isDerivedFrom(const CRuntimeClass* ancestor) const;  // also from itself
    std::unique_ptr<CObject> createObject() const;            // null without a maker

    static const CRuntimeClass* find(std::string_view name);  // null without one

private:
    const char* m_name;
    int m_schema;
    const CRuntimeClass* m_parent;
    Maker m_maker;
};

class CObject {
public:
    virtual ~CObject() = default;
    virtual const CRuntimeClass* runtimeClass() const { return &classRecord; }
    virtual void Serialize(CArchive&) {}
    bool isKindOf(const CRuntimeClass* ancestor) const { return runtimeClass()->isDerivedFrom(ancestor); }

    static const CRuntimeClass classRecord;
};

#define XO_SERIAL(Class)                                 \
public:                                                  \
    const CRuntimeClass* runtimeClass() const override { \
        return &Class::classRecord;                      \
    }                                                    \
    static const CRuntimeClass classRecord;              \
                                                         \
private:

#define XO_SERIAL_BODY(Class, Parent, Schema)                                    \
    const CRuntimeClass Class::classRecord(#Class, Schema, &Parent::classRecord, \
                                           []() -> std::unique_ptr<CObject> { return std::make_unique<Class>(); });
