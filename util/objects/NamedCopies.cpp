#include "util/objects/NamedCopies.h"

#include "base/data/Dictionaries.h"
#include "host/db/Opened.h"
#include "util/dialogs/DefinitionDialogs.h"
#include "util/dialogs/HostDialogs.h"
#include "util/objects/NameCounter.h"

using Volo::ErrorStatus;

ErrorStatus Zelu::proposeCopyName(XoDbObjectId source, const ZelDict& dictionary, ZelRmCString& name) {
    if (source.isNull() || !dictionary.isValid())
        return ErrorStatus::NullObjectId;
    const XoDbOpened<ZelDbDictRecord> original(source);
    if (!original)
        return original.status();
    name =
        firstFreeName(original->objectName(), [&](const ZelRmCString& used) { return dictionary.has(used.c_str()); });
    return ErrorStatus::Ok;
}

bool Zelu::copyObjectWithNewName(const ZelRmCString& prompt, ZelDict& dictionary, XoDbObjectId source,
                                 XoDbObjectId& newId) {
    ZelUiDlgSymbolNameParams question;
    if (proposeCopyName(source, dictionary, question.currentName) != ErrorStatus::Ok)
        return false;
    ZelRmCStringArray taken;
    dictionary.names(taken);
    question.takenNames = &taken;
    question.prompt = prompt;
    return XoApHostDialogZelUiDlgSymbolName::instance()->showDialog(&question) == ErrorStatus::Ok &&
           dictionary.copy(source, question.newName.c_str(), newId) == ErrorStatus::Ok;
}
