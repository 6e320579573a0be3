// What prompts that ask for objects share.
#pragma once

#include "host/db/ObjectId.h"
#include "host/rx/ResultBuffer.h"
#include "ui/prompts/Question.h"
#include "util/selection/SelectionSet.h"

class XoRxClass;

// What a host's pick of one entity answered, for the question's loop: the host tells Enter from a miss only by its
// error number. A miss is told to the user and asked again.
int zelPickAnswer(int hostResult);

// What the end of a selection says, as a PromptResult. The keyword is the one typed meanwhile.
int zelSelectionAnswer(ZelVoloSelSet::Status status, const ZelRmCString& keyword);

// Whether the object may be picked while a long transaction has checked objects out: true without one.
bool zelIsInWorkSet(XoDbObjectId id);

// How a prompt takes what the user selected before the command.
struct ZelPickfirstRules {
    bool isIgnored = false;
    bool isKept = false;  // it stays selected
    bool rejectsLocked = false, isWorkSetOnly = false;
    int maximum = -1;  // -1: any number
    std::function<bool(const XoRxClass*)> takesClass;
};
// Answers whether there are any. Tells the user why others are dropped.
bool zelTakePickfirst(const ZelPickfirstRules& rules, XoDbObjectIdArray& taken);

// Answers the keywords that are typed while its selection runs.
class ZelUiKeywordListener {
public:
    virtual ~ZelUiKeywordListener() = default;
    virtual resbuf* onKeyword(const wchar_t* keyword) = 0;  // for the host: null goes on, else endOfSelection()

    static resbuf* endOfSelection();                  // with an error
    static resbuf* callback(const wchar_t* keyword);  // for the host: the present listener answers
    static ZelUiKeywordListener* current();           // null while no selection runs
    static void setCurrent(ZelUiKeywordListener* listener);

    // A selection that is started inside another one gives the outer one its keywords back.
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
