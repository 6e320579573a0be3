#include "system/process/Failures.h"

#include <new>

#include "system/process/Output.h"
#include "system/text/Text.h"

namespace {

std::vector<std::wstring>& newFailures() {
    static std::vector<std::wstring> failures;
    return failures;
}

}  // namespace

void xoutNoteFailure(std::wstring_view message) {
    newFailures().emplace_back(message);
}

void xoutReportFailure(std::wstring_view message) {
    xoutNoteFailure(message);
    xoutPrint(message);
}

void xoutReportFailureOnce(std::wstring_view message) {
    if (std::ranges::find(newFailures(), message) == newFailures().end())
        xoutReportFailure(message);
}

std::vector<std::wstring> xoutTakeFailures() {
    return std::exchange(newFailures(), {});
}

std::wstring xoutCaughtProblem() {
    try {
        throw;
    } catch (const std::bad_alloc&) {
        return L"There is not enough memory";
    } catch (const std::exception& problem) {
        return xoFromUtf8(problem.what());
    } catch (...) {
        return L"";
    }
}
