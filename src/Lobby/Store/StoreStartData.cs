using System.Globalization;
using Tavorin.Zorvik.App.Linking;
using Tavorin.Zorvik.App.Store;

namespace Tavorin.Zorvik.Lobby.Store;

/// <summary>Where a link to the store leads, such as "store/Back" or "store/42/detail". Nothing leaves the store where it is.</summary>
/// <param name="Type">The category to move to.</param>
/// <param name="ItemId">The offer to move to, whatever the category.</param>
/// <param name="OpenInDetail">Whether that offer is shown closely at once.</param>
public readonly record struct StoreStartData(ItemType? Type = null, long? ItemId = null, bool OpenInDetail = false)
{
    private const string Flow = LinkingConstants.App.Boarding.StoreId;
    private const string Detail = "detail";

    /// <summary>Whatever can't be read leads nowhere. What separates the parts doesn't matter.</summary>
    public static StoreStartData Parse(string? link)
    {
        if (!AppLinks.IsStoreAppLink(link) || link!.Length <= Flow.Length)
            return default;
        var rest = link[(Flow.Length + 1)..];
        if (ReadId(rest) is { } id)
            return new(ItemId: id);
        if (Enum.GetNames<ItemType>().FirstOrDefault(name => name.Equals(rest, StringComparison.OrdinalIgnoreCase)) is { } type)
            return new(Enum.Parse<ItemType>(type));
        return rest.Length > Detail.Length && rest.EndsWith(Detail, StringComparison.OrdinalIgnoreCase)
            && ReadId(rest[..^(Detail.Length + 1)]) is { } shown
            ? new(ItemId: shown, OpenInDetail: true)
            : default;
    }

    public override string ToString() =>
        ItemId is { } id ? $"{Flow}/{id.ToString(CultureInfo.InvariantCulture)}{(OpenInDetail ? $"/{Detail}" : "")}"
        : Type is { } type ? $"{Flow}/{type}"
        : Flow;

    private static long? ReadId(string text) => long.TryParse(text, NumberStyles.Any, CultureInfo.InvariantCulture, out var id) ? id : null;
}
