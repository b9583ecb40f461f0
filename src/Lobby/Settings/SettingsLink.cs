using Tavorin.Zorvik.App.Linking;
using static Tavorin.Zorvik.App.Linking.LinkingConstants.App.Boarding;

namespace Tavorin.Zorvik.Lobby.Settings;

/// <summary>The page that a link to the settings leads to, such as "settings/sound".</summary>
public readonly record struct SettingsLink(SettingState Page)
{
    /// <summary>As the menu lists them.</summary>
    internal static readonly SettingState[] Pages = [SettingState.Status, SettingState.Account, SettingState.Legal, SettingState.Sound];

    private static readonly string[] Flows = [GuestSettingsId, FullAccessSettingsId];

    /// <summary>What names no page leads to the first one.</summary>
    public static SettingsLink Parse(string? link)
    {
        if (!AppLinks.IsSettingsAppLink(link))
            return default;
        // One character stands between the two.
        var start = Array.Find(Flows, flow => link!.Contains(flow, StringComparison.Ordinal))?.Length ?? SettingsId.Length;
        var page = link!.Length > start ? link[(start + 1)..] : "";
        return new SettingsLink(Array.Find(Pages, one => NameOf(one) == page));
    }

    public override string ToString() => $"{SettingsId}/{NameOf(Page)}";

    private static string NameOf(SettingState page) => $"{page}".ToLowerInvariant();
}
