using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Lobby.People;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Landing;

/// <summary>A strip below every page of the lobby, while the backend can't be reached. Nobody's status is known then.</summary>
/// <param name="reason">What is wrong, as it stands.</param>
/// <param name="leaveServer">Leaves the server that the user has chosen; null if there is none.</param>
public sealed class NoConnectionView(string reason, Action? leaveServer = null) : Screen
{
    private const float Height = 40;
    private const float Radius = 14;

    /// <summary>Longer reasons are cut, so that the button is in the window.</summary>
    private const float LongestReason = 960;

    private static readonly ButtonStyle OnStrip = new(Theme.Ink.Fade(0.14f), Theme.Ink);

    public override string DisplayName => "NoConnection";

    protected override SceneObject Build()
    {
        // It stands on the window's edge, which every page leaves free, and its lower corners are out of sight.
        var strip = Bar(Theme.Accent, radius: Radius, padding: new Insets(16, 0, 16, Radius)).Height(Height + Radius).At(Align.Lower, 0, -Radius);
        var text = Plain(TextStyle.Strong with { Color = Theme.Ink }, reason).OnOneLine();
        text.Object.GetOrAdd<LayoutItem>().MaxWidth = LongestReason;
        strip.With(text);
        if (leaveServer is not null)
        {
            var leave = Button("btn.leave_server", OnStrip).Height(Height - 8);
            leave.Clicked += leaveServer;
            strip.With(leave);
        }
        return Layer().With(strip);
    }

    protected override void Created()
    {
        base.Created();
        Presence.IsKnown = false;
    }

    protected override void Destroyed() => Presence.IsKnown = true;

    protected override void Configure(View view)
    {
        view.AlwaysOnTop = true;
        view.DisableViewsUnderneath = false;
        view.ExcludeFromViewHistory = true;
    }
}
