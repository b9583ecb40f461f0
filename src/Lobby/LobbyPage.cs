using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Lobby.Landing;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby;

/// <summary>A page of the lobby. It fills the room below the header, which stays in sight.</summary>
public abstract class LobbyPage : Screen
{
    /// <summary>What the page shows, from its margin to the other.</summary>
    protected abstract SceneObject BuildPage();

    protected sealed override SceneObject Build()
    {
        var place = Layer();
        (place.Offset, place.SizeDelta) = (
            new(0, (LandingView.Margin - LandingView.HeaderHeight) / 2),
            new(-2 * LandingView.Margin, -LandingView.HeaderHeight - LandingView.Margin));
        return place.With(BuildPage().Filling());
    }

    /// <summary>The header stays below it, and both come back from under a page that covers them.</summary>
    protected override void Configure(View view) => view.DisableViewsUnderneath = view.DestroyWhenClosed = false;

    protected override void Created()
    {
        base.Created();
        Object.Add(new FocusPassage());
    }
}
