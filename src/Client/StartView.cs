using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Table;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Client;

/// <summary>The games that can be played, and the choice of their rules.</summary>
internal sealed class StartView : Screen, ISizeChanged
{
    /// <summary>The page with some air above and below it. How wide it is depends on the number of games.</summary>
    private const float PageHeight = 720;

    private const float Margin = 48;

    /// <summary>So many rules stand below each other; more of them need a second column.</summary>
    private const int RulesInColumn = 3;
    private const float RuleSpacing = 6;

    private readonly GameTile[] tiles = [.. Tables.All.Select(table => new SceneObject(table.Game.Code).Add(new GameTile(table)))];

    /// <summary>Stays as it was chosen, from game to game.</summary>
    private readonly Dictionary<string, string> rules = [];

    private readonly SceneObject choices = Row(spacing: 12).GrowWidth();

    private readonly Button playButton = Button("game.start.play", ButtonStyle.Primary, Icons.Play);
    private SceneObject page = null!;
    private GameTile chosen = null!;

    private IReadOnlyList<GameRuleSettingOptions> Settings => chosen.Game.Rules;

    /// <summary>Waits until the player wants to play.</summary>
    public async Task<(GameDefinition Game, IReadOnlyList<GameRuleSetting> Rules)> SelectGame(CancellationToken ct)
    {
        await AsyncUtil.SelectButton(playButton, ct);
        return (chosen.Game, [.. Settings.Select(setting => new GameRuleSetting(setting.Key, ValueOf(setting)))]);
    }

    public void Choose(GameMode game)
    {
        chosen = tiles.First(tile => tile.Game.Mode == game);
        foreach (var tile in tiles)
            tile.Chosen = tile == chosen;
        ShowRules();
    }

    protected override SceneObject Build()
    {
        foreach (var tile in tiles)
            tile.Button.Clicked += () => Choose(tile.Game.Mode);
        Choose(tiles[0].Game.Mode);
        return page = Column(spacing: 28).Centred().With(
            Column(spacing: 2).With(
                Label(TextStyle.Page, "game.start.title").OnOneLine(),
                Label(TextStyle.Small, "game.start.subtitle").OnOneLine()),
            Row(spacing: 16).With(tiles.Select(tile => tile.Object)),
            Bar(padding: new Insets(20, 0), radius: 20, spacing: 28).GrowWidth()
                .Height((RulesInColumn * (ButtonHeight + RuleSpacing)) + 26).With(choices, playButton));
    }

    /// <summary>In a narrow window the page takes the whole width.</summary>
    void ISizeChanged.SizeChanged() => page.Scale = new(MathF.Min(Object.Width / (page.Width + (2 * Margin)), Object.Height / PageHeight));

    /// <summary>The page stays as it was left while a game covers it.</summary>
    protected override void Configure(View view) => view.DestroyWhenClosed = false;

    private string ValueOf(GameRuleSettingOptions setting) => rules.GetValueOrDefault(setting.Key, setting.GameRuleOptions[0].Value);

    /// <summary>One rule, with a button for each way to play it.</summary>
    private SceneObject Options(GameRuleSettingOptions setting)
    {
        var value = ValueOf(setting);
        return Row(spacing: 4).With(
        [
            Label(TextStyle.Small, setting.SettingTitleLocKey).OnOneLine().Width(104),
            .. setting.GameRuleOptions.Select(option =>
            {
                var button = Button(option.TitleLocKey, option.Value == value ? ButtonStyle.Accent : ButtonStyle.Quiet);
                button.Clicked += () => SetRule(setting.Key, option);
                return button.Object;
            }),
        ]);
    }

    private void SetRule(string key, GameRuleOption option)
    {
        rules[key] = option.Value;
        ShowRules();
        // The buttons are new ones; the keys go on from here.
        var keys = GameLoop.Current.Keys;
        keys.SetFocus(choices.FindNamed(option.TitleLocKey)!.Get<Button>(), keys.FocusCameByKey);
    }

    private void ShowRules()
    {
        choices.DestroyChildren();
        choices.With(Settings.Chunk(RulesInColumn).Select(column => Column(RuleSpacing).ShareWidth().With(column.Select(Options))));
    }
}
