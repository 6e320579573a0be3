// Called only by other modules.
// Checks a layer standard for defaults that break their own rules (errors) and for components whose end cannot be found
// in a layer name (warnings).
#pragma once

#include "system/text/Text.h"

class XoZelUkLayerStandard;

class ZelLayerStandardAudit {
public:
    // With `writesLog`, findings are written to an HTML file in the temporary folder.
    ZelLayerStandardAudit(const XoZelUkLayerStandard* standard, bool writesLog)
        : m_standard(standard), m_writesLog(writesLog) {}
    virtual ~ZelLayerStandardAudit() = default;

    void run();

    int errors() const { return m_errors; }
    int warnings() const { return m_warnings; }
    const ZelRmCString& logPath() const { return m_logPath; }  // Empty if no log was written.

private:
    const XoZelUkLayerStandard* m_standard;
    bool m_writesLog;
    ZelRmCString m_logPath;
    int m_errors = 0, m_warnings = 0;
};

// Runs an audit and, if it finds something, offers to open the log.
void auditLayerStandard(const XoZelUkLayerStandard* standard);
