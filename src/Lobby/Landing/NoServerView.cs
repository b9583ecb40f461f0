using Tavorin.Nimbrel.UI.Components;
using Tavorin.Zorvik.App.Access;
using Tavorin.Zorvik.App.Links;
using Tavorin.Zorvik.Lobby.Accounts;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Landing;

/// <summary>Takes the place of friends and rankings in an app without a server, and asks for the address of one.</summary>
public sealed class NoServerView : LobbyPage
{
    private const string Texts = "view.no_server.";
    private const float Width = 680;

    private readonly TextInput address = TextInput.Make($"{Texts}address").ShareWidth();

    public override string DisplayName => "NoServer";

    /// <summary>Chosen with the address of a server. If the user has typed a friend's link, it comes, too.</summary>
    public Choice<(string Server, string? Link)> Connect { get; } = new();

    /// <summary>The field and its button. They can't be used while the server is asked.</summary>
    public SceneObject Form { get; } = Row(align: Align.UpperLeft).GrowWidth();

    /// <summary>Says that there is no such server, or that it is closed.</summary>
    public void TellSilence() => address.Mark($"{Texts}error.silent");

    protected override SceneObject BuildPage()
    {
        var connect = Button($"{Texts}connect", ButtonStyle.Primary);
        connect.Clicked += Read;
        address.Field.Submitted += Read;
        View.OnVisualShow += () => address.GiveFocus(true);
        return Layer().With(Panel(radius: 24, padding: 40, spacing: 16).Width(Width).Centred().With(
            Icon(Icons.Friends, Theme.Accent, 40),
            Label(TextStyle.Title, $"{Texts}title").GrowWidth(),
            Label(TextStyle.Body with { Color = Theme.TextQuiet }, $"{Texts}body").GrowWidth(),
            Form.With(address, connect),
            Label(TextStyle.Small, $"{Texts}note").GrowWidth()));
    }

    private void Read()
    {
        if (ServerChoice.TryRead(address.Text, out var server))
            Connect.Choose((server, (Link.ReadFromOutside(address.Text) as Link.Referral)?.Text));
        else
            address.Mark($"{Texts}error.address");
    }
}
