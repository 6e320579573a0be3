// Data that applications keep in memory for each open document. Every document has one packet of each registered class
// from its making until it goes: don't hold one while the user is asked something.
#pragma once

#include "host/rx/Class.h"
#include "system/text/Arrays.h"

class XoApDocument;

class ZelDocumentData : public XoRxObject {
    XO_CLASS(ZelDocumentData)

public:
    XoApDocument* document() const { return m_document; }
    virtual void init();  // once the document is known; stops the process without one

private:
    friend class ZelDocumentDataMgr;
    XoApDocument* m_document = nullptr;
};

// The packets of one class.
class ZelDocumentDataMgr : public XoRxObject {
    XO_CLASS(ZelDocumentDataMgr)

public:
    explicit ZelDocumentDataMgr(XoRxClass* packetClass);  // makes packets for the open documents that have a drawing
    ZelDocumentDataMgr(const ZelDocumentDataMgr&) = delete;
    ZelDocumentDataMgr& operator=(const ZelDocumentDataMgr&) = delete;
    ~ZelDocumentDataMgr() override;

    virtual ZelDocumentData* find(const XoApDocument* document) const;  // null without one
    virtual void getAll(XoArray<ZelDocumentData*>& packets) const;      // in order of making
    // Tells on the command line when the class makes no packet. Nothing for a document that has one.
    virtual void createPacket(XoApDocument* document);
    virtual void documentCreated(XoApDocument* document) { createPacket(document); }
    virtual void deletePacket(const XoApDocument* document);

private:
    XoRxClass* m_packetClass;
    std::vector<std::unique_ptr<ZelDocumentData>> m_packets;
};

// The managers of all applications, by the application's name. While there is one they stand in the host's system
// registry as "ZelDocumentDataRegistry".
class ZelDocumentDataMgrDictionary : public XoRxObject {
    XO_CLASS(ZelDocumentDataMgrDictionary)

public:
    static constexpr const wchar_t* kRegistryKey = L"ZelDocumentDataRegistry";

    // InvalidInput, and nothing changes, when the application has one already. Stops the process without a class.
    static Volo::ErrorStatus registerManager(const wchar_t* appName, XoRxClass* packetClass);
    static Volo::ErrorStatus unregisterManager(const wchar_t* appName);  // InvalidInput when nobody has one
    static ZelDocumentDataMgr* find(const wchar_t* appName);             // null without one
    static void allManagers(XoArray<ZelDocumentDataMgr*>& managers);     // appended

private:
    std::unique_ptr<XoRxDictionary> m_managers;
};
