// The choice of a snapshot's file form, and the two forms that are not text.
#include "host/db/Database.h"
#include "layers/LayerTexts.h"
#include "layers/snapshots/DwgSnapshots.h"
#include "layers/snapshots/SnapShot.h"
#include "layers/storage/Archives.h"
#include "layers/storage/WholeFiles.h"

using namespace ZelLayerText;
using Volo::ErrorStatus;

namespace {

struct FileForm {
    int32_t typeText;
    bool (SnapShot::*write)(const ZelRmCString&) const;
    bool (SnapShot::*read)(const ZelRmCString&);
};
constexpr FileForm kForms[] = {
    {kGroupCodeFileType, &SnapShot::writeGroupCodeFile, &SnapShot::readGroupCodeFile},
    {kCommaFileType, &SnapShot::writeCommaFile, &SnapShot::readCommaFile},
    {kTextFileType, &SnapShot::writeCommaFile, &SnapShot::readCommaFile},
    {kArchiveFileType, &SnapShot::writeArchiveFile, &SnapShot::readArchiveFile},
};
constexpr FileForm kOtherForm = {0, &SnapShot::writeArchiveFile, &SnapShot::importFromDrawing};

const FileForm& formOf(const wchar_t* type) {
    for (const FileForm& form : kForms)
        if (zelText(form.typeText).equalsNoCase(type))
            return form;
    return kOtherForm;
}

}  // namespace

bool SnapShot::exportToFile(const CWnd* owner, const wchar_t* path, const wchar_t* type) const {
    return owner && path && type && (this->*formOf(type).write)(path);
}

bool SnapShot::importFromFile(const CWnd* owner, const wchar_t* path, const wchar_t* type) {
    if (!owner || !path || !type)
        return false;
    const bool isImported = (this->*formOf(type).read)(path);
    if (!isImported)
        Zel::showFailure(zelText(kImportFailed));
    return isImported;
}

bool SnapShot::saveImported() const {
    const ErrorStatus status = save(true);
    return status == ErrorStatus::Ok || status == ErrorStatus::RefusedByUser;
}

bool SnapShot::writeArchiveFile(const ZelRmCString& path) const {
    Zel::requireWritten(Zel::writeWholeFile(path, Zel::archiveBytes(*this)));
    return true;
}

bool SnapShot::readArchiveFile(const ZelRmCString& path) {
    CFile file(path, XoFileMode::Read);
    try {
        CArchive archive(file, CArchive::Load);
        Serialize(archive);
    } catch (const CException&) {
        return false;
    }
    return !m_name.isEmpty() && saveImported();
}

bool SnapShot::importFromDrawing(const ZelRmCString& path) {
    XoDbDatabase source({.defaultContents = false, .withoutDocument = true});
    if (source.readDwgFile(path.c_str()) != ErrorStatus::Ok)
        return false;
    ZelLayerDwgSnapshots snapshots(&source);
    ZelLayerDwgRecordCache records(&source);
    for (snapshots.start(); snapshots.next();)
        if (load(snapshots.currentKey(), &records) && !m_name.isEmpty() && !saveImported())
            return false;
    return true;
}
