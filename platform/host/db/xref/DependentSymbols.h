// For each layer, linetype, text style and dimension style of a loaded reference, the root drawing has a record
// "Ref|Name". Opening the reference's own record returns this one, so its colour, visibility and so on apply wherever
// the reference is drawn.
//
// Each value of such a record follows the file until it is changed in the root drawing. The extended data of the record
// holds check sums of the values that the file had, so a value was changed if it has another one. Undo restores both.
#pragma once

#include <unordered_set>

#include "host/db/tables/SymbolTables.h"

// Copies a symbol record to a drawing under a new name. `translate` returns the ids to which the copy refers. Returns
// null if that is not possible.
using XoDbSymbolTranslation = std::function<XoDbObjectId(XoDbObjectId)>;
XoDbObjectId xodbCopySymbol(const XoDbSymbolTableRecord& record, XoDbDatabase& target, XoDbTable kind,
                            const std::wstring& name, const XoDbSymbolTranslation& translate);
// Call this after references were copied to a drawing that has not loaded them yet. Also copies their "Ref|Name"
// records and those of references inside them, so that they look the same. Records that the drawing has are kept.
void xodbCopyDependentSymbols(const XoDbDatabase& from, XoDbDatabase& to);
// Returns the name that a symbol has in its own drawing: of "Ref|Name" the part "Name", and other names unchanged.
std::wstring xodbNameInReference(const std::wstring& name);
// Gives a "Ref|Name" record an ordinary name. It no longer follows the file.
void xodbMakeSymbolOrdinary(XoDbSymbolTableRecord& record, const std::wstring& name);

class XoDbDependentSymbols {
public:
    // `isUndoing`: undo or redo is running, so added records are not part of a step.
    XoDbDependentSymbols(XoDbDatabase& root, bool isUndoing) : m_root(root), m_isUndoing(isUndoing) {}

    // Connects the symbols of a reference with the root drawing's records. Adds those that are missing. Records that
    // have another prefix, since the reference was shown through another block record before, are renamed.
    void forward(XoDbDatabase& reference, const std::wstring& prefix);
    // Takes the place of `forward` for a reference that was shown before, if neither it nor the root drawing has
    // changed since. Returns false if it was not, or had another prefix.
    bool keep(const XoDbDatabase& reference, const std::wstring& prefix);
    // Erases the records that undo made necessary and that no reference uses any more. Call this after forwarding all.
    void eraseLeftovers() const;

private:
    XoDbObjectId counterpartOf(const XoDbSymbolTableRecord& own, XoDbTable kind, const std::wstring& name,
                               XoDbObjectId former);
    XoDbObjectId inRoot(XoDbObjectId id) const;  // the record that stands for a symbol of the reference
    void follow(const XoDbSymbolTableRecord& own, XoDbObjectId dependent) const;

    XoDbDatabase& m_root;
    bool m_isUndoing;
    XoDbDatabase* m_reference = nullptr;            // the one that is being forwarded
    std::unordered_set<XoDbObjectId> m_dependents;  // of all references so far
};

// The tables whose records are forwarded. Those that others refer to come first.
constexpr XoDbTable xodbForwardedTables[] = {XoDbTable::Linetypes, XoDbTable::TextStyles, XoDbTable::Layers,
                                             XoDbTable::DimensionStyles};
