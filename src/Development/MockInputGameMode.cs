/*
 * Makes a button for each table; a press sets Mode, which restyles the buttons and then raises
 * Changed. The setter pairs buttons and tables by position, so the children must keep the order of
 * Tables.All.
 */
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Game;
using Tavorin.Zorvik.Table;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Development;

/// <summary>A button for each game, to choose one.</summary>
internal sealed class MockInputGameMode : Component
{
    public event Action? Changed;

    public GameMode Mode
    {
        get;
        set
        {
            field = value;
            foreach (var (button, table) in Object.Children.Zip(Tables.All))
            {
                button.Get<Button>()!.SetStyle(table.Game.Mode == value ? ButtonStyle.Accent : ButtonStyle.Plain);
            }
            // Also raised when the same game is chosen again.
            Changed?.Invoke();
        }
    }

    /// <summary>The number of players in the chosen game.</summary>
    public int Seats => Games.Of(Mode).Players;

    public static MockInputGameMode Make() => Row(align: Align.Centre).Add(new MockInputGameMode());

    protected override void Created()
    {
        foreach (var table in Tables.All)
        {
            var button = Button($"game.{table.Game.Code}.title", ButtonStyle.Plain);
            button.Clicked += () => Mode = table.Game.Mode;
            Object.With(button);
        }
        // Comes after the loop, because the setter can only style buttons that exist already.
        Mode = GameMode.Solitaire;
    }
}
