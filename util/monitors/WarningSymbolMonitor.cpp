/*
 * Builds a XAML tooltip for the warnings of the object under the cursor. monitorInputPoint()
 * determines the picked object and its container, collects the warnings at the selection mark, and
 * joins their rows between an opening and a closing template. The helpers return either plain
 * text, which the caller still has to escape, or finished rows, which must not be escaped again.
 */
#include "util/monitors/WarningSymbolMonitor.h"

#include "base/entity/DbEntity.h"
#include "base/entity/Warnings.h"
#include "host/db/Opened.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/tables/BlockTableRecord.h"
#include "system/text/Format.h"
#include "util/text/CoreTexts.h"
#include "util/text/Markup.h"

using Volo::ErrorStatus;

namespace {

enum Message : int32_t { kInReference = 24233, kInBlock = 24248, kWarning = 24249, kDetail = 24250, kHelp = 24296 };

// ---- XAML templates; all inserted values must be escaped ----

constexpr const wchar_t* kOpening =
    LR"(<StackPanel xmlns="http://schemas.microsoft.com/winfx/2006/xaml/presentation")"
    LR"( xmlns:src="clr-namespace:Brennix.Windows;assembly=WqWindows")"
    LR"( TextElement.FontFamily="Arial" TextElement.FontSize="12")"
    LR"( xmlns:acw="clr-namespace:Brennix.Morvane.Internal.Windows;assembly=XoWindows")"
    LR"( acw:ToolTipHelpService.HelpSource="%s" acw:ToolTipHelpService.HelpTopic="%s">)";
constexpr const wchar_t* kHeader =
    LR"(<StackPanel TextElement.FontFamily="Arial" TextElement.FontSize="12" Margin="5,5,5,5">)"
    LR"(<TextBlock FontWeight="Bold" TextWrapping="Wrap" Foreground="Black" Text="%s"/></StackPanel>)";
constexpr const wchar_t* kMessageRow =
    LR"(<StackPanel TextElement.FontFamily="Arial" TextElement.FontSize="12" Margin="5">)"
    LR"(<TextBlock FontWeight="Bold" TextWrapping="Wrap" Foreground="Black">%s</TextBlock>)"
    LR"(<TextBlock Foreground="Black" TextWrapping="Wrap">%s</TextBlock></StackPanel>)";
// Here the texts stand in quoted attributes, while a message row has them as element content.
// Escaped text has to be valid in both places.
constexpr const wchar_t* kDetailRow =
    LR"(<StackPanel TextElement.FontFamily="Arial" TextElement.FontSize="12" Margin="5">)"
    LR"(<TextBlock FontWeight="Bold" TextWrapping="Wrap" Foreground="Black" Text="%s"/>)"
    LR"(<TextBlock Foreground="Black" TextWrapping="Wrap" Text="%s"/></StackPanel>)";
constexpr const wchar_t* kImageRow =
    LR"(<StackPanel><Image Source="%s" HorizontalAlignment="Center" Stretch="None"/></StackPanel>)";
constexpr const wchar_t* kHelpRow =
    LR"(<StackPanel Margin="5,5,5,5" Orientation="Horizontal">)"
    LR"(<Image Source="/WqWindows;Component/Resources/Images/helpicon_16x16.ico" VerticalAlignment="Center"/>)"
    LR"(<TextBlock FontWeight="Bold" VerticalAlignment="Center"> %s</TextBlock></StackPanel>)";
constexpr const wchar_t* kSeparator = LR"(<Rectangle Height="1" Fill="Gray"/>)";
constexpr const wchar_t* kClosing = L"</StackPanel>";

// ---- Contents of the tooltip ----

// Names the external reference or block that contains the object.
std::wstring headerOf(const XoDbBlockReference& reference) {
    const XoDbOpened<XoDbBlockTableRecord> block(reference.blockTableRecord());
    if (!block)
        return {};
    // A reference with an empty path falls through to the block name, so the header still names
    // something.
    if (block->isFromExternalReference() && *block->pathName())
        return xoFormat(zelText(kInReference), block->pathName());
    return xoFormat(zelText(kInBlock), block->name());
}

// The ending is matched without regard to case: "Intro.HTM" becomes "Intro", while "Intro.html" is
// kept. The size is tested first because the subtraction would wrap around for a topic shorter
// than four characters.
std::wstring withoutEnding(std::wstring topic) {
    constexpr std::wstring_view kEnding = L".htm";
    if (topic.size() >= kEnding.size() &&
        xoEqualNoCase(std::wstring_view(topic).substr(topic.size() - kEnding.size()), kEnding))
        topic.resize(topic.size() - kEnding.size());
    return topic;
}

std::wstring rowsOf(const ZelWarning& warning) {
    std::wstring rows;
    // Each message is followed by its own details. The image and the help row come once, after all
    // messages.
    for (const ZelWarning::Message& message : warning.messages) {
        rows += xoFormat(kMessageRow, Zelu::escapeMarkup(zelText(kWarning)), Zelu::escapeMarkup(message.text));
        for (const ZelRmCString& detail : message.details)
            rows += xoFormat(kDetailRow, Zelu::escapeMarkup(zelText(kDetail)), Zelu::escapeMarkup(detail));
    }
    if (!warning.imagePath.empty())
        rows += xoFormat(kImageRow, Zelu::escapeMarkup(warning.imagePath));
    if (!warning.helpTopic.empty())
        rows += kSeparator + xoFormat(kHelpRow, Zelu::escapeMarkup(zelText(kHelp)));
    return rows;
}

}  // namespace

