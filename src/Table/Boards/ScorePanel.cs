using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Sounds;
using Tavorin.Nimbrel.UI.Animation;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Zorvik.Table.Widgets;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Table.Boards;

/// <summary>
/// A board in the middle of the table: a heading, the game's own pages, and the buttons to leave it.
/// The table behind it can't be used.
/// </summary>
public sealed class ScorePanel : Component
{
    private const string Labels = "view.maingame.scoreboard.";
    private const float Width = 720;

    private readonly (string Key, SceneObject Content)[] pages;
    private readonly Dictionary<ScoreboardSelection, Button> ways = new()
    {
        [ScoreboardSelection.Quit] = Button(Labels + "label.quit", ButtonStyle.Quiet),
        [ScoreboardSelection.Restart] = Button(Labels + "label.restart"),
        [ScoreboardSelection.Pause] = Button(Labels + "label.pause"),
        [ScoreboardSelection.Resume] = Button(Labels + "continue_button.label"),
    };

    private readonly Label title = Label(TextStyle.Title).OnOneLine();
    private readonly Label goal = Label(TextStyle.Small).OnOneLine();
    private readonly SceneObject content = Column().GrowWidth();
    private readonly Button otherPage;
    private readonly UiItem item = new();
    private int page;

    /// <param name="pages">The board's pages, each with the key of the button that opens it from the page before.</param>
    public ScorePanel(params (string Key, SceneObject Content)[] pages)
    {
        this.pages = pages;
        otherPage = Button(pages[^1].Key);
    }

    /// <summary>The area beside the board, which can be pressed.</summary>
    public Button Backdrop { get; } = Veil();

    public bool Visible => item.Visible;

    public string Title { set => title.Text = value; }

    /// <summary>The points or rounds that the game is played to.</summary>
    public string Goal { set => goal.Text = value; }

    /// <summary>An element below every page. It has to be set before the board is created.</summary>
    public SceneObject? Footer { private get; set; }

    /// <summary>Whether the board shows how much time is left to look at it.</summary>
    public bool IsTimed { private get; init; }

    public Button this[ScoreboardSelection way] => ways[way];

    /// <summary>Opens the board with its first page and some of the buttons. The last of them is the main button.</summary>
    public Task Show(CancellationToken ct, params ScoreboardSelection[] offered)
    {
        foreach (var (way, button) in ways)
            button.ShownIf(offered.Contains(way));
        var first = ways[offered[^1]];
        first.Interactable = true;
        first.SetStyle(ButtonStyle.Primary);
        first.Object.MoveToFront();
        content.Get<LayoutItem>()!.MinHeight = null;
        ShowPage(0);
        return item.Show(ct);
    }

    public Task Hide() => item.Hide();

    public void HideInstant() => item.SetInstantVisibility(false);

    /// <summary>Waits for one of the visible buttons. If the player has left the table meanwhile, the wait is cancelled.</summary>
    public Task<ScoreboardSelection> Select(CancellationToken ct, params IEnumerable<ScoreboardSelection> offered) => !this.Exists()
        ? Task.FromCanceled<ScoreboardSelection>(new CancellationToken(canceled: true))
        : AsyncFlow.Together<ScoreboardSelection>()
            .Add(offered.Select(way => new Select<ScoreboardSelection>(async cancelled =>
            {
                await AsyncUtil.SelectButton(ways[way], cancelled);
                return way;
            })))
            .AwaitAny(ct);

    protected override void Created()
    {
        var board = Panel(Theme.Surface, radius: 22, padding: 28, spacing: 20, shadow: Shadow.High).Width(Width).Centred().With(
        [
            Row().GrowWidth().With(title, Space(), goal),
            content.With(pages.Select(each => each.Content.GrowWidth())),
            .. Footer is null ? [] : new[] { Footer.GrowWidth() },
            Row(padding: new Insets(-ButtonMargin, 0, 0, 0), align: Align.Right).GrowWidth().With(
                ways[ScoreboardSelection.Quit], Space(), otherPage,
                ways[ScoreboardSelection.Restart], ways[ScoreboardSelection.Pause], ways[ScoreboardSelection.Resume]),
        ]);
        if (IsTimed)
            board.With(CountdownBar.OnPlate(margin: 28, height: 10));
        board.Add(new PressBlocker());
        board.Add(new FocusScope());
        otherPage.ShownIf(pages.Length >= 2).Clicked += TurnPage;

        Object.Filling().With(Backdrop, board);
        item.UiAnimation = UiAnimation.PopUp(board);
        Object.Add(item);
        item.Sounds(null, "ui.game_view.hide_scoreboard");
        HideInstant();
    }

    /// <summary>Turns to the next page. The board keeps its height, so that the buttons stay under the pointer.</summary>
    private void TurnPage()
    {
        content.Get<LayoutItem>()!.MinHeight = content.Height;
        ShowPage((page + 1) % pages.Length);
    }

    private void ShowPage(int index)
    {
        page = index;
        for (var i = 0; i < pages.Length; i++)
            pages[i].Content.Active = i == index;
        otherPage.SetKey(pages[(index + 1) % pages.Length].Key);
    }
}
