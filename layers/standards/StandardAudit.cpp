#include "layers/standards/StandardAudit.h"

#include "host/ap/HostServices.h"
#include "layers/LayerTexts.h"
#include "layers/standards/LayerStandard.h"
#include "system/files/Path.h"
#include "system/process/Shell.h"
#include "system/text/Wildcard.h"
#include "util/commands/TaskDialogs.h"
#include "util/text/Markup.h"

using namespace ZelLayerText;
using Zelu::escapeMarkup;

namespace {

using Component = XoZelUkLayerComponentField;
using Lines = std::vector<std::wstring>;  // HTML

std::wstring totalLine(int32_t message, int count, const ZelRmCString& name) {
    return xoFormat(zelText(message), count, escapeMarkup(name)) + L"<br><br>";
}

Lines errorsOf(const Component& component) {
    const ZelRmCString text = component.getDefaultText();
    const std::wstring value = escapeMarkup(component.getDefaultValue());
    const uint32_t width = component.getStoredMaxWidth();
    Lines errors;
    if (component.isFixed() ? text.size() != width : text.size() > width)
        errors.push_back(xoFormat(zelText(kAuditDefaultWidth), value));
    if (xoWildcardMatch(text, component.getStoredWcmatch()) != kXoWildcardMatches)
        errors.push_back(xoFormat(zelText(kAuditDefaultPattern), value, escapeMarkup(component.getWcmatch())));
    return errors;
}

Lines warningsOf(const Component& component, const Component& next) {
    if (component.isFixed() || component.mustMatch() || next.getDelimiter())
        return {};
    return {zelText(kAuditNoBoundary)};
}

// Returns the number of findings.
int appendFindings(const Component& component, const Lines& findings, int32_t totalMessage, Lines& log) {
    const int count = static_cast<int>(findings.size());
    if (count > 0) {
        log.push_back(xoFormat(zelText(kAuditComponent), escapeMarkup(component.getName())));
        log.insert(log.end(), findings.begin(), findings.end());
        log.push_back(totalLine(totalMessage, count, component.getName()));
    }
    return count;
}

std::wstring pageOf(const ZelRmCString& standardName, const Lines& log) {
    std::wstring page = L"<html><body><pre>" + zelText(kAuditTitle);
    page += xoFormat(L"<p><t><h3>%s</h3></p>", escapeMarkup(standardName));
    for (const std::wstring& line : log)
        page += line + L" <br>";
    return page + L"</pre></body></html>";
}

// Returns the path of the new file, or an empty text if it cannot be written.
std::wstring writeLog(const std::wstring& page) {
    const std::wstring folder = xodbHostApplicationServices()->tempFolder();
    XoFile file;
    std::wstring path;
    XoFileStatus status = XoFileStatus::Exists;
    for (int number = 0; status == XoFileStatus::Exists; ++number) {
        path = XoPath::joined(folder, xoFormat(L"ZelStdAuditLog%03d.htm", number));
        status = file.open(path, XoFileMode::CreateNew);
    }
    if (status != XoFileStatus::Ok)
        return {};
    const std::string bytes = xoToUtf8(page);
    if (file.write(bytes.data(), bytes.size()) == bytes.size())
        return path;
    file.close();
    XoFile::remove(path);
    return {};
}

}  // namespace

void ZelLayerStandardAudit::run() {
    m_errors = m_warnings = 0;
    m_logPath.clear();
    if (!m_standard)
        return;
    XoZelUkLayerStandard::Components components;
    m_standard->getOrderedComponents(components);

    Lines log;
    for (const Component* const component : components)
        m_errors += appendFindings(*component, errorsOf(*component), kAuditComponentErrors, log);
    log.push_back(totalLine(kAuditErrors, m_errors, m_standard->getName()));
    for (size_t next = 1; next < components.size(); ++next) {
        const Component& component = *components[next - 1];
        m_warnings += appendFindings(component, warningsOf(component, *components[next]), kAuditComponentWarnings, log);
    }
    log.push_back(totalLine(kAuditWarnings, m_warnings, m_standard->getName()));

    if (m_writesLog && m_errors + m_warnings > 0)
        m_logPath = writeLog(pageOf(m_standard->getName(), log));
}

void auditLayerStandard(const XoZelUkLayerStandard* standard) {
    ZelLayerStandardAudit audit(standard, true);
    audit.run();
    if (audit.logPath().isEmpty())
        return;
    const std::wstring question = xoFormat(zelText(kAuditResult), audit.errors(), audit.warnings(), audit.logPath());
    if (Zelu::taskDialog(question.c_str(), Zelu::DialogStyle::kYesNo | Zelu::DialogStyle::kWarning) ==
        static_cast<int>(WqButton::Yes))
        XoShell::open(audit.logPath());
}
