// A drawing object that keeps bytes in a form of its writer's own.
#pragma once

#include "base/data/DbObject.h"

class XoZelBinRecord : public ZelDbObject {
    XO_CLASS(XoZelBinRecord)

public:
    static constexpr int16_t kVersion = 22;  // of the bytes' form in new records

    const std::vector<uint8_t>& bytes() const { return m_bytes; }
    int16_t version() const { return m_version; }
    Volo::ErrorStatus setBytes(std::vector<uint8_t> bytes, int16_t version = kVersion);

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    std::vector<uint8_t> m_bytes;
    int16_t m_version = kVersion;
};
