// Base of every runtime class: objects that know their class record.
#pragma once

#include "host/rx/ErrorStatus.h"

class XoRxClass;

class XoRxObject {
public:
    XoRxObject() = default;
    XoRxObject(const XoRxObject&) = default;
    XoRxObject& operator=(const XoRxObject&) = default;
    virtual ~XoRxObject();

    virtual XoRxClass* isA() const;  // null while the class is not registered
    static XoRxClass* desc();
    static XoRxClass* rxInit();

    virtual XoRxObject* clone() const;                            // null by default; the caller owns the copy
    virtual Volo::ErrorStatus copyFrom(const XoRxObject* other);  // NotApplicable by default
    virtual bool isEqualTo(const XoRxObject* other) const;        // by default only the object itself
    virtual int comparedTo(const XoRxObject* other) const;        // 0 equal, 1 not comparable
    virtual XoRxObject* subQueryX(const XoRxClass* protocol) const;

    // Returns the protocol extension of the object itself or of its class; null if there is none.
    XoRxObject* queryX(const XoRxClass* protocol) const;
    bool isKindOf(const XoRxClass* ancestor) const;
};

template <class T>
T* xoCast(XoRxObject* object) {
    return object && object->isKindOf(T::desc()) ? static_cast<T*>(object) : nullptr;
}
template <class T>
const T* xoCast(const XoRxObject* object) {
    return object && object->isKindOf(T::desc()) ? static_cast<const T*>(object) : nullptr;
}
