/*
 * Declares the placing of grid volumes as a set of overrides that supply drags, prompts and
 * settings to the inherited grid prompting.
 */
#pragma once

#include "layout/create/PromptGridCreate.h"

// Places grid volumes.
class ZelUiPromptLayoutGrid3dCreateEx : public ZelUiPromptGridCreate {
public:
    ZelUiPromptLayoutGrid3dCreateEx();

protected:
    const wchar_t* toolName() const override { return L"LayoutGrid3dAdd"; }
    std::vector<Drag> sizingDrags() const override;
    int32_t dragPrompt(Drag drag) const override;
    void exchangeSettings(ZelJigSettings& settings) override;

private:
    void matchVolume();
};
