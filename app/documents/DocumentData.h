// Data that applications keep in memory for each open document. A document has one packet of each registered class,
// from its creation until it is destroyed. Don't keep a pointer to a packet across a prompt: the user can close the
// document.
#pragma once

#include "host/rx/Class.h"
#include "system/text/Arrays.h"

class XoApDocument;

class ZelDocumentData : public XoRxObject {
    XO_CLASS(ZelDocumentData)

public:
    XoApDocument* document() const { return m_document; }
    virtual void init();  // called once document() is set; aborts the process if it is null

private:
    friend class ZelDocumentDataMgr;
    XoApDocument* m_document = nullptr;
};

class XoRxLibraryRange;

// The packets of one class.
class ZelDocumentDataMgr : public XoRxObject {
    XO_CLASS(ZelDocumentDataMgr)

public:
    explicit ZelDocumentDataMgr(XoRxClass* packetClass);  // creates packets for the open documents that have a drawing
    ZelDocumentDataMgr(const ZelDocumentDataMgr&) = delete;
    ZelDocumentDataMgr& operator=(const ZelDocumentDataMgr&) = delete;
    ~ZelDocumentDataMgr() override;

    const XoRxClass* packetClass() const { return m_packetClass; }
    virtual ZelDocumentData* find(const XoApDocument* document) const;  // null if there is none
    virtual void getAll(XoArray<ZelDocumentData*>& packets) const;      // in order of creation
    // Does nothing for a document that already has a packet. Prints an error if the class can't create one.
    virtual void createPacket(XoApDocument* document);
    virtual void documentCreated(XoApDocument* document) { createPacket(document); }
    virtual void deletePacket(const XoApDocument* document);

private:
    XoRxClass* m_packetClass;
    std::vector<std::unique_ptr<ZelDocumentData>> m_packets;
};

// The managers of all applications, by the application's name. While there are any, the dictionary is registered in the
// host's system registry as "ZelDocumentDataRegistry".
class ZelDocumentDataMgrDictionary : public XoRxObject {
    XO_CLASS(ZelDocumentDataMgrDictionary)

public:
    static constexpr const wchar_t* kRegistryKey = L"ZelDocumentDataRegistry";

    // Returns InvalidInput if the application already has a manager. Aborts the process if the class is null.
    static Volo::ErrorStatus registerManager(const wchar_t* appName, XoRxClass* packetClass);
    static Volo::ErrorStatus unregisterManager(
        const wchar_t* appName);                                      // returns InvalidInput if there are no managers
    static ZelDocumentDataMgr* find(const wchar_t* appName);          // null if there is none
    static void allManagers(XoArray<ZelDocumentDataMgr*>& managers);  // appends them
    static void removeThoseOf(const XoRxLibraryRange& library);       // with the packets

private:
    std::unique_ptr<XoRxDictionary> m_managers;
};
