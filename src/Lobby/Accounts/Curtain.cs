using Tavorin.Nimbrel.UI.Animation;
using Tavorin.Nimbrel.Views;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Accounts;

/// <summary>An empty screen. Kept open below the steps of a journey, it hides the previous page while one step gives way to the next.</summary>
internal sealed class Curtain : Screen
{
    public static Task<Curtain> Draw(ViewController screens, CancellationToken ct) => screens.Open(() => new Curtain(), ct);

    protected override SceneObject Build() => Layer();

    protected override UiItemBase Animate(SceneObject content) => content.Add(new UiItem());
}
