/*
 * Offers one button for each game and keeps the chosen mode, from which the number of seats
 * follows.
 */
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Game;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Client.Development;

/// <summary>The games, one of which is chosen.</summary>
internal sealed class MockInputGameMode : Component
{
    public event Action? Changed;

    public GameMode Mode
    {
        get;
        set
        {
            field = value;
            // Buttons and games are paired by position, so this object may hold nothing but the
            // buttons, in the order of Games.All.
            foreach (var (button, game) in Object.Children.Zip(Games.All))
            {
                var style = game.Mode == value ? ButtonStyle.Accent : ButtonStyle.Plain;
                button.Get<Box>()!.Fill = style.Fill;
                button.Find<Label>()!.Color = style.Text;
            }
            // Raised on every press, even if the mode stays the same.
            Changed?.Invoke();
        }
    }

    /// <summary>How many people the game is for.</summary>
    public int Seats => Games.Of(Mode).Players;

    public static MockInputGameMode Make() => Row(align: Align.Centre).Add(new MockInputGameMode());

    protected override void Created()
    {
        foreach (var game in Games.All)
        {
            var button = Button($"game.{game.Code}.title", ButtonStyle.Plain);
            button.Clicked += () => Mode = game.Mode;
            Object.With(button);
        }
        // Comes after the loop, because the setter colours the buttons that exist by then.
        Mode = GameMode.Solitaire;
    }
}
