using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Backend;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Catalogue;

/// <summary>The house rules of a game, right before it begins.</summary>
public sealed partial class GameSettingsView : GameWindow, IDataView<GameSettingsView.Data>, ITestCases
{
    private readonly Label title = Label(TextStyle.Page).OnOneLine();
    private readonly Button play = Button("view.games.play", ButtonStyle.Primary, Icons.Play);
    private readonly SceneObject options = Column(spacing: 10).GrowWidth();

    private IEnumerable<RuleSettingsToggleGroup> Groups => options.FindAll<RuleSettingsToggleGroup>();

    /// <summary>The user wants to play, with one value for each rule.</summary>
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
        options.With(data.Rules.Select(rule => RuleSettingsToggleGroup.Make(rule).Object));
        foreach (var rule in Groups)
            rule.Changed += GreyOutSettled;
    }

    protected override IEnumerable<SceneObject> BuildContent()
    {
        play.Clicked += () => PlayGame.Choose(Groups.ToDictionary(rule => rule.Key, rule => rule.SelectedOption.Value));
        // Most people play as usual, and only have to press Enter.
        View.OnVisualShowComplete += () => GameLoop.Current.Keys.SetFocus(play);
        Heading.With(title, Label(TextStyle.Small, "view.play_game.label.rules").OnOneLine());
        return [Scroll(options).GrowWidth().Object, Row().GrowWidth().With(Space(), play)];
    }

    private void GreyOutSettled()
    {
        var settled = Groups.SelectMany(rule => rule.SelectedOption.Settles).ToHashSet();
        foreach (var rule in Groups)
            rule.IsSettled = settled.Contains(rule.Key);
    }

    /// <param name="Game">What is about to begin.</param>
    /// <param name="Rules">From above to below. No two have the same key.</param>
    /// <param name="Type">With whom.</param>
    public sealed record Data(GamesData Game, IReadOnlyList<GameRuleSettingOptions> Rules, GameRoomType Type = GameRoomType.Bots)
    {
        /// <summary>Whether the game has to wait for others.</summary>
        public bool OpensRoom => Type == GameRoomType.PrivateHost && Game.PlayersMax > 1;
    }
}
