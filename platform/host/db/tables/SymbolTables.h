// The nine tables of named records, and the records that are little more than their name. Blocks, views, viewports and
// styles have headers of their own.
#pragma once

#include "host/db/Database.h"
#include "host/db/Object.h"
#include "host/db/tables/KeyedEntries.h"

class XoDbSymbolTable;

class XoDbSymbolTableRecord : public XoDbObject {
    XO_CLASS(XoDbSymbolTableRecord)

public:
    const wchar_t* name() const { return m_name.c_str(); }
    // DuplicateRecordName for another record's name, InvalidInput for one that is not allowed. The own name is fine and
    // may change its letter case.
    virtual Volo::ErrorStatus setName(const wchar_t* name);
    bool isDependent() const;  // "Ref|Name": kept for a symbol of a reference
    bool isReserved() const;   // always there: layer "0" and the like, the blocks of layouts

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;
    Volo::ErrorStatus subErase(bool erasing) override;  // what is always there or current stays; sheets go with layouts
    void subRestored() override { reindex(); }

private:
    friend class XoDbSymbolTable;
    friend class XoDbBlockAccess;
    XoDbSymbolTable* table() const;  // null outside one
    void keepName(const std::wstring& name);
    void reindex() const;  // the table finds it by its present name

    std::wstring m_name;
};

// Names compare without case. Records can be opened, changed and closed while the table is open for read.
class XoDbSymbolTable : public XoDbObject {
    XO_CLASS(XoDbSymbolTable)

public:
    explicit XoDbSymbolTable(XoDbTable kind = XoDbTable::Layers) : m_kind(kind) {}

    XoDbTable kind() const { return m_kind; }
    XoRxClass* recordClass() const;
    Volo::ErrorStatus find(const wchar_t* name, XoDbObjectId& id) const;  // KeyNotFound, the id untouched
    bool has(const wchar_t* name) const;
    // DuplicateRecordName when it is taken; viewport records may share names. "*U" gives the next free "*U<n>".
    Volo::ErrorStatus add(XoDbSymbolTableRecord* record, XoDbObjectId& id);
    XoDbObjectIdArray records() const;  // live ones, in order of entry

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;
    Volo::ErrorStatus subErase(bool) override { return Volo::ErrorStatus::NotApplicable; }

private:
    friend class XoDbSymbolTableRecord;
    friend class XoDbBlockAccess;
    void index() const;  // names live in the records: known once they were asked for
    std::wstring freeAnonymousName(const std::wstring& stem);

    XoDbTable m_kind;
    XoDbObjectIdArray m_records;
    mutable XoDbKeyedEntries m_byName;
    mutable bool m_isIndexed = true;
    int m_lastAnonymous = 0;
};

class XoDbLayerTableRecord : public XoDbSymbolTableRecord {
    XO_CLASS(XoDbLayerTableRecord)

public:
    bool isOff() const { return m_isOff; }
    bool isFrozen() const { return m_isFrozen; }
    bool isLocked() const { return m_isLocked; }
    bool isPlottable() const { return m_isPlottable; }
    bool isFrozenInNewViewports() const { return m_isFrozenInNewViewports; }
    XoCmColor color() const { return m_color; }
    XoDbObjectId linetypeId() const { return m_linetype; }
    int lineweight() const { return m_lineweight; }  // hundredths of a millimetre, -3 default
    XoDbObjectId plotStyleId() const { return m_plotStyle; }
    std::wstring plotStyleName() const;  // "Normal" without one
    XoDbObjectId materialId() const { return m_material; }
    const std::wstring& description() const { return m_description; }

    Volo::ErrorStatus setOff(bool isOff);
    Volo::ErrorStatus setFrozen(bool isFrozen);  // NotApplicable for the current layer
    Volo::ErrorStatus setLocked(bool isLocked);
    Volo::ErrorStatus setPlottable(bool isPlottable);
    Volo::ErrorStatus setFrozenInNewViewports(bool isFrozen);
    Volo::ErrorStatus setColor(const XoCmColor& color);  // InvalidInput for by layer and by block
    Volo::ErrorStatus setLinetypeId(XoDbObjectId linetype);
    Volo::ErrorStatus setLineweight(int lineweight);
    Volo::ErrorStatus setPlotStyleId(XoDbObjectId plotStyle);
    Volo::ErrorStatus setPlotStyleName(const wchar_t* name);  // KeyNotFound for an unknown one
    Volo::ErrorStatus setMaterialId(XoDbObjectId material);
    Volo::ErrorStatus setDescription(const wchar_t* description);

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    XoCmColor m_color;
    XoDbObjectId m_linetype, m_plotStyle, m_material;
    std::wstring m_description;
    int16_t m_lineweight = -3;
    bool m_isOff = false, m_isFrozen = false, m_isLocked = false, m_isPlottable = true,
         m_isFrozenInNewViewports = false;
};

class XoDbLinetypeTableRecord : public XoDbSymbolTableRecord {
    XO_CLASS(XoDbLinetypeTableRecord)

public:
    const std::wstring& description() const { return m_description; }
    const std::vector<double>& dashes() const { return m_dashes; }  // gaps below 0, dots 0; empty: continuous
    double patternLength() const;
    Volo::ErrorStatus setDescription(const wchar_t* description);
    Volo::ErrorStatus setDashes(const std::vector<double>& dashes);

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    std::wstring m_description;
    std::vector<double> m_dashes;
};

class XoDbRegAppTableRecord : public XoDbSymbolTableRecord {
    XO_CLASS(XoDbRegAppTableRecord)
};

class XoDbUcsTableRecord : public XoDbSymbolTableRecord {
    XO_CLASS(XoDbUcsTableRecord)

public:
    const XoGePoint3d& origin() const { return m_origin; }
    const XoGeVector3d& xAxis() const { return m_xAxis; }
    const XoGeVector3d& yAxis() const { return m_yAxis; }
    Volo::ErrorStatus set(const XoGePoint3d& origin, const XoGeVector3d& xAxis, const XoGeVector3d& yAxis);

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    XoGePoint3d m_origin;
    XoGeVector3d m_xAxis{1, 0, 0}, m_yAxis{0, 1, 0};
};

// "ByLayer" for 0, "ByBlock" for 1, "Default" for 7; empty for other codes.
const wchar_t* xodbReservedName(int code);

// Linetypes of a file, one a line: name;description;dash;dash... "*" loads all of them. FileNotFound, NameNotFound.
// The program comes with "linetypes-metric.txt" and "linetypes-imperial.txt".
Volo::ErrorStatus loadLinetypeFile(const wchar_t* name, const wchar_t* file, XoDbDatabase* database = nullptr);

// A record of the drawing by name, without opening the table; null without one.
XoDbObjectId xodbFindRecord(const XoDbDatabase& database, XoDbTable table, const wchar_t* name);
XoDbObjectId xodbLayerId(const XoDbDatabase& database, const wchar_t* name);
std::wstring xodbFreeRecordName(const XoDbDatabase& database, XoDbTable table, const std::wstring& name);  // "A", "A_2"

// By table name: LAYER, BLOCK, LTYPE, STYLE, DIMSTYLE, APPID, VIEW, UCS, VPORT; of the working drawing. A new chain of
// group codes, freed by xoutRelRb; null without the record.
resbuf* xodbTblSearch(const wchar_t* table, const wchar_t* name);
