// Objects of the class library. They can be created by the name of their class, and read and write themselves.
//
//   class ZelNames : public CObject {
//       XO_SERIAL(ZelNames)
//   public:
//       void Serialize(CArchive& archive) override;
//   };
//   XO_SERIAL_BODY(ZelNames, CObject, 2)      // in one source file; 2 is the schema it writes
#pragma once

#include <memory>
#include <string_view>

class CArchive;
class CObject;

// Describes a class. It can be found by name as long as it exists, which is while its library is loaded.
class CRuntimeClass {
public:
    using Maker = std::unique_ptr<CObject> (*)();
    CRuntimeClass(const char* name, int schema, const CRuntimeClass* parent, Maker maker);
    ~CRuntimeClass();
    CRuntimeClass(const CRuntimeClass&) = delete;

    const char* name() const { return m_name; }
    int schema() const { return m_schema; }
    const CRuntimeClass* parent() const { return m_parent; }
    bool isDerivedFrom(const CRuntimeClass* ancestor) const;  // true for the class itself
    std::unique_ptr<CObject> createObject() const;            // null if the class has no maker

    static const CRuntimeClass* find(std::string_view name);  // null if not found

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
