using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Backend;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Catalogue;

/// <summary>A window in which the user sets the house rules before a game.</summary>
public sealed partial class GameSettingsView : GameWindow, IDataView<GameSettingsView.Data>, ITestCases
{
    private readonly Label title = Label(TextStyle.Page).OnOneLine();
    private readonly Button play = Button("view.games.play", ButtonStyle.Primary, Icons.Play);
    private readonly SceneObject options = Column(spacing: 10).GrowWidth();

    private IEnumerable<RuleSettingsUI> Rules => options.FindAll<RuleSettingsUI>();

    /// <summary>Chosen with the value of each rule when the user wants to play.</summary>
    public Choice<IReadOnlyDictionary<string, string>> PlayGame { get; } = new();

    public void SetData(Data data)
    {
        ShowPoster(data.Game);
        title.Say("view.play_game.label.title", data.Game.GetName());
        if (data.OpensRoom)
        {
            play.SetKey("view.play_game.button.open_room");
            play.Object.Find<IconPicture>()!.Icon = Icons.Friends;
        }
        options.DestroyChildren();
        options.With(data.Rules.Select(rule => RuleSettingsUI.Make(rule).Object));
        foreach (var rule in Rules)
            rule.Changed += GreyOutSettled;
    }

    protected override IEnumerable<SceneObject> BuildContent()
    {
        play.Clicked += () => PlayGame.Choose(Rules.ToDictionary(rule => rule.Key, rule => rule.SelectedOption.Value));
        Heading.With(title, Label(TextStyle.Small, "view.play_game.label.rules").OnOneLine());
        return [Scroll(options).GrowWidth().Object, Row().GrowWidth().With(Space(), play)];
    }

    private void GreyOutSettled()
    {
        var settled = Rules.SelectMany(rule => rule.SelectedOption.Settles).ToHashSet();
        foreach (var rule in Rules)
            rule.IsSettled = settled.Contains(rule.Key);
    }

    /// <param name="Game">The game that is about to begin.</param>
    /// <param name="Rules">The rules from the top to the bottom. Each has a different key.</param>
    /// <param name="Type">With whom the game is played.</param>
    public sealed record Data(GamesData Game, IReadOnlyList<GameRuleSettingOptions> Rules, GameRoomType Type = GameRoomType.Bots)
    {
        /// <summary>Whether the user waits for friends in a room first.</summary>
        public bool OpensRoom => Type == GameRoomType.PrivateHost && Game.PlayersMax > 1;
    }
}
