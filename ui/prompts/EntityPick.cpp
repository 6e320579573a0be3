/*
 * Turns what the host reports about picks and selections into answers for the prompts, and filters
 * the objects that were selected before a command. The two answer functions map host results to
 * PromptResult values, or to a request to ask again. `zelTakePickfirst` tests the earlier
 * selection against a prompt's rules and reports what it drops. The listener functions connect the
 * host's plain callback with the prompt object whose selection is running.
 */
#include "ui/prompts/EntityPick.h"

#include "app/documents/CoreDocumentData.h"
#include "base/app/VariableNames.h"
#include "host/ap/DocumentManager.h"
#include "host/ap/LongTransactionManager.h"
#include "host/db/Opened.h"
#include "host/db/entities/Entity.h"
#include "host/ed/CommandVariable.h"
#include "host/ed/Variables.h"
#include "host/ed/selection/Selection.h"
#include "util/documents/SysVarStack.h"
#include "util/text/CoreTexts.h"

namespace {

constexpr int32_t kAllDropped = 11884, kNotOpened = 11885, kTooManyBefore = 11890;
struct CountedMessage {
    int32_t one, many;
};
constexpr CountedMessage kOfWrongClass{11888, 11886}, kOnLockedLayer{11889, 11887}, kOutsideWorkSet{11916, 11917};

// Prints nothing for 0, so callers can pass each counter without testing it.
void printCount(const CountedMessage& message, int count) {
    if (count == 1)
        zelPrint(message.one);
    else if (count > 1)
        zelPrint(message.many, count);
}

}  // namespace

bool zelWasPickEmpty() {
    constexpr int kEmpty = static_cast<int>(XoEdErrorNumber::NothingGiven);
    // Starts as the value for Enter, so if the variable can't be read and `number` stays
    // unchanged, the pick counts as empty and the user isn't asked again.
    int number = kEmpty;
    Zelu::getSysVar(Zel::Variable::kErrorNumber, number);
    return number == kEmpty;
}

int zelPickAnswer(int hostResult) {
    // The error number is only consulted after Error; other results, such as a typed keyword, go
    // through unchanged.
    if (hostResult != XoResult::Error)
        return hostResult;
    if (zelWasPickEmpty())
        return XoResult::None;
    zelPrint(ZelPickText::kNothingThere);
    return ZelUiQuestion::kAskAgain;
}

int zelSelectionAnswer(ZelVoloSelSet::Status status, const ZelRmCString& keyword) {
    const bool hasKeyword = !keyword.isEmpty();  // then the keyword ended the selection
    switch (status) {
        case ZelVoloSelSet::Normal:
            return hasKeyword ? PromptResult::Keyword : PromptResult::Value;
        case ZelVoloSelSet::Error:
            // A keyword handler ends the selection by making it fail, so Error with a keyword is a
            // normal answer. Without one it counts as an empty selection.
            return hasKeyword ? PromptResult::Keyword : PromptResult::Empty;
        case ZelVoloSelSet::None:
            return PromptResult::Empty;
        case ZelVoloSelSet::Modeless:
            return PromptResult::Modeless;
        default:
            return PromptResult::Cancelled;
    }
}

bool zelIsInWorkSet(XoDbObjectId id) {
    const XoDbOpened<XoDbLongTransaction> transaction(
        xoapLongTransactionManagerPtr()->current(xoapDocManager()->curDocument()));
    // If no long transaction can be opened for the current document, there is no work set to
    // respect and every object passes.
    return !transaction || transaction->workSetHas(id);
}

bool zelTakePickfirst(const ZelPickfirstRules& rules, XoDbObjectIdArray& taken) {
    // Each way out below calls this, so the earlier selection is also dropped when it is ignored
    // or too large, unless the rules keep it.
    const auto clear = [&rules] {
        if (!rules.isKept)
            xoedSSSetFirst(nullptr, nullptr);
    };
    const ZelDocumentDataZelCore* const data = ZelDocumentDataZelCore::current();
    if (rules.isIgnored || !data) {
        clear();
        return false;
    }
    // A copy, because the list changes with the host's selection.
    const XoDbObjectIdArray before = data->pickfirstIds;
    taken.clear();
    // Too many objects reject the whole selection instead of shortening it: with a maximum of 1
    // and 3 objects selected, `taken` stays empty and the prompt has to ask.
    if (rules.maximum >= 0 && before.length() > rules.maximum) {
        xoutPrint(L"\n");
        zelPrint(kTooManyBefore);
        clear();
        return false;
    }
    int ofWrongClass = 0, onLockedLayers = 0, outsideWorkSet = 0;
    for (XoDbObjectId id : before) {
        const XoDbOpened<XoDbEntity> entity(id);
        // The tests form one chain, so an object is counted only under the first rule it breaks.
        // One of a wrong class that is also on a locked layer adds 1 to `ofWrongClass` and nothing
        // to `onLockedLayers`. Objects that don't open are reported one by one, with their status.
        if (!entity)
            zelPrint(kNotOpened, voloErrorStatusText(entity.status()));
        else if (!rules.takesClass(entity->isA()))
            ++ofWrongClass;
        else if (rules.rejectsLocked && entity->isOnLockedLayer())
            ++onLockedLayers;
        else if (rules.isWorkSetOnly && !zelIsInWorkSet(id))
            ++outsideWorkSet;
        else
            taken.append(id);
    }
    if (!before.isEmpty())
        xoutPrint(L"\n");
    printCount(kOfWrongClass, ofWrongClass);
    printCount(kOnLockedLayer, onLockedLayers);
    printCount(kOutsideWorkSet, outsideWorkSet);
    if (!before.isEmpty() && taken.isEmpty())
        zelPrint(kAllDropped);
    clear();
    return !taken.isEmpty();
}

namespace {
XoEdCommandVariable<ZelUiKeywordListener*> presentListener;
}

ZelUiKeywordListener* ZelUiKeywordListener::current() {
    return *presentListener;
}
void ZelUiKeywordListener::setCurrent(ZelUiKeywordListener* listener) {
    *presentListener = listener;
}
resbuf* ZelUiKeywordListener::callback(const wchar_t* keyword) {
    // Without a listener or with an empty keyword this returns null, which lets the selection
    // continue.
    return *presentListener && keyword && *keyword ? (*presentListener)->onKeyword(keyword) : nullptr;
}
resbuf* ZelUiKeywordListener::endOfSelection() {
    return xoutBuildList(XoRb::Short, -1);
}
