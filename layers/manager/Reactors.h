// The reactors of the layer manager service. Each leaves its notifier when it is destroyed.
#pragma once

#include "host/db/Reactors.h"
#include "host/ed/EditorReactors.h"

class ZelLMgrDatabaseData;
class ZelLMgrServices;

// Adds and removes the data of drawings when they are created and destroyed.
class ZelLMgrEventReactor : public XoRxEventReactor {
    XO_CLASS(ZelLMgrEventReactor)

public:
    void databaseConstructed(XoDbDatabase* database) override;
    void databaseToBeDestroyed(XoDbDatabase* database) override;
};

// Marks the working drawing's shadow table as out of date around the host's layer commands.
class ZelLMgrEditorReactor : public XoEditorReactor {
public:
    explicit ZelLMgrEditorReactor(ZelLMgrServices& service) : m_service(service) {}

    void commandWillStart(const wchar_t* name) override;
    void commandCancelled(const wchar_t* name) override;

private:
    ZelLMgrServices& m_service;
};

// Keeps a drawing's shadow table in step with its layers, also through undo and redo.
class ZelLMgrReactor : public XoDbDatabaseReactor {
    XO_CLASS(ZelLMgrReactor)

public:
    explicit ZelLMgrReactor(ZelLMgrDatabaseData& data);

    void objectAppended(XoDbDatabase*, const XoDbObject* object) override { follow(object); }
    void objectUnAppended(XoDbDatabase*, const XoDbObject* object) override { follow(object); }
    void objectReAppended(XoDbDatabase*, const XoDbObject* object) override { follow(object); }
    void objectErased(XoDbDatabase*, const XoDbObject* object, bool) override { follow(object); }
    void objectModified(XoDbDatabase*, const XoDbObject* object) override;

private:
    void follow(const XoDbObject* object);

    ZelLMgrDatabaseData& m_data;
};
