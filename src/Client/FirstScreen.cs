using Tavorin.Nimbrel.Engine;
using Tavorin.Nimbrel.Engine.Drawing;
using Tavorin.Nimbrel.Engine.Ui;

namespace Tavorin.Zorvik.Client;

/// <summary>What the app opens with: a hand of cards on the felt.</summary>
internal static class FirstScreen
{
    public static HandFan Build(SceneObject root)
    {
        var table = new SceneObject("table", root).Fill();
        table.Add<Box>().Fill = Theme.Felt;
        return new SceneObject("hand", table) { AnchorMin = new(0.5f, 0), AnchorMax = new(0.5f, 0), Pivot = new(0.5f, 0) }.Add<HandFan>();
    }
}
