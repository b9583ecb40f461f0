using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Landing;

/// <summary>Takes the place of friends and rankings in an app without a server, and says how to start the app with one.</summary>
public sealed class NoServerView : LobbyPage
{
    private const string Texts = "view.no_server.";
    private const float Width = 680;

    public override string DisplayName => "NoServer";

    protected override SceneObject BuildPage() => Layer().With(Panel(radius: 24, padding: 40, spacing: 16).Width(Width).Centred().With(
        Icon(Icons.Friends, Theme.Accent, 40),
        Label(TextStyle.Title, $"{Texts}title").GrowWidth(),
        Label(TextStyle.Body with { Color = Theme.TextQuiet }, $"{Texts}body").GrowWidth(),
        Bar().GrowWidth().With(Label(TextStyle.Strong).GrowWidth().Say($"{Texts}command", Environment.ProcessPath)),
        Label(TextStyle.Small, $"{Texts}note").GrowWidth()));
}
