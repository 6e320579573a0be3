// Called only by other modules.
// Asks on the command line for a named record of the drawing: a block, a layer, a text style. "?" lists the names.
#pragma once

#include "host/db/ObjectId.h"
#include "ui/prompts/Prompt.h"

class XoRxClass;

class ZelUiPromptSymbol : public ZelUiPrompt {
public:
    // The kind is shown to the user, such as "layer". The class is that of the table's records.
    ZelUiPromptSymbol(const ZelRmCString& kindName, XoRxClass* recordClass);

    // Returns Value if the typed name was found, and Empty if it was not found or the answer was empty; objectId tells
    // these two apart. The last name typed becomes the default of the next run.
    int run() override;

    void setDefaultName(const wchar_t* name, bool isShown = true);
    bool defaultName(ZelRmCString& name) const;              // false if there is none
    Volo::ErrorStatus objectId(XoDbObjectId& record) const;  // NotApplicable and a null id if no record was found

private:
    void listNames() const;
    void find(const ZelRmCString& name);

    ZelRmCString m_kindName, m_defaultName;
    XoRxClass* m_recordClass;
    XoDbObjectId m_record;
    bool m_showsDefault = true;
};
