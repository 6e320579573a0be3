// A drawing object that stores bytes, whose format is defined by the code that writes them.
#pragma once

#include "base/data/DbObject.h"

class XoZelBinRecord : public ZelDbObject {
    XO_CLASS(XoZelBinRecord)

public:
    static constexpr int16_t kVersion = 22;  // version of the format in new records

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
