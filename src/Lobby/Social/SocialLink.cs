using Tavorin.Zorvik.App.Linking;

namespace Tavorin.Zorvik.Lobby.Social;

/// <summary>The tabs of the friends page, by the names that links give them.</summary>
public enum SocialState
{
    None,
    Friends,
    FriendRequests,

    /// <summary>Invitations into private rooms.</summary>
    Games,
}

/// <summary>Where a link to the friends leads, such as "social/share/social_tab=friends".</summary>
/// <param name="ShareUserId">Whether the user's id is handed on at once.</param>
/// <param name="StartTab">None leaves the choice to the page.</param>
public readonly record struct SocialLink(bool ShareUserId, SocialState StartTab)
{
    private const string Flow = LinkingConstants.App.Boarding.SocialId;
    private const string Tab = "social_tab=";
    private const string Share = "/share";

    /// <summary>Whatever can't be read is left out.</summary>
    public static SocialLink Parse(string? link)
    {
        if (!AppLinks.IsSocialAppLink(link))
            return default;
        var tab = link!.Split(Tab, 2).ElementAtOrDefault(1);
        return new SocialLink(
            link.StartsWith(Flow + Share, StringComparison.Ordinal),
            Enum.GetValues<SocialState>().FirstOrDefault(state => $"{state}".Equals(tab, StringComparison.OrdinalIgnoreCase)));
    }

    public override string ToString() => $"{Flow}{(ShareUserId ? Share : "")}/{Tab}{$"{StartTab}".ToLowerInvariant()}";
}
