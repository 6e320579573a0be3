// Functions that are shared by the prompts for objects.
#pragma once

#include "host/db/ObjectId.h"
#include "host/rx/ResultBuffer.h"
#include "ui/prompts/Question.h"
#include "util/selection/SelectionSet.h"

class XoRxClass;

namespace ZelPickText {
enum : int32_t { kNothingThere = 11818, kWrongClass = 11840 };  // the second has an insert for the allowed classes
}

// The host's result is the same for Enter and for a pick that missed. Returns whether the last one was due to Enter.
bool zelWasPickEmpty();

// Converts the result of the host's function for picking one entity into an answer for ZelUiQuestion::ask. After a
// miss, prints a message and returns kAskAgain.
int zelPickAnswer(int hostResult);

// Converts the status of a finished selection into a PromptResult. `keyword` is the one that was typed during the
// selection, or empty.
int zelSelectionAnswer(ZelVoloSelSet::Status status, const ZelRmCString& keyword);

// Returns false if a long transaction has checked objects out and this is not one of them.
bool zelIsInWorkSet(XoDbObjectId id);

// How a prompt uses the objects that were selected before the command.
struct ZelPickfirstRules {
    bool isIgnored = false;
    bool isKept = false;  // the objects stay selected
    bool rejectsLocked = false, isWorkSetOnly = false;
    int maximum = -1;  // -1: any number
    std::function<bool(const XoRxClass*)> takesClass;
};
// Returns whether any object was taken. Prints why others were dropped.
bool zelTakePickfirst(const ZelPickfirstRules& rules, XoDbObjectIdArray& taken);

// Handles the keywords that are typed during a selection.
class ZelUiKeywordListener {
public:
    virtual ~ZelUiKeywordListener() = default;
    // Returns null to continue the selection, or endOfSelection().
    virtual resbuf* onKeyword(const wchar_t* keyword) = 0;

    static resbuf* endOfSelection();  // a result that makes the host end the selection with an error
    // The function that the host calls; forwards to the current listener.
    static resbuf* callback(const wchar_t* keyword);
    static ZelUiKeywordListener* current();  // null if no selection is running
    static void setCurrent(ZelUiKeywordListener* listener);

    // Sets the current listener for the length of a scope, so that an outer selection gets its keywords again
    // afterwards.
    class Scope {
    public:
        explicit Scope(ZelUiKeywordListener* listener) : m_outer(current()) { setCurrent(listener); }
        ~Scope() { setCurrent(m_outer); }
        Scope(const Scope&) = delete;
        Scope& operator=(const Scope&) = delete;

    private:
        ZelUiKeywordListener* m_outer;
    };
};
