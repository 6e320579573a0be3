// Commands that start drawing with a style. They import it if the drawing lacks it, and then set it on the object that
// is being created, or else send the add command of their row in the add table.
#pragma once

#include <memory>

#include "base/session/RegDefs.h"
#include "styles/browser/commands/StyleCommand.h"
#include "ui/styles/AddTable.h"

// Returns the prompt defaults of the row's add command; null without a row or if its application is not loaded.
std::unique_ptr<ZelRegDefsUi> openStyleDefaults(const ZelDiAddTableRow* row);

// Stores the style as the add command's default.
class ZelDiImpStyleCmdAdding : public ZelDiImpStyleCommand {
public:
    ZelDiImpStyleCmdAdding(XoRxClass* styleClass, const ZelDiAddTableRow* row)
        : ZelDiImpStyleCommand(styleClass), m_row(row) {}

    using ZelDiImpStyleCommand::execute;
    // Returns NoDictionary if a command is to be sent and the row has none.
    Volo::ErrorStatus execute(XoDbObjectId style) override;

protected:
    bool skipsCreatingObject() const override;
    virtual bool keepsPickfirst() const { return false; }
    virtual bool cancelsActiveCommand() const { return true; }
    virtual Volo::ErrorStatus getAddCommandText(const ZelRmCString& styleName, ZelRmCString& text) const;
    virtual void rememberStyleName(const ZelRmCString& styleName) const;

    const ZelDiAddTableRow* m_row;  // may be null

private:
    Volo::ErrorStatus sendAddCommand(const ZelRmCString& styleName) const;
};

// Also types the style's name into the add command, unless the name would run something else there.
class ZelDiImpStyleCmdAddingEx : public ZelDiImpStyleCmdAdding {
public:
    using ZelDiImpStyleCmdAdding::ZelDiImpStyleCmdAdding;

private:
    Volo::ErrorStatus getAddCommandText(const ZelRmCString& styleName, ZelRmCString& text) const override;
};

// Types the system's name into the add command. Returns InvalidInput if the name would run something else there.
class ZelDiImpSysDefCmdAdding : public ZelDiImpStyleCmdAdding {
public:
    using ZelDiImpStyleCmdAdding::ZelDiImpStyleCmdAdding;

private:
    Volo::ErrorStatus getStyleId(const ZelDbEntity& entity, XoDbObjectId& style) const override;
    Volo::ErrorStatus setStyleId(ZelDbEntity& entity, XoDbObjectId style) const override;
    Volo::ErrorStatus getAddCommandText(const ZelRmCString& styleName, ZelRmCString& text) const override;
    void rememberStyleName(const ZelRmCString&) const override {}
};

class ZelDiImpCmdAddingRoutingRef : public ZelDiImpStyleCmdAdding {
public:
    using ZelDiImpStyleCmdAdding::ZelDiImpStyleCmdAdding;

private:
    Volo::ErrorStatus getStyleId(const ZelDbEntity& entity, XoDbObjectId& style) const override;
    Volo::ErrorStatus setStyleId(ZelDbEntity&, XoDbObjectId) const override {
        return Volo::ErrorStatus::UseCreatedObject;
    }
    Volo::ErrorStatus applyToCreatingObject(IVoloBaseObject2& wrapper, XoDbObjectId style) const override;
    void rememberStyleName(const ZelRmCString&) const override {}
};
