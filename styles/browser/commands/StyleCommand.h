// What the palette does with a style of any drawing: import it, apply it, or add an object that has it.
#pragma once

#include "host/db/ObjectId.h"
#include "host/rx/ErrorStatus.h"
#include "system/text/Text.h"

class IVoloBaseObject2;
class XoDbObject;
class XoRxClass;
class ZelDbEntity;
class ZelDbEntityStyleExBase;

class ZelDiImpStyleCommand {
public:
    explicit ZelDiImpStyleCommand(XoRxClass* styleClass) : m_styleClass(styleClass) {}
    virtual ~ZelDiImpStyleCommand() = default;

    virtual Volo::ErrorStatus execute(XoDbObjectId style) = 0;
    virtual Volo::ErrorStatus execute(const XoDbObjectIdArray&) { return Volo::ErrorStatus::NotDone; }

protected:
    virtual bool skipsCreatingObject() const { return false; }
    virtual Volo::ErrorStatus getStyleId(const ZelDbEntity& entity, XoDbObjectId& style) const;  // NullObjectId
    // Returns UseCreatedObject if the style must be set through applyToCreatingObject.
    virtual Volo::ErrorStatus setStyleId(ZelDbEntity& entity, XoDbObjectId style) const;
    virtual Volo::ErrorStatus applyToCreatingObject(IVoloBaseObject2& wrapper, XoDbObjectId style) const;
    virtual const ZelDbEntityStyleExBase* styleExtension(const XoDbObject& object) const;  // null if it has none

    static Volo::ErrorStatus readName(XoDbObjectId style, ZelRmCString& name);
    // Looks the name up in the working drawing. Returns NoDictionary if the style class is not registered.
    Volo::ErrorStatus findInDrawing(const ZelRmCString& name, XoDbObjectId& style) const;
    bool isInDrawing(const ZelRmCString& name) const;
    // Whether an object is being created whose style is of this command's class.
    bool targetsCreatingObject() const;
    Volo::ErrorStatus applyToCreating(const ZelRmCString& name) const;
    void notifyDictionaryListeners() const;

    XoRxClass* m_styleClass;
};

// Copies styles into the working drawing, with the blocks and materials that they need.
class ZelDiImpStyleCmdImporting : public ZelDiImpStyleCommand {
public:
    using ZelDiImpStyleCommand::ZelDiImpStyleCommand;

    // Returns AlreadyInState if the drawing has a style of that name.
    Volo::ErrorStatus execute(XoDbObjectId style) override;
    // Returns InvalidInput for an empty list. Failures of single styles are printed and not returned.
    Volo::ErrorStatus execute(const XoDbObjectIdArray& styles) override;

private:
    Volo::ErrorStatus importStyle(XoDbObjectId style, XoDbDatabase* target) const;
    // The command that creates an object holds the document already.
    template <class Import>
    Volo::ErrorStatus whileLocked(Import import) const;
};
