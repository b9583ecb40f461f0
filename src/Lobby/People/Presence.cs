using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.Lobby.People;

/// <summary>How the app shows whether somebody is there: in a colour, and in words.</summary>
/// <param name="Color">On the night of the lobby.</param>
/// <param name="Words">None for a status that the app doesn't know.</param>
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
