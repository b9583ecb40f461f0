namespace Tavorin.Zorvik.Lobby.Catalogue;

/// <summary>A way to play a game that the user can choose. All texts are keys.</summary>
/// <param name="Type">With whom the game is played.</param>
/// <param name="Icon">The picture on the panel.</param>
/// <param name="TitleText">The panel's title.</param>
/// <param name="ButtonText">The button's text.</param>
/// <param name="DescriptionText">The text that describes this way.</param>
/// <param name="IsButtonEnabled">Whether the user may choose this way.</param>
public sealed record ModeContentData(
    GameRoomType Type, IconShape Icon, string TitleText, string ButtonText, string DescriptionText, bool IsButtonEnabled = true)
{
    private const string Texts = "view.play_game.";

    /// <summary>Whether this is the usual choice. Its button stands out, and has the focus.</summary>
    public bool Leads { get; private init; }

    /// <summary>The ways to play a game for several players. Guests can't play with friends.</summary>
    public static IReadOnlyList<ModeContentData> CreateForMultiplayerGame(bool isGuest) =>
    [
        new(
            GameRoomType.PrivateHost, Icons.Friends, Texts + "label.play_with_friends", Texts + "button.private_game",
            Texts + (isGuest ? "label.guest" : "label.friends_description"), !isGuest),
        new(
            GameRoomType.Public, Icons.Trophy, Texts + "label.play_online", Texts + "button.public_game",
            Texts + "label.safety_reasons")
        {
            Leads = true,
        },
        new(GameRoomType.Bots, Icons.Person, Texts + "label.play_bots", Texts + "button.bots_game", Texts + "label.bots_description"),
    ];

    /// <summary>The ways to play a game for one player. Its results count alike, so the usual choice is the one that needs no connection.</summary>
    public static IReadOnlyList<ModeContentData> CreateForSoloGame() =>
    [
        new(GameRoomType.PrivateHost, Icons.Spade, Texts + "label.compete", Texts + "button.compete", Texts + "label.compete_description"),
        new(GameRoomType.Bots, Icons.Person, Texts + "label.practice", Texts + "button.practice", Texts + "label.practice_description")
        {
            Leads = true,
        },
    ];
}
