// The records of the dialogs that choose and edit definitions.
#pragma once

#include "host/db/ObjectId.h"
#include "util/dialogs/HostDialogs.h"

class ZelDict;

class ZelUiDlgGenericDefIdParams : public XoApHostDialogParams {
    XO_CLASS(ZelUiDlgGenericDefIdParams)
public:
    ZelUiDlgGenericDefIdParams(ZelDict* definitions, XoDbObjectId current, uint32_t flags);
    ZelUiDlgGenericDefIdParams(ZelDict* definitions, const XoDbObjectIdArray& current, uint32_t flags);
    XoDbObjectId& selectedId() { return m_selectedId; }  // out
    void setSelectedId(XoDbObjectId id) { m_selectedId = id; }
    void setCaption(const ZelRmCString& text) { caption = text; }
    void setPrompt(const ZelRmCString& text) { prompt = text; }

    ZelDict* definitions;
    XoDbObjectIdArray offered;  // limits the choice to these definitions; empty if all can be chosen
    XoDbObjectIdArray current;
    uint32_t flags;
    ZelRmCString caption, prompt;

private:
    XoDbObjectId m_selectedId;
};

// The fields of dialogs that list and edit the definitions of one dictionary.
struct ZelUiDefDictFields {
    ZelDict* definitions = nullptr;
};
class ZelUiDlgPropertySetDefDictParams : public XoApHostDialogParams, public ZelUiDefDictFields {
    XO_CLASS(ZelUiDlgPropertySetDefDictParams)
public:
    explicit ZelUiDlgPropertySetDefDictParams(ZelDict* definitions) : ZelUiDefDictFields{definitions} {}
};
class ZelUiDlgScheduleDataFormatDictParams : public XoApHostDialogParams, public ZelUiDefDictFields {
    XO_CLASS(ZelUiDlgScheduleDataFormatDictParams)
public:
    explicit ZelUiDlgScheduleDataFormatDictParams(ZelDict* definitions) : ZelUiDefDictFields{definitions} {}
};
class ZelUiDlgProfileDefDictParams : public XoApHostDialogParams, public ZelUiDefDictFields {
    XO_CLASS(ZelUiDlgProfileDefDictParams)
};
class ZelUiDlgMaterialDefDictParams : public XoApHostDialogParams, public ZelUiDefDictFields {
    XO_CLASS(ZelUiDlgMaterialDefDictParams)
};
class ZelUiDlgMvBlockDefDictParams : public XoApHostDialogParams, public ZelUiDefDictFields {
    XO_CLASS(ZelUiDlgMvBlockDefDictParams)
public:
    XoDbObjectId startDefinition;  // null: none
};
class ZelUiDlgMaskBlockDefDictParams : public XoApHostDialogParams, public ZelUiDefDictFields {
    XO_CLASS(ZelUiDlgMaskBlockDefDictParams)
public:
    XoDbObjectId startDefinition;  // null: none
};

class ZelUiDlgSymbolNameParams : public XoApHostDialogParams {
    XO_CLASS(ZelUiDlgSymbolNameParams)
public:
    const ZelRmCStringArray* takenNames = nullptr;
    ZelRmCString prompt;
    ZelRmCString newName;  // out
    ZelRmCString currentName;
    uint32_t flag = 0;
};
class ZelUiDlgMaskBlockWSHTParams : public XoApHostDialogParams {
    XO_CLASS(ZelUiDlgMaskBlockWSHTParams)
public:
    const ZelRmCStringArray* takenNames = nullptr;
    ZelRmCString proposedName;
    ZelRmCString name;                                          // out
    bool eraseLinework = false, selectCrossingObjects = false;  // out
};
class ZelUiDlgSelectViewParams : public XoApHostDialogParams {
    XO_CLASS(ZelUiDlgSelectViewParams)
public:
    XoRxClass *objectClass = nullptr, *anchorClass = nullptr;
    XoDbObjectId selectedView;  // out
};
