// Commands that import a style if the drawing lacks it and set it on the selected objects.
#pragma once

#include "styles/browser/commands/StyleCommand.h"

class ZelDiImpCmdApplyStyle : public ZelDiImpStyleCmdImporting {
public:
    // With a filter, only objects of that class are changed.
    ZelDiImpCmdApplyStyle(XoRxClass* styleClass, const XoRxClass* filter)
        : ZelDiImpStyleCmdImporting(styleClass), m_filter(filter) {}

    // Returns NoDictionary if nothing is selected. Objects that cannot be changed are counted on the command line and
    // do not affect the result.
    Volo::ErrorStatus execute(XoDbObjectId style) override;
    Volo::ErrorStatus execute(const XoDbObjectIdArray&) override { return Volo::ErrorStatus::NotApplicable; }

protected:
    struct LockNames {
        const wchar_t* global;
        ZelRmCString local;
    };
    virtual LockNames getLockNames() const;

private:
    enum class Outcome { NotApplicable, UnusableLayer, Failed, Applied };

    Volo::ErrorStatus apply(XoDbObjectId style);
    Volo::ErrorStatus resolveStyle(XoDbObjectId style, XoDbObjectId& inDrawing);
    Volo::ErrorStatus applyToPickfirst(XoDbObjectId style) const;
    Outcome applyTo(XoDbObjectId object, XoDbObjectId style) const;

    const XoRxClass* m_filter;
};

class ZelDiImpCmdApplySystemDef : public ZelDiImpCmdApplyStyle {
public:
    using ZelDiImpCmdApplyStyle::ZelDiImpCmdApplyStyle;

private:
    LockNames getLockNames() const override;
    const ZelDbEntityStyleExBase* styleExtension(const XoDbObject& object) const override;
};

class ZelDiImpCmdApplyRoutingRef : public ZelDiImpCmdApplyStyle {
public:
    explicit ZelDiImpCmdApplyRoutingRef(XoRxClass* styleClass) : ZelDiImpCmdApplyStyle(styleClass, nullptr) {}

private:
    LockNames getLockNames() const override;
    const ZelDbEntityStyleExBase* styleExtension(const XoDbObject& object) const override;
};
