using System.Numerics;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Engine.Tweens;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Table.Boards;

/// <summary>Covers the table while the game stands still. Before it goes on, everybody gets a count to come back to the cards.</summary>
public sealed class GamePausedOverlay : Component
{
    private const float HoldSeconds = 0.5f;

    private static readonly string[] Count = ["3", "2", "1", "GO"];

    private readonly Label text = Label(TextStyle.Subtitle).OnOneLine();
    private readonly SceneObject sign;
    private readonly Label word = Label(TextStyle.Page with { Size = 96, Weight = FontWeight.ExtraBold, Color = Theme.Accent }).OnOneLine();
    private readonly SceneObject countdown;
    private readonly Button button = Veil();
    private Sequence? unpauseSequence;

    public GamePausedOverlay()
    {
        sign = Plate(48).With(Icon(Icons.Pause, Theme.Accent, 72), text);
        countdown = Plate(40).With(word);
    }

    public event Action? OnPressed;

    /// <summary>The player of this device decides when the game goes on; all others wait for the host.</summary>
    public bool IsHost { private get; set; } = true;

    /// <summary>The game is about to go on.</summary>
    public bool IsCounting => unpauseSequence is not null;

    /// <summary>A count that runs ends, and whoever waited for it is not called.</summary>
    public void Show()
    {
        unpauseSequence?.Stop();
        unpauseSequence = null;
        sign.Scale = Vector2.One;
        text.Text = $"view.maingame.paused.{(IsHost ? "text" : "by_host")}".Localise();
        Look(paused: true);
        Object.Active = true;
        GameLoop.Current.Keys.SetFocus(button);
    }

    /// <summary>Gives way after the count, or at once and without a word.</summary>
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
        Object.Filling().With(button, sign, countdown);
        Object.Add(new PressBlocker());
        Object.Add(new FocusScope());
        Look(paused: true);
    }

    /// <summary>Keeps what is said apart from the cards behind it.</summary>
    private static SceneObject Plate(float margin)
    {
        var plate = Panel(Theme.Plate.Fade(1), radius: 32, padding: new Insets(margin, 28), shadow: Shadow.High).At(Align.Centre, 0, 40);
        plate.Get<Column>()!.Alignment = Align.Upper;
        return plate;
    }

    private void Look(bool paused)
    {
        button.Interactable = paused;
        sign.ShownIf(paused);
        countdown.ShownIf(!paused);
    }

    private void StartUnpauseCountdown(Action? onComplete)
    {
        unpauseSequence = new Sequence().Append(sign.ScaleTo(0, 0.25).With(Ease.InBack).Then(() => sign.Hidden()));
        foreach (var next in Count)
        {
            unpauseSequence
                .Append(countdown.ScaleTo(1, 0.5).From(Vector2.Zero).With(Ease.OutBack).WhenStarted(() => Say(next)))
                .Wait(HoldSeconds);
            if (next != Count[^1])
                unpauseSequence.Append(countdown.ScaleTo(0, 0.25).With(Ease.InBack));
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
