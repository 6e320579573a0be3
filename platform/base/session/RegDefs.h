// Settings that commands keep from one run to the next. They are stored in named sections.
//
//   ZelRegDefsUi defaults(db, app, L"ZelPolygonAdd");
//   const double width = defaults.getLength(L"Width", Zel::RoundLength{720, 18000}.in(db));
#pragma once

#include <optional>

#include "system/text/Text.h"

class XoDbDatabase;
class ZelAppVrk;
class ZelRegistryInfo;

// A section of an application's settings, which are the same in all drawings.
class ZelRegDefs {
public:
    ZelRegDefs(const ZelAppVrk* app, const wchar_t* name);
    virtual ~ZelRegDefs() = default;

    bool getFlag(const wchar_t* key, bool byDefault) const;
    int32_t getInt(const wchar_t* key, int32_t byDefault) const;
    double getReal(const wchar_t* key, double byDefault) const;
    double getAngle(const wchar_t* key, double byDefault) const;  // radians
    // Lengths are given in drawing units. They keep their real size when the unit changes.
    virtual double getLength(const wchar_t* key, double byDefault) const;
    ZelRmCString getText(const wchar_t* key, const wchar_t* byDefault) const;
    void setFlag(const wchar_t* key, bool value);
    void setInt(const wchar_t* key, int32_t value);
    void setReal(const wchar_t* key, double value);
    void setAngle(const wchar_t* key, double value);
    virtual void setLength(const wchar_t* key, double value);
    void setText(const wchar_t* key, const wchar_t* value);

protected:
    virtual std::optional<ZelRmCString> read(const wchar_t* key) const;
    virtual void write(const wchar_t* key, const ZelRmCString& value);

    const ZelAppVrk* m_app;
    ZelRmCString m_name;

private:
    ZelRmCString applicationSection() const;
};

// A section that is stored in a drawing and not affected by undo. Without a drawing it is a section of the application.
class ZelRegDefsUi : public ZelRegDefs {
public:
    ZelRegDefsUi(XoDbDatabase* db, const ZelAppVrk* app, const wchar_t* name) : ZelRegDefs(app, name), m_database(db) {}
    double getLength(const wchar_t* key, double byDefault) const override;
    void setLength(const wchar_t* key, double value) override;

protected:
    std::optional<ZelRmCString> read(const wchar_t* key) const override;
    void write(const wchar_t* key, const ZelRmCString& value) override;

private:
    ZelRmCString section() const;
    XoDbDatabase* m_database;
};

namespace Zel {

// Read and write a length in units of the working drawing. It is stored with its unit, because the user's settings are
// the same in all drawings.
double readLength(const ZelRegistryInfo& settings, const wchar_t* section, const wchar_t* key, double byDefault);
void writeLength(ZelRegistryInfo& settings, const wchar_t* section, const wchar_t* key, double value);

}  // namespace Zel
