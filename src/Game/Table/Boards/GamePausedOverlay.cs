/*
 * Switches the table cover between two looks: a pressable pause picture with a text, and a count
 * that ends the pause. Created builds the children and the button, so Show and Hide need it to
 * have run. Show stops a count and brings the pause look back; Hide either deactivates the object
 * or starts the count. The last step of the count clears unpauseSequence, deactivates the object
 * and calls back.
 */
using Tavorin.Nimbrel.Engine.Tweens;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Game.Table.Boards;

/// <summary>Covers the table while the game stands still. Before it goes on, everybody gets a count to come back to the cards.</summary>
public sealed class GamePausedOverlay : Component
{
    private const float HoldSeconds = 0.5f;

    private static readonly string[] Count = ["3", "2", "1", "GO"];

    private readonly IconPicture icon = Icon(Icons.Pause, Theme.Accent, 96).Centred();
    private readonly Label text = Label(TextStyle.Title, "view.maingame.paused.text", Align.Centre).OnOneLine().At(Align.Centre, 0, -96);
    private readonly Label countdown = Label(TextStyle.Page with { Size = 120, Weight = FontWeight.ExtraBold, Color = Theme.Accent }, align: Align.Centre)
        .OnOneLine().Centred();

    private Button button = null!;
    /// <summary>
    /// Null unless a count has been started and has neither ended nor been stopped.
    /// </summary>
    private Sequence? unpauseSequence;

    public event Action? OnPressed;

    /// <summary>The game is about to go on.</summary>
    public bool IsCounting => unpauseSequence is not null;

    /// <summary>A count that runs ends, and whoever waited for it is not called.</summary>
    public void Show()
    {
        unpauseSequence?.Stop();
        unpauseSequence = null;
        // The count shrinks the icon to 0, so without this the next pause would show no icon.
        icon.Object.Scale = System.Numerics.Vector2.One;
        Look(paused: true);
        Object.Active = true;
    }

    /// <summary>Gives way after the count, or at once and without a word.</summary>
    public void Hide(Action? onComplete, bool instant)
    {
        // A press during the count must not raise OnPressed. Look(paused: true) makes the button
        // usable again.
        button.Interactable = false;
        if (instant)
            Object.Active = false;
        else
            StartUnpauseCountdown(onComplete);
    }

    protected override void Created()
    {
        Object.Filling().With(icon, text, countdown);
        Object.Add(new Box { Fill = Theme.Veil });
        button = Object.AsButton(() => OnPressed?.Invoke());
        button.Colors = new StateColors { Highlighted = Color.White, Pressed = Color.White, Disabled = Color.White };
        Look(paused: true);
    }

    private void Look(bool paused)
    {
        button.Interactable = paused;
        text.Hidden(!paused);
        icon.Hidden(!paused);
        countdown.Hidden(paused);
    }

    private void StartUnpauseCountdown(Action? onComplete)
    {
        // The icon stays visible at first so that its shrinking can be seen; the tween hides it at
        // its end.
        text.Hidden();
        unpauseSequence = new Sequence().Append(icon.ScaleTo(0, 0.25).With(Ease.InBack).Then(() => icon.Hidden()));
        // Takes 5 s: 0.25 for the icon, 4 × (0.5 + 0.5) for the words and 3 × 0.25 for shrinking
        // the numbers.
        foreach (var word in Count)
        {
            unpauseSequence
                .Append(countdown.ScaleTo(1, 0.5).From(System.Numerics.Vector2.Zero).With(Ease.OutBack).WhenStarted(() => Say(word)))
                .Wait(HoldSeconds);
            // The last word keeps its size until the overlay goes.
            if (word != Count[^1])
                unpauseSequence.Append(countdown.ScaleTo(0, 0.25).With(Ease.InBack));
        }
        unpauseSequence.Then(() =>
        {
            // Cleared before the callback, which therefore finds IsCounting false and may call
            // Show again.
            unpauseSequence = null;
            Object.Active = false;
            onComplete?.Invoke();
        });
    }

    private void Say(string word)
    {
        countdown.Text = word;
        countdown.Hidden(false);
    }
}
