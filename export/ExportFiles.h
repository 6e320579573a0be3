// The files of an export: the target that the user names, and the temporary copies.
#pragma once

#include <memory>
#include <optional>

#include "export/ExportOptions.h"
#include "system/files/TargetFile.h"

namespace ZelExport {

using Database = std::unique_ptr<XoDbDatabase>;

// The name of the current drawing with prefix and suffix, in its folder or else in the user's documents.
std::wstring proposedFileName(const Options& options, FileKind kind);

struct FileQuestion {
    FileKind kind = FileKind::Dwg;
    bool asksBeforeOverwrite = false;
    bool isOlderForm = false;  // only checks that the folder exists, and shows no task dialog
};
// Asks until the user names a file that can be written, which `target` then holds. Returns InvalidInput if the user
// cancels.
Volo::ErrorStatus getFilenameFromUser(std::optional<XoTargetFile>& target, const Options& options,
                                      const FileQuestion& question);

// Makes a new empty file beside the current drawing, or else in the temporary folder.
Volo::ErrorStatus getTempFileName(std::wstring& name, FileKind kind);
void removeTempFiles(const std::wstring& name);

Volo::ErrorStatus copyDrawing(XoDbDatabase& source, Database& copy);
// Reads the whole file and closes it. `database` is null after a failure.
Volo::ErrorStatus readDrawing(const std::wstring& file, Database& database);
// Replaces the drawing by what is read back from `file`. It keeps its own file name, beside which its external
// references are looked for. `database` is null after a failure to save or read.
Volo::ErrorStatus saveAndReload(Database& database, const std::wstring& file);
// The same in memory, so that nothing is left on the disk if the program is killed.
Volo::ErrorStatus saveAndReload(Database& database);

// Keeps a backup of an existing file. Returns InvalidInput if the version does not exist in that kind of file. An
// unknown version is written as the current one.
Volo::ErrorStatus writeExportedDrawing(XoDbDatabase& database, int version, FileKind kind, const std::wstring& name);

}  // namespace ZelExport
