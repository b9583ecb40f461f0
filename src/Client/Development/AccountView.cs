/*
 * Shows a page with two panels, one about the signed-in user and one that sends a link into the
 * app and sets how links that come in are treated. `Show` opens the page through `ShowOnce`, pass
 * after pass: a link can cancel the current pass, and the next one picks that link up and displays
 * where it came from. The chosen treatment is held in the static `DeepLinkingCts.ControlType`, so
 * it outlasts a single page. While a page exists, events of the user manager keep its first panel
 * current.
 */
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Managers;
using Tavorin.Zorvik.App.Services.Linking;
using Tavorin.Zorvik.Lobby.People;
using static Tavorin.Nimbrel.UI.Elements;
using Mode = Tavorin.Zorvik.App.Managers.DeepLinkingCts.Control;

namespace Tavorin.Zorvik.Client.Development;

/// <summary>Who is signed in, and what a link does to the app.</summary>
/// <param name="link">Where this pass of the page began; null if no link has led here.</param>
internal sealed class AccountView(string? link) : Screen
{
    /// <summary>
    /// The header row is this wide, and the two panels with the gap between them fill the same
    /// width: (900 - 20) / 2 = 440 each, and 440 + 20 + 440 = 900.
    /// </summary>
    private const float Width = 900;
    private const float Gap = 20;
    private const float PanelHeight = 470;

    /// <summary>
    /// The buttons appear in this order. A mode that is missing here could not be chosen, and while
    /// it was set no button would be accented.
    /// </summary>
    private static readonly (Mode Mode, string Name, string Meaning)[] Modes =
    [
        (Mode.None, "Turn down", "The person is busy. A notice says that the link has to wait."),
        (Mode.RequestPermission, "Ask", "The person decides."),
        (Mode.Force, "Follow", "What goes on here ends, and the page begins anew where the link leads."),
    ];

    private readonly UserManager users = DI.Get<UserManager>();
    private readonly LinkDoor door = DI.Get<LinkDoor>();

    private readonly PrivateProfilePictureControl face = PrivateProfilePictureControl.Make(84);
    private readonly Label name = Label(TextStyle.Title).OnOneLine();
    private readonly Label kind = Label(TextStyle.Small).OnOneLine();
    private readonly Label id = Label(TextStyle.Note).OnOneLine();
    private readonly Label coins = Label(TextStyle.Strong).OnOneLine();
    private readonly Label guest = Label(TextStyle.Strong).OnOneLine();

    private readonly TextField address = Field("app/store").GrowWidth();
    private readonly SceneObject modes = Row(spacing: 4);
    private readonly Label meaning = Label(TextStyle.Note).GrowWidth();

    /// <summary>
    /// A field rather than a local of `Build`, because `ShowOnce` waits for its click from outside.
    /// </summary>
    private readonly Button close = Button(Icons.Close);

    /// <summary>
    /// Returns when the user leaves the page, and throws if `ct` is cancelled. The mode is reset
    /// outside the loop: a choice such as "Follow" holds when a link restarts the page, but is
    /// undone however the page ends, cancellation included.
    /// </summary>
    public static async Task Show(CancellationToken ct)
    {
        var links = DI.Get<DeepLinkingManager>();
        try
        {
            while (await ShowOnce(links, ct))
            {
            }
        }
        finally
        {
            DeepLinkingCts.ControlType = Mode.None;
        }
    }

    protected override SceneObject Build()
    {
        // Each subscription needs its counterpart in `Destroyed`, or the user manager would go on
        // calling a page that is gone. The direct call of `ShowUser` fills the labels for the
        // first time, without waiting for an event.
        users.OnProfileUpdated += ShowUser;
        users.OnUserChanged += ShowUser;
        ShowUser();
        ShowModes();
        return Column(spacing: 24).Centred().With(
            Row().Width(Width).With(
                Column(spacing: 2).GrowWidth().With(
                    Label(TextStyle.Page, "Account and links").OnOneLine(),
                    Label(TextStyle.Small, "Who is signed in, and what becomes of a link that comes in now.").OnOneLine()),
                close),
            Row(spacing: Gap, align: Align.Upper).With(Who(), Links()));
    }

    protected override void Destroyed()
    {
        users.OnProfileUpdated -= ShowUser;
        users.OnUserChanged -= ShowUser;
    }

