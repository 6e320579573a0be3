// Messages about something that the user asked for and that could not be done. They are printed like all output, but a
// script fails unless it expects them. An answer that does not fit is no failure if the question is asked again.
#pragma once

#include <string>
#include <string_view>
#include <vector>

void xoutReportFailure(std::wstring_view message);
void xoutNoteFailure(std::wstring_view message);  // prints nothing, since the user sees the message in another way
// Does nothing if the same message was reported since the last call of xoutTakeFailures.
void xoutReportFailureOnce(std::wstring_view message);

std::vector<std::wstring> xoutTakeFailures();  // The messages since the last call.

// Returns what an exception says, or an empty text if it says nothing. Call it only in a catch block.
std::wstring xoutCaughtProblem();
