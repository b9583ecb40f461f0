using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.Backend;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Catalogue;

/// <summary>The house rules of a game, right before it begins.</summary>
public sealed partial class GameSettingsView : ModalScreen, IDataView<GameSettingsView.Data>, ITestCases
{
    private const float Width = 1160;

    private readonly Label title = Label(TextStyle.Page).OnOneLine();
    private readonly Button close = Button(Icons.Close);
    private readonly Button play = Button("view.games.play", ButtonStyle.Primary, Icons.Play).Width(280);
    private readonly SceneObject options = Column(spacing: 10, padding: new Insets(0, 4, 4, 4)).GrowWidth();

    private IEnumerable<RuleSettingsToggleGroup> Groups => options.FindAll<RuleSettingsToggleGroup>();

    /// <summary>The user wants to play, with one value for each rule.</summary>
    public Choice<IReadOnlyDictionary<string, string>> PlayGame { get; } = new();

    protected override Button? WayOut => close;

    public void SetData(Data data)
    {
        title.Say("view.play_game.label.title", data.Game.GetName());
        options.DestroyChildren();
        options.With(data.Rules.Select(rule => RuleSettingsToggleGroup.Make(rule).Object));
        foreach (var rule in Groups)
            rule.Changed += GreyOutSettled;
    }

    protected override SceneObject BuildPanel()
    {
        close.Clicked += View.Close;
        play.Clicked += () => PlayGame.Choose(Groups.ToDictionary(rule => rule.Key, rule => rule.SelectedOption.Value));
        // Most people play as usual, and only have to press Enter.
        View.OnVisualShowComplete += () => GameLoop.Current.Keys.SetFocus(play);
        return Window(Width).With(
            Row(align: Align.UpperLeft).GrowWidth().With(
                Column(spacing: 0).GrowWidth().With(title, Label(TextStyle.Small, "view.play_game.label.rules").OnOneLine()), close),
            Scroll(options).GrowWidth(),
            Row(align: Align.Centre, padding: new Insets(0, 12, 0, 0)).GrowWidth().With(play));
    }

    private void GreyOutSettled()
    {
        var settled = Groups.SelectMany(rule => rule.SelectedOption.Settles).ToHashSet();
        foreach (var rule in Groups)
            rule.IsSettled = settled.Contains(rule.Key);
    }

    /// <param name="Game">What is about to begin.</param>
    /// <param name="Rules">From above to below. No two have the same key.</param>
    public sealed record Data(GamesData Game, IReadOnlyList<GameRuleSettingOptions> Rules);
}
