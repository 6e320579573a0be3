// Named checks of the product's objects, which any library can add to.
#pragma once

#include <map>

#include "host/rx/ErrorStatus.h"
#include "system/text/Text.h"

class XoDbObject;

class ZelObjectValidator {
public:
    virtual ~ZelObjectValidator() = default;
    virtual bool check(const XoDbObject* object) = 0;  // whether the object passes
    virtual void report() = 0;                         // tells why the last one did not
};

// Topics differ by case. Validators stay their owners', who remove them before they end.
class ZelObjectValidatorManager {
public:
    // MissingArgument without name or validator; DuplicateKey, KeyNotFound.
    Volo::ErrorStatus addValidator(const wchar_t* topic, ZelObjectValidator* validator);
    Volo::ErrorStatus removeValidator(const wchar_t* topic, ZelObjectValidator* validator);
    // In order of adding, until one refuses: that one reports. False without name or object, true for an unknown topic.
    bool validate(const wchar_t* topic, const XoDbObject* object) const;

private:
    std::map<ZelRmCString, XoArray<ZelObjectValidator*>> m_topics;
};
