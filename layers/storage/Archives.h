// Helpers for the archive records of layer standards, states and snapshots.
#pragma once

#include "system/objects/Archive.h"

// Thrown for a record of a newer schema. Unlike a CArchiveException it does not mean that the record is damaged.
class ZelNewerSchemaException : public CException {
public:
    const char* what() const noexcept override { return "record of a newer schema"; }
};

namespace Zel {

// Returns the schema of the record that is being read: the one in its tag, or the class's own if it has no tag.
// Throws ZelNewerSchemaException.
int schemaToRead(const CArchive& archive, const CRuntimeClass& recordClass);

// Flags are stored as 32-bit words.
void writeFlag(CArchive& archive, bool flag);
bool readFlag(CArchive& archive);

// Returns the record of the object without a tag.
std::vector<uint8_t> archiveBytes(const CObject& object);

// An archive that reads from bytes in memory.
class LoadingArchive {
public:
    explicit LoadingArchive(std::vector<uint8_t> bytes) : m_file(std::move(bytes)) {}
    CArchive& operator*() { return m_archive; }

private:
    CMemFile m_file;
    CArchive m_archive{m_file, CArchive::Load};
};

}  // namespace Zel
