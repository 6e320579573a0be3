// The service that keeps the layer manager's data for every open drawing. This module only defines it: another module
// creates it, and each createService needs one releaseService.
#pragma once

#include <map>
#include <memory>

#include "host/rx/Service.h"

class XoDbDatabase;
class ZelLMgrDatabaseData;
class ZelLMgrEditorReactor;
class ZelLMgrEventReactor;

class ZelLMgrServices : public XoRxService {
    XO_CLASS(ZelLMgrServices)

public:
    // Once the service has been destroyed it cannot be made again, and this returns ServicesGone.
    static Volo::ErrorStatus createService();
    static void releaseService();
    static ZelLMgrServices* instance();  // Null while there is none.

    ~ZelLMgrServices() override;

    void addDatabase(XoDbDatabase* database);
    void removeDatabase(XoDbDatabase* database);
    // Builds the data if necessary, which may import a layer key style into the drawing. Returns null for a database
    // that the service does not know.
    ZelLMgrDatabaseData* dataFor(XoDbDatabase* database);

private:
    ZelLMgrServices();

    std::map<XoDbDatabase*, std::unique_ptr<ZelLMgrDatabaseData>> m_data;
    std::unique_ptr<ZelLMgrEventReactor> m_eventReactor;
    std::unique_ptr<ZelLMgrEditorReactor> m_editorReactor;
};
