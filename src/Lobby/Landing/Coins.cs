using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Landing;

public static class Coins
{
    public static SceneObject Coin(float size = 18)
    {
        var coin = new SceneObject("coin") { Size = new(size) };
        coin.Add(new Box { Fill = Theme.Accent, Radius = size });
        var middle = new SceneObject("middle", coin).Filling(size * 0.2f);
        middle.Add(new Box { Fill = Color.Clear, BorderColor = Theme.OnAccent.Fade(0.35f), BorderWidth = size * 0.09f, Radius = size });
        return coin;
    }

    /// <summary>A coin with a number beside it, such as a price or a reward.</summary>
    public static SceneObject Amount(Label amount, float size = 18) => Row(spacing: 7, align: Align.Centre).With(Coin(size), amount);
}
