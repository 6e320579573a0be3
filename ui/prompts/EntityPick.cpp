#include "ui/prompts/EntityPick.h"

#include "app/Entry.h"
#include "app/documents/CoreDocumentData.h"
#include "base/app/Messages.h"
#include "base/app/VariableNames.h"
#include "host/ap/DocumentManager.h"
#include "host/ap/LongTransactionManager.h"
#include "host/db/Opened.h"
#include "util/documents/SysVarStack.h"
#include "util/prompts/Pickfirst.h"

namespace {
constexpr int32_t kNothingThere = 11818;
}

int zelPickAnswer(int hostResult) {
    constexpr int kEmptyAnswer = 52;
    if (hostResult != XoResult::Error)
        return hostResult;
    int number = kEmptyAnswer;
    Zelu::getSysVar(Zel::Variable::kErrorNumber, number);  // unreadable: the question ends
    if (number == kEmptyAnswer)
        return XoResult::None;
    Zel::printMessage(kZelCoreName, kNothingThere);
    return ZelUiQuestion::kAskAgain;
}

bool zelIsInWorkSet(XoDbObjectId id) {
    const XoDbOpened<XoDbLongTransaction> transaction(
        xoapLongTransactionManagerPtr()->current(xoapDocManager()->curDocument()));
    return !transaction || transaction->workSetHas(id);
}

bool zelGetSelectedBefore(XoDbObjectIdArray& ids) {
    Zelu::getPickfirstIds(ids);
    return ZelDocumentDataZelCore::current() != nullptr;
}
