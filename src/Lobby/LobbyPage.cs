using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Lobby.Landing;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby;

/// <summary>A page of the lobby. It fills the window below the header, which stays in sight.</summary>
public abstract class LobbyPage : Screen
{
    /// <summary>Builds the page's content. The margins around it are added here.</summary>
    protected abstract SceneObject BuildPage();

    protected sealed override SceneObject Build()
    {
        var place = Layer();
        (place.Offset, place.SizeDelta) = (
            new(0, (LandingView.Margin - LandingView.HeaderHeight) / 2),
            new(-2 * LandingView.Margin, -LandingView.HeaderHeight - LandingView.Margin));
        return place.With(BuildPage().Filling());
    }

    /// <summary>The header stays in sight. A page that another screen covers is kept, and comes back afterwards.</summary>
    protected override void Configure(View view) => view.DisableViewsUnderneath = view.DestroyWhenClosed = false;

    protected override void Created()
    {
        base.Created();
        Object.Add(new FocusPassage());
    }
}
