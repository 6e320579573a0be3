// One style of one style file.
#pragma once

#include "styles/browser/DataProvider.h"
#include "styles/browser/StyleBase.h"

class ZelDiImpStyle : public ZelDiImpStyleBase {
public:
    ZelDiImpStyle(ZelDiStyleData data, ZelRmCString fullPath, ZelRmCString name, XoDbObjectId id);

    const ZelRmCString& name() const { return m_name; }
    const ZelRmCString& fullPath() const { return m_fullPath; }
    virtual const XoDbObjectId& styleId() { return m_id; }
    Volo::ErrorStatus getDisplayName(ZelRmCString& text);  // empties the text on failure
    virtual Volo::ErrorStatus getDescription(XoString& text);

    static void makeMembers(XoRxClass* facet);  // adds the runtime properties of styles

protected:
    XoDbObjectId m_id;

private:
    ZelRmCString m_name, m_fullPath;
};

// A style that a data provider lists. Its drawing is read only when the id is needed.
class ZelDiImpStyleData : public ZelDiImpStyle {
public:
    ZelDiImpStyleData(ZelDiStyleData data, ZelRmCString fullPath, const ZelDictionaryDataItem& item);

    const XoDbObjectId& styleId() override;
    Volo::ErrorStatus getDescription(XoString& text) override;

private:
    ZelRmCString m_description;
};
