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
    private const float TopMargin = 104;

    private readonly TextInput address = TextInput.Make($"{Texts}address").ShareWidth();

    public override string DisplayName => "NoServer";

    /// <summary>Chosen with the addresses that the server may have. The link comes from a friend's message, if there is one.</summary>
    public Choice<(IReadOnlyList<string> Servers, string? Link)> Connect { get; } = new();

    /// <summary>The field and its button. They can't be used while the server is asked.</summary>
    public SceneObject Form { get; } = Row(align: Align.UpperLeft).GrowWidth();

    /// <summary>The address in the field.</summary>
    public string Address
    {
        set => address.Text = value;
    }

    /// <summary>Says why the user can't play on this server.</summary>
    public void Tell(JoinOutcome outcome) => address.Mark($"{Texts}error.{$"{outcome}".ToLowerInvariant()}");

    protected override SceneObject BuildPage()
    {
        var connect = Button($"{Texts}connect", ButtonStyle.Primary);
        connect.Clicked += Read;
        address.Field.Submitted += Read;
        View.OnVisualShow += () =>
        {
            address.GiveFocus(true);
            address.Field.SelectAll();
        };
        // It hangs, so that the button stays below the pointer when an error lengthens the panel.
        return Layer().With(Panel(radius: 24, padding: 40, spacing: 16).Width(Width).At(Align.Upper, 0, -TopMargin).With(
            Icon(Icons.Friends, Theme.Accent, 40),
            Label(TextStyle.Title, $"{Texts}title").GrowWidth(),
            Label(TextStyle.Body with { Color = Theme.TextQuiet }, $"{Texts}body").GrowWidth(),
            Form.With(address, connect),
            Label(TextStyle.Small, $"{Texts}note").GrowWidth()));
    }

    private void Read()
    {
        var link = Link.ReadFromOutside(address.Text) as Link.Referral;
        if (ServerChoice.Read(link?.Server ?? address.Text) is { Count: > 0 } servers)
            Connect.Choose((servers, link?.Text));
        else
            address.Mark($"{Texts}error.address");
    }
}
