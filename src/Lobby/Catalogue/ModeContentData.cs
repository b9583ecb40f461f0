namespace Tavorin.Zorvik.Lobby.Catalogue;

/// <summary>A way to play a game, as it is offered. Texts are keys.</summary>
/// <param name="Type">Where it leads.</param>
/// <param name="Icon">Stands for it.</param>
/// <param name="TitleText">What it is.</param>
/// <param name="ButtonText">What a press does.</param>
/// <param name="DescriptionText">What to know before; empty if there is nothing.</param>
/// <param name="IsButtonEnabled">Whether the user may choose it.</param>
public sealed record ModeContentData(
    GameRoomType Type, IconShape Icon, string TitleText, string ButtonText, string DescriptionText = "", bool IsButtonEnabled = true)
{
    private const string Texts = "view.play_game.";

    /// <summary>Friends are for people with an account.</summary>
    public static IReadOnlyList<ModeContentData> CreateForMultiplayerGame(bool isGuest) =>
    [
        new(
            GameRoomType.PrivateHost, Icons.Friends, Texts + "label.play_with_friends", Texts + "button.private_game",
            isGuest ? Texts + "label.guest" : "", !isGuest),
        new(
            GameRoomType.Public, Icons.Trophy, Texts + "label.play_online", Texts + "button.public_game",
            Texts + "label.safety_reasons"),
        new(GameRoomType.Bots, Icons.Person, Texts + "label.play_bots", Texts + "button.bots_game"),
    ];

    public static IReadOnlyList<ModeContentData> CreateForSoloGame() =>
    [
        new(GameRoomType.PrivateHost, Icons.Trophy, Texts + "label.compete", Texts + "button.compete", Texts + "label.compete_description"),
        new(GameRoomType.Bots, Icons.Person, Texts + "label.practice", Texts + "button.practice", Texts + "label.practice_description"),
    ];
}
