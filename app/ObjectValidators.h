// Checks of the product's objects, grouped by topic. Any library can add its own.
#pragma once

#include <map>

#include "host/rx/ErrorStatus.h"
#include "host/rx/ReactorList.h"
#include "system/text/Text.h"

class XoDbObject;

class ZelObjectValidator : public XoListedReactor {
public:
    virtual bool check(const XoDbObject* object) = 0;  // returns whether the object passes
    virtual void report() = 0;                         // reports why the last object failed
};

// Topics are case-sensitive. Validators are not owned, and are removed when they are destroyed or their library is
// unloaded.
class ZelObjectValidatorManager {
public:
    // Both return MissingArgument for a null topic or validator. Adding one twice returns DuplicateKey; removing one
    // that isn't listed returns KeyNotFound.
    Volo::ErrorStatus addValidator(const wchar_t* topic, ZelObjectValidator* validator);
    Volo::ErrorStatus removeValidator(const wchar_t* topic, ZelObjectValidator* validator);
    // Runs the topic's validators in the order in which they were added. The first that fails reports why, and the rest
    // are skipped. Returns false for a null topic or object, and true for a topic without validators.
    bool validate(const wchar_t* topic, const XoDbObject* object);

private:
    std::map<ZelRmCString, XoReactorList<ZelObjectValidator>> m_topics;
};
