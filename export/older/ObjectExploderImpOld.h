// Called only by other modules.
#pragma once

#include "export/ExportFiles.h"
#include "export/pass/Pass.h"

// The older exporter, kept for other modules. It explodes a drawing in place; its export to a file is switched off.
// Steps that it shares with ZelObjectExploderImp are the functions of the namespace ZelExport.
class ZelObjectExploderImpOld {
public:
    static const wchar_t* defaultPrefix;

    struct Options : ZelExport::Options {
        Options() { prefix = defaultPrefix; }

        bool explodeObjects = true;
        bool modelSpaceToo = false;    // With floating viewports, the Model tab gets a block as well.
        bool namesAsFormatted = true;  // Otherwise a name that a layer or a block has already is numbered.
        bool cleanUp = true;
        bool hasExportLayers = false, hasPaperSpaceContent = false;  // recorded for the caller
        ZelRmCString spaceDescription = L"(-)";
        // Replaces references by references to exploded copies of their blocks, as the current exporter does.
        // Otherwise blocks are exploded themselves, and the user is asked before external references are left unbound.
        bool useTracker = false;
    };

    Options& options() { return m_options; }

    // Never binds external references. Returns InvalidInput without a drawing and during a reference edit.
    Volo::ErrorStatus explodeInPlace(int version, XoDbDatabase* database);
    // Takes no lock. Null means the current document's drawing. RefusedByUser if the user wants references bound first.
    Volo::ErrorStatus explodeDatabase(XoDbDatabase* database);
    // The first two steps of explodeDatabase. Binding returns RefusedByUser as above, and InvalidInput if the user
    // cancels the question. Exploding only adds entities, so the caller then removes the product's objects with
    // ZelExport::cleanUp. It returns InvalidInput for a drawing without product data.
    Volo::ErrorStatus bindXrefs(XoDbDatabase& database);
    Volo::ErrorStatus explodeProductObjects(XoDbDatabase& database);

    // None of these three writes anything or returns Ok. The first still asks for the file.
    Volo::ErrorStatus exportToMorvane(int version, ZelExport::FileKind kind, bool usesDialog);
    Volo::ErrorStatus exportToMorvaneCommandLine() { return Volo::ErrorStatus::InvalidInput; }
    Volo::ErrorStatus exportToMorvane_Guts(const std::wstring&, int, ZelExport::FileKind) {
        return Volo::ErrorStatus::InvalidInput;
    }

    void askBindXrefs();                              // only if the drawing has resolved references
    int32_t spaceMode(const XoDbDatabase* database);  // also sets the description of the space
    static bool hasExportLayers(const XoDbDatabase* database);
    static bool hasPaperSpaceContent(const XoDbDatabase* database);
    Volo::ErrorStatus getFilenameFromUser(std::wstring& name, ZelExport::FileKind kind, bool asksBeforeOverwrite);
    // The caller removes the temporary file with ZelExport::removeTempFiles.
    static Volo::ErrorStatus saveAndReload(ZelExport::Database& database, ZelExport::FileKind kind, std::wstring& file);

private:
    void setUpOptions(XoDbDatabase& database, int version);
    Volo::ErrorStatus explodeAndCleanUp(XoDbDatabase& database);
    Volo::ErrorStatus explodeObjects(XoDbDatabase& database);

    Options m_options;
    ZelExport::BlockNumbers m_blockNumbers;
};
