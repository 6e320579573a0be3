// A named list of layer states that can be stored in a drawing or a file, and restored later.
#pragma once

#include "host/rx/ResultBuffer.h"
#include "layers/states/LayerStateInfo.h"
#include "system/objects/Collections.h"

class CWnd;
class ZelLayerDwgRecordCache;

class SnapShot : public CObject {
    XO_SERIAL(SnapShot)

public:
    class Iterator {
    public:
        explicit Iterator(SnapShot* snapshot) : m_snapshot(snapshot) {}
        void reset() { m_index = 0; }
        CLayerStateInfo* next();  // Returns null at the end.

    private:
        SnapShot* m_snapshot;
        int m_index = 0;
    };

    // The snapshot is saved in this database, or in the working one for null.
    explicit SnapShot(XoDbDatabase* database = nullptr);

    const ZelRmCString& getName() const { return m_name; }
    void setName(const ZelRmCString& name) { m_name = name; }

    int stateCount() const { return m_states.getSize(); }
    CLayerStateInfo& stateAt(int index) const { return *m_states[index]; }  // Throws CInvalidArgException.
    void addState(const CLayerStateInfo& state);
    std::unique_ptr<CLayerStateInfo> removeState(const ZelRmCString& layerName);

    // Replaces a stored snapshot of the same name, ignoring case. With `ask` the user has to confirm that, and
    // RefusedByUser is returned otherwise. Returns NameNotFound for a snapshot without a name.
    Volo::ErrorStatus save(bool ask) const;
    // These read through the cache if there is one. A record that cannot be read leaves this snapshot as it was and
    // returns false; if it is damaged, rather than of a newer schema, it is also removed. A missing key returns true.
    bool load(const ZelRmCString& key, ZelLayerDwgRecordCache* cache = nullptr);
    bool loadByName(const ZelRmCString& name, ZelLayerDwgRecordCache* cache = nullptr);

    // Both list the missing layers of external references in a message. `restore` writes into the working database and
    // skips other missing layers, whereas the shadow table gets new entries for them.
    Volo::ErrorStatus restore() const;
    void restoreToShadowTable(ZelLayerShadowLayerTable& table, bool regenerate) const;

    // The form for LISP; see SnapshotList.cpp. Reading updates the states of the same name and appends the others.
    XoResbufPtr toResbufList() const;
    void fromResbufList(const resbuf* chain);

    // The file type is the label from the file dialog; ZelLayerText lists the known ones. An unknown type is written as
    // an archive and read as a drawing. A failed import shows a message.
    bool exportToFile(const CWnd* owner, const wchar_t* path, const wchar_t* type) const;
    bool importFromFile(const CWnd* owner, const wchar_t* path, const wchar_t* type);

    // These throw CFileException if the file cannot be opened or written; an existing file then stays as it was. The
    // text forms list the states in reverse order. The readers save what they read in the drawing, asking before they
    // replace a snapshot, and save nothing of a file that has a mistake. A missing name is one, since a snapshot
    // without a name could be neither restored nor deleted.
    bool writeGroupCodeFile(const ZelRmCString& path) const;
    bool writeCommaFile(const ZelRmCString& path) const;
    bool writeArchiveFile(const ZelRmCString& path) const;
    bool readGroupCodeFile(const ZelRmCString& path);
    bool readCommaFile(const ZelRmCString& path);
    bool readArchiveFile(const ZelRmCString& path);
    // Copies all snapshots of a drawing file that have a name. Returns false if it cannot be read.
    bool importFromDrawing(const ZelRmCString& path);

    void Serialize(CArchive& archive) override;

private:
    bool saveImported() const;  // Returns true also if the user keeps the old snapshot.

    XoDbDatabase* m_database;
    ZelRmCString m_name;
    CArray<std::unique_ptr<CLayerStateInfo>> m_states;
};
