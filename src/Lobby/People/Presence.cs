using Tavorin.Nimbrel;
using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.Lobby.People;

/// <summary>How the app shows a user's status.</summary>
/// <param name="Color">The colour of the ring and the words. It can be read on the dark background of the lobby.</param>
/// <param name="Words">The status in words; empty if it is unknown.</param>
public readonly record struct Presence(Color Color, string Words)
{
    private static readonly PerLoop<News> Heard = new(() => new News());

    /// <summary>Raised when <see cref="IsKnown"/> changes.</summary>
    public static event Action OnKnownChanged { add => Heard.Current.OnChanged += value; remove => Heard.Current.OnChanged -= value; }

    /// <summary>Whether the backend tells who is online. While it is silent, all users are shown alike.</summary>
    public static bool IsKnown { get => Heard.Current.IsKnown; set => Heard.Current.IsKnown = value; }

    public static Presence Of(UserStatus status) => status switch
    {
        _ when !IsKnown => new(Theme.TextQuiet, ""),
        UserStatus.Online => new(Theme.Agree, "presence.online".Localise()),
        UserStatus.InGame => new("#6FAEFF", "presence.in_game".Localise()),
        UserStatus.SearchingForGame => new(Theme.Accent, "presence.searching".Localise()),
        UserStatus.Away => new(Theme.Accent, "presence.away".Localise()),
        UserStatus.Offline => new(Theme.TextQuiet, "presence.offline".Localise()),
        _ => new(new Color(1, 0, 1), ""),
    };

    private sealed class News
    {
        public event Action? OnChanged;

        public bool IsKnown
        {
            get;
            set
            {
                field = value;
                OnChanged?.Invoke();
            }
        } = true;
    }
}