int ZelWarningSymbolMonitor::monitor(ZelRolloverContext& context) {
    return monitorInputPoint(context.inputPoint(), context.result());
}

int ZelWarningSymbolMonitor::monitorInputPoint(const XoEdInputPoint& input, XoEdInputPointMonitorResult& result) {
    // Without a draw context the result is left untouched, and this counts as success.
    if (!input.drawContext())
        return toNumber(ErrorStatus::Ok);
    const bool isNested = !input.nestedPickedEntities().empty() && !input.nestedPickedEntities()[0].empty();
    // Without a nested path, exactly one object must be picked; none or several are refused. This
    // also guarantees that the path has a front and a back below.
    if (!isNested && input.pickedEntities().size() != 1)
        return toNumber(ErrorStatus::InvalidInput);
    const XoDbObjectIdArray path = isNested ? input.nestedPickedEntities()[0] : input.pickedEntities();

    std::wstring header;
    // The front of the path is the container and the back is the object itself. For a reference
    // followed by a wall, the header describes the reference and the warnings come from the wall.
    if (const XoDbOpened<XoDbBlockReference> reference(path.front()); reference) {
        // With a single entry, the reference is itself the picked object and there is nothing
        // inside it to report on.
        if (path.size() == 1)
            return toNumber(ErrorStatus::NotUsableHere);
        header = headerOf(*reference);
    }
    const XoDbOpened<ZelDbEntity> entity(path.back());
    if (!entity)
        return toNumber(ErrorStatus::NotUsableHere);
    XoArray<ZelWarning*> own, atMarker;
    entity->warnings(own);
    if (!input.gsSelectionMarks().empty())
        entity->warningsAtMarker(input.gsSelectionMarks()[0], atMarker);
    // Without a selection mark the second list stays empty, so an object that has warnings shows
    // none unless the cursor is on a marked part.
    if (own.empty() || atMarker.empty())
        return toNumber(ErrorStatus::MissingArgument);

    std::wstring rows, helpTopic;
    for (ZelWarning* const warning : atMarker) {
        // Warnings are matched by pointer, not by content, and keep the order of the marker's
        // list.
        if (std::find(own.begin(), own.end(), warning) == own.end())
            continue;
        if (warning != atMarker[0])
            rows += kSeparator;
        // Has to come before the rows are built and the help topic is read, so that both use the
        // refreshed warning.
        warning->refresh();
        rows += rowsOf(*warning);
        // The opening template takes a single topic for the whole tooltip, so the first warning
        // that has one decides.
        if (helpTopic.empty())
            helpTopic = warning->helpTopic;
    }
    const std::wstring headerRow = header.empty() ? L"" : xoFormat(kHeader, Zelu::escapeMarkup(header));
    // The opening template leaves its outer panel open and the closing one ends it. Everything
    // between must be complete elements, or the markup would not parse.
    result.setAdditionalTooltipString(xoFormat(kOpening, L"", Zelu::escapeMarkup(withoutEnding(helpTopic))) +
                                      headerRow + rows + kClosing);
    return toNumber(ErrorStatus::Ok);
}
