using System.Numerics;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Engine.Tweens;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Net.Rooms;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Table.Boards;

/// <summary>
/// Covers the table, but not the seats, while the game is paused. Before the game goes on, it counts down, so that all players can get ready.
/// </summary>
public sealed class GamePausedOverlay : Component
{
    private const string Texts = "view.maingame.paused.";
    private const float GrowSeconds = 0.5f, ShrinkSeconds = 0.25f;

    private static readonly string[] Count = ["3", "2", "1", "GO"];

    private readonly Label text = Label(TextStyle.Subtitle).OnOneLine();
    private readonly Label trouble = Label(TextStyle.Strong, align: Align.Centre);
    private readonly Label wayOut = Label(TextStyle.Note, align: Align.Centre);
    private readonly SceneObject sign;
    private readonly Label word = Label(TextStyle.Page with { Size = 96, Weight = FontWeight.ExtraBold, Color = Theme.Accent }).OnOneLine();
    private readonly SceneObject countdown;
    private readonly Button button = Veil();
    private Sequence? unpauseSequence;

    public GamePausedOverlay()
    {
        sign = Plate(48).With(Icon(Icons.Pause, Theme.Accent, 72), text, trouble, wayOut);
        countdown = Plate(40).With(word);
    }

    public event Action? OnPressed;

    /// <summary>Whether this player can end the pause; otherwise only the host can.</summary>
    public bool IsHost { private get; set; } = true;

    /// <summary>What keeps the game from going on, such as a player without a connection; empty for nothing.</summary>
    public string Trouble
    {
        set
        {
            trouble.Text = value;
            TellWayOut();
        }
    }

    /// <summary>Whether a press ends the pause, or opens the menu if only the host can end it.</summary>
    public bool TakesPresses { set => button.Enabled = value; }

    /// <summary>Whether the countdown runs, after which the game goes on.</summary>
    public bool IsCounting => unpauseSequence is not null;

    /// <summary>Shows that the game is paused. It stops a countdown that is running, and doesn't call its callback.</summary>
    public void Show()
    {
        unpauseSequence?.Stop();
        unpauseSequence = null;
        sign.Scale = Vector2.One;
        text.Text = $"{Texts}{(IsHost ? "text" : "by_host")}".Localise();
        TellWayOut();
        Look(paused: true);
        Object.Active = true;
    }

    /// <summary>Ends the pause after a countdown, or at once. Ended at once, it doesn't call back.</summary>
    public void Hide(Action? onComplete, bool instant)
    {
        button.Interactable = false;
        if (instant)
            Object.Active = false;
        else
            StartUnpauseCountdown(onComplete);
    }

    protected override void Created()
    {
        button.Clicked += () => OnPressed?.Invoke();
        button.IsMain = true;
        Object.Filling().With(button, sign, countdown);
        Object.Add(new PressBlocker());
        Look(paused: true);
    }

    /// <summary>The dark plate behind the text, which sets it off from the cards.</summary>
    private static SceneObject Plate(float margin)
    {
        var plate = Panel(Theme.Plate.Fade(1), radius: 32, padding: new Insets(margin, 28), shadow: Shadow.High).At(Align.Centre, 0, 40);
        plate.Get<Column>()!.Alignment = Align.Upper;
        return plate;
    }

    /// <summary>Tells how long the game waits for a lost player, and how to leave. A host whose guests are all there only has to click.</summary>
    private void TellWayOut()
    {
        var isWaiting = trouble.Text.Length > 0;
        // Only private games can be paused.
        var patience = isWaiting ? $"{Texts}waits".LocaliseAndFormat(TransportTimes.TimeoutTime(isPrivateRoom: true) / 1000) : "";
        wayOut.Text = isWaiting || !IsHost ? $"{patience}\n{$"{Texts}leave".Localise()}".Trim() : "";
        trouble.Object.Active = isWaiting;
        wayOut.Object.Active = wayOut.Text.Length > 0;
    }

    private void Look(bool paused)
    {
        button.Interactable = paused;
        sign.ShownIf(paused);
        countdown.ShownIf(!paused);
    }

    private void StartUnpauseCountdown(Action? onComplete)
    {
        // The game server goes on after the same time.
        var holdSeconds = (AfterCount.CountSeconds / Count.Length) - GrowSeconds - ShrinkSeconds;
        unpauseSequence = new Sequence().Append(sign.ScaleTo(0, ShrinkSeconds).With(Ease.InBack).Then(() => sign.Hidden()));
        foreach (var next in Count)
        {
            unpauseSequence
                .Append(countdown.ScaleTo(1, GrowSeconds).From(Vector2.Zero).With(Ease.OutBack).WhenStarted(() => Say(next)))
                .Wait(holdSeconds);
            if (next != Count[^1])
                unpauseSequence.Append(countdown.ScaleTo(0, ShrinkSeconds).With(Ease.InBack));
        }
        unpauseSequence.Then(() =>
        {
            unpauseSequence = null;
            Object.Active = false;
            onComplete?.Invoke();
        });
    }

    private void Say(string next)
    {
        word.Text = next;
        countdown.Shown();
    }
}