    /// <summary>Answers whether a link has ended it, so that it begins anew.</summary>
    private static async Task<bool> ShowOnce(DeepLinkingManager links, CancellationToken ct)
    {
        // Each pass needs a source of its own, since a cancelled token stays cancelled.
        using var pass = new DeepLinkingCts(links, ct);
        pass.Subscribe();
        // The link has to be read before it is consumed. Consuming it also keeps
        // `HasLatestDeepLink` below from answering for the link that began this pass.
        var link = links.GetValidLatestAppLink().Text;
        links.ConsumeLatestDeepLink();
        try
        {
            await using var page = await ViewController.Instance!.Open(() => new AccountView(link), pass.Token);
            await AsyncFlow.Branch()
                .AddBranch(token => AsyncUtil.SelectButton(page.close, token))
                .AddBranch(BackHandler.SelectBack)
                .Await(pass.Token);
            return false;
        }
        catch (OperationCanceledException) when (!ct.IsCancellationRequested)
        {
            // Only the pass was cancelled, not the caller. A link that is waiting means another
            // pass, which will read it; without one, `Show` ends.
            return links.HasLatestDeepLink;
        }
    }

    private static SceneObject Part(string title, params IEnumerable<SceneObject> content) =>
        Panel(spacing: 16).Width((Width - Gap) / 2).Height(PanelHeight).With(Label(TextStyle.Subtitle, title).OnOneLine()).With(content);

    private static SceneObject Labelled(string name, IScenePart field) =>
        Column(spacing: 6).GrowWidth().With(Label(TextStyle.Note, name), field.Object);

    private static SceneObject Fact(string name, IScenePart value) =>
        Row().GrowWidth().Height(28).With(Label(TextStyle.Small, name).OnOneLine(), Space(), value.Object);

    private SceneObject Who() => Part(
        "Signed in",
        Row(spacing: 16).GrowWidth().With(face, Column(spacing: 2).GrowWidth().With(name, kind, id)),
        Divider(),
        Column(spacing: 6).GrowWidth().With(Fact("Coins", coins), Fact("This device’s guest", guest)));

    private SceneObject Links()
    {
        var send = Button("Send it", ButtonStyle.Primary);
        send.Clicked += Send;
        var from = Label(TextStyle.Strong).OnOneLine();
        from.SetPlain(link is null ? "Its button" : LinkingHelper.GetFlowId(LinkingHelper.RemoveTag(link) ?? ""));
        return Part(
            "Links",
            Fact("This page was opened by", from),
            Divider(),
            Labelled("A link, or an address that somebody has shared", address),
            Column(spacing: 6).GrowWidth().With(Label(TextStyle.Note, "When it comes in"), modes),
            meaning.Height(36).Object,
            Space(),
            send.GrowWidth().Object);
    }

    /// <summary>
    /// Also runs with nobody signed in: the name then reads "Nobody yet", the coins stay blank and
    /// the picture is left as it was. The last label reads "Signed in" if the current user is the
    /// guest, "None yet" if no guest credentials are stored, and otherwise "Waits for a sign-out".
    /// </summary>
    private void ShowUser()
    {
        var user = users.UserProfile;
        if (user is not null)
            face.SetData(user);
        name.SetPlain(user is null ? "Nobody yet" : user.DisplayName ?? user.FirstName ?? "No name yet");
        kind.SetPlain(user is null ? "Without a backend, games go on" : user.IsGuest ? "This device’s guest" : user.Email ?? "");
        id.SetPlain(user is null ? "" : $"#{user.UserHash}");
        coins.SetPlain($"{user?.UserCurrenciesDTO?.HardCoins}");
        guest.SetPlain(user is { IsGuest: true } ? "Signed in" : users.GuestUserCredentials is null ? "None yet" : "Waits for a sign-out");
    }

    private void ShowModes()
    {
        // Every choice builds the buttons anew to move the accent. Without this step, each click
        // would add three more to the row.
        modes.DestroyChildren();
        foreach (var (mode, title, explanation) in Modes)
        {
            var button = Button(title, mode == DeepLinkingCts.ControlType ? ButtonStyle.Accent : ButtonStyle.Quiet);
            button.Clicked += () =>
            {
                DeepLinkingCts.ControlType = mode;
                ShowModes();
            };
            modes.With(button);
            if (mode == DeepLinkingCts.ControlType)
                meaning.SetPlain(explanation);
        }
    }

    /// <summary>It takes the same way as one from another program.</summary>
    private void Send()
    {
        // An empty field sends the address that it displays as its placeholder.
        var text = address.Text.Length > 0 ? address.Text : address.Placeholder;
        // The check only decides between the notice and the handover; the door receives the text
        // as it was typed, on a thread of the pool.
        if (LinkingHelper.ReadFromOutside(text) is null)
            Dialog.Toast("This link leads to no place in the app.");
        else
            Task.Run(() => door.HandOver(text)).Forget();
    }
}
