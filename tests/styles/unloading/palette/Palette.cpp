// Browses as a palette would, and leaves everything that the browser creates for it in place.
#include "host/di/DataItems.h"
#include "styles/browser/StyleBrowser.h"

// Appends each context's key, its current style and the styles of its sources.
extern "C" void browseStyles(std::wstring& listing) {
    XoArray<ZelDiStyleContext*> contexts;
    ZelDiStyleManager::theManager().getAllContexts(contexts);
    for (ZelDiStyleContext* context : contexts) {
        listing += context->getContextKey();
        if (context->effectiveStyles()->currencyTracker()->current())
            listing += L" current";
        for (const ZelDiStyleSource* source :
             {&context->contentLibraryFiles(), &context->projectStandardFiles(), &context->currentlyOpenedFiles()})
            for (ZelDiStyleFile* file : source->styleFiles())
                for (const ZelDiStyle* style : file->objectStyles())
                    listing += L" " + std::wstring(style->name());
    }
}
