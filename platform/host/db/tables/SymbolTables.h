// The nine tables of named records, and the simpler records. Blocks, views, viewports and styles have separate headers.
#pragma once

#include "host/db/Database.h"
#include "host/db/Object.h"
#include "host/db/tables/KeyedEntries.h"

class XoDbSymbolTable;

class XoDbSymbolTableRecord : public XoDbObject {
    XO_CLASS(XoDbSymbolTableRecord)

public:
    const wchar_t* name() const { return m_name.c_str(); }
    // Returns DuplicateRecordName if another record has the name, InvalidInput if it is not allowed or the record is
    // dependent, and NotApplicable for a reserved one. The case of the present name can be changed.
    virtual Volo::ErrorStatus setName(const wchar_t* name);
    bool isDependent() const;  // whether it is a "Ref|Name" record, which stands for a symbol of an external reference
    bool isReserved() const;   // whether every drawing has it, such as layer "0", or it is the block of a layout

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;
    Volo::ErrorStatus subErase(bool erasing) override;  // refuses reserved and current records
    void subRestored() override { reindex(); }

private:
    friend class XoDbSymbolTable;
    friend class XoDbBlockAccess;
    XoDbSymbolTable* table() const;  // null if it is not in a table
    void setNameUnchecked(const std::wstring& name);
    void reindex() const;  // updates the table's index after the name has changed

    std::wstring m_name;
};

// Names are compared without regard to case. Records can be opened and changed while the table is open for read.
class XoDbSymbolTable : public XoDbObject {
    XO_CLASS(XoDbSymbolTable)

public:
    explicit XoDbSymbolTable(XoDbTable kind = XoDbTable::Layers) : m_kind(kind) {}

    XoDbTable kind() const { return m_kind; }
    XoRxClass* recordClass() const;
    Volo::ErrorStatus find(const wchar_t* name, XoDbObjectId& id) const;  // KeyNotFound if there is none
    bool has(const wchar_t* name) const;
    // Adds a record to the drawing and leaves it open for write. Returns DuplicateRecordName if the name is used,
    // except in the table of viewports. In the table of blocks, a name such as "*U" is replaced by the next free
    // "*U<n>".
    Volo::ErrorStatus add(XoDbSymbolTableRecord* record, XoDbObjectId& id);
    XoDbObjectIdArray records() const;  // those that are not erased, in the order in which they were added

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;
    Volo::ErrorStatus subErase(bool) override { return Volo::ErrorStatus::NotApplicable; }

private:
    friend class XoDbSymbolTableRecord;
    friend class XoDbBlockAccess;
    void index() const;  // builds m_byName if that has not happened yet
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
    int lineweight() const { return m_lineweight; }  // in hundredths of a millimetre; -3 means the default
    std::wstring plotStyleName() const;              // "Normal" if none is set
    const std::wstring& description() const { return m_description; }

    Volo::ErrorStatus setOff(bool isOff);
    Volo::ErrorStatus setFrozen(bool isFrozen);  // returns NotApplicable for the current layer
    Volo::ErrorStatus setLocked(bool isLocked);
    Volo::ErrorStatus setPlottable(bool isPlottable);
    Volo::ErrorStatus setFrozenInNewViewports(bool isFrozen);
    Volo::ErrorStatus setColor(const XoCmColor& color);  // InvalidInput for ByLayer and ByBlock
    Volo::ErrorStatus setLinetypeId(XoDbObjectId linetype);
    Volo::ErrorStatus setLineweight(int lineweight);
    Volo::ErrorStatus setPlotStyleName(const wchar_t* name);  // KeyNotFound for an unknown name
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
    const std::vector<double>& dashes() const { return m_dashes; }  // gaps are negative, dots 0; empty if continuous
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

// Returns "ByLayer" for 0, "ByBlock" for 1, "Default" for 7, and an empty text for other codes.
const wchar_t* xodbReservedName(int code);

// Loads a linetype from a text file, or all of them if the name is "*". Each line of the file has the form
// name;description;dash;dash... The program comes with "linetypes-metric.txt" and "linetypes-imperial.txt". Returns
// FileNotFound if there is no such file, and NameNotFound if it doesn't contain the linetype.
Volo::ErrorStatus loadLinetypeFile(const wchar_t* name, const wchar_t* file, XoDbDatabase* database = nullptr);

// Finds a record by name without opening the table. Returns null if there is none.
XoDbObjectId xodbFindRecord(const XoDbDatabase& database, XoDbTable table, const wchar_t* name);
XoDbObjectId xodbLayerId(const XoDbDatabase& database, const wchar_t* name);
// Returns the name, or the name with a number such as "A_2" if a record already has it.
std::wstring xodbFreeRecordName(const XoDbDatabase& database, XoDbTable table, const std::wstring& name);

// Returns a record of the working drawing as a chain of group codes, which the caller frees with xoutRelRb. `table` is
// LAYER, BLOCK, LTYPE, STYLE, DIMSTYLE, APPID, VIEW, UCS or VPORT. Returns null if there is no such record.
resbuf* xodbTblSearch(const wchar_t* table, const wchar_t* name);
