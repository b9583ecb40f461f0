using Tavorin.Zorvik.Backend;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Client.Development;

/// <summary>The games, one of which is chosen.</summary>
internal sealed class MockInputGameMode : Component
{
    private static readonly (GameMode Mode, string Name)[] Games =
    [
        (GameMode.Solitaire, "Solitaire"), (GameMode.Spades, "Spades"), (GameMode.Hearts, "Hearts"),
        (GameMode.GinRummy, "Gin Rummy"), (GameMode.Euchre, "Euchre"),
    ];

    public event Action? Changed;

    public GameMode Mode
    {
        get;
        set
        {
            field = value;
            foreach (var (button, game) in Object.Children.Zip(Games))
            {
                var style = game.Mode == value ? ButtonStyle.Accent : ButtonStyle.Plain;
                button.Get<Box>()!.Fill = style.Fill;
                button.Find<Label>()!.Color = style.Text;
            }
            Changed?.Invoke();
        }
    }

    /// <summary>How many people the game is for.</summary>
    public int Seats => Mode switch
    {
        GameMode.Solitaire => 1,
        GameMode.GinRummy => 2,
        _ => 4,
    };

    public static MockInputGameMode Make() => Row(align: Align.Centre).Add(new MockInputGameMode());

    protected override void Created()
    {
        foreach (var (mode, name) in Games)
        {
            var button = Button(name, ButtonStyle.Plain);
            button.Clicked += () => Mode = mode;
            Object.With(button);
        }
        Mode = GameMode.Solitaire;
    }
}
