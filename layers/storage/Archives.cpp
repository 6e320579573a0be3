/*
 * Holds small helpers for archives that check schemas, store flags as 32-bit words and serialize
 * an object into memory.
 */
#include "layers/storage/Archives.h"

int Zel::schemaToRead(const CArchive& archive, const CRuntimeClass& recordClass) {
    const int schema = archive.objectSchema();
    // A newer record is refused before its fields are read. A negative schema falls back to that
    // of the class.
    if (schema > recordClass.schema())
        throw ZelNewerSchemaException();
    return schema < 0 ? recordClass.schema() : schema;
}

void Zel::writeFlag(CArchive& archive, bool flag) {
    archive << static_cast<uint32_t>(flag);
}

bool Zel::readFlag(CArchive& archive) {
    uint32_t word = 0;
    archive >> word;
    return word != 0;
}

std::vector<uint8_t> Zel::archiveBytes(const CObject& object) {
    CMemFile file;
    CArchive archive(file, CArchive::Store);
    const_cast<CObject&>(object).Serialize(archive);  // Storing does not change the object.
    // Closing flushes the archive's buffer, so it must come before the bytes are taken.
    archive.close();
    return file.bytes();
}
