#pragma once

#include <string>

#include "host/gs/ViewState.h"

// Compares what is kept for showing and picking the entities of a space with what each of them draws now.
void expectSceneIsUpToDate(XoDbObjectId space, const XoGsViewState& view, const std::string& what);
