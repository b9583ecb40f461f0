using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.Lobby.People;

/// <summary>How the app shows a user's status.</summary>
/// <param name="Color">The colour of the ring and the words. It can be read on the dark background of the lobby.</param>
/// <param name="Words">The status in words; empty if it is unknown.</param>
public readonly record struct Presence(Color Color, string Words)
{
    public static Presence Of(UserStatus status) => status switch
    {
        UserStatus.Online => new(Theme.Agree, "presence.online".Localise()),
        UserStatus.InGame => new("#6FAEFF", "presence.in_game".Localise()),
        UserStatus.SearchingForGame => new(Theme.Accent, "presence.searching".Localise()),
        UserStatus.Away => new(Theme.Accent, "presence.away".Localise()),
        UserStatus.Offline => new(Theme.TextQuiet, "presence.offline".Localise()),
        _ => new(new Color(1, 0, 1), ""),
    };
}
