/*
 * Lets a developer choose how the app treats incoming links, and send one to try it. Show opens
 * the page in a loop: ShowOnce takes the latest link, shows the page with it, and tells whether
 * another link has closed it. A press on a mode adds a hold to a list that belongs to Show and not
 * to the page, so the choice still counts when the page opens again. Send hands the typed link to
 * the LinkDoor.
 */
using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Links;
using static Tavorin.Nimbrel.UI.Elements;
using Mode = Tavorin.Zorvik.App.Links.DeepLinkingCts.Control;

namespace Tavorin.Zorvik.Development;

/// <summary>Shows what happens to a link that comes in now.</summary>
/// <param name="link">The link that has opened this page; null if there was none.</param>
/// <param name="holds">The choices that the developer has made here. The last one counts.</param>
internal sealed class LinksPage(Link? link, List<IDisposable> holds) : DevelopmentPage("Links", "What happens when one comes in now.")
{
    private const float Width = 560;

    private static readonly (Mode Mode, string Name, string Meaning)[] Modes =
    [
        (Mode.None, "Turn down", "The user is busy. A notice says that the link has to wait."),
        (Mode.RequestPermission, "Ask", "The user is asked whether to follow the link."),
        (Mode.Force, "Follow", "This page closes, and opens again with the link."),
    ];

    private readonly TextField address = Field("app/store").GrowWidth();
    private readonly SceneObject modes = Row(spacing: 4);
    private readonly Label meaning = Label(TextStyle.Note).GrowWidth();

    public static async Task Show(AppPass app, CancellationToken ct)
    {
        var links = DI.Get<DeepLinkingManager>();
        var holds = new List<IDisposable>();
        try
        {
            while (await ShowOnce(app, links, holds, ct))
            {
            }
        }
        finally
        {
            // Also runs after a cancellation or an error, so the modes chosen here don't outlast
            // the page.
            holds.ForEach(hold => hold.Dispose());
        }
    }

    protected override SceneObject BuildContent()
    {
        ShowModes();
        var send = Button("Send it", ButtonStyle.Primary);
        send.Clicked += Send;
        var from = link is null ? "Its button" : $"{link}";
        return Panel(spacing: 16).Width(Width).With(
            Row().GrowWidth().With(Label(TextStyle.Small, "This page was opened by").OnOneLine(), Space(), Plain(TextStyle.Strong, from)),
            Divider(),
            Labelled("A link, or a shared address with a link in it", address),
            Labelled("When it comes in", modes),
            meaning,
            send.GrowWidth());
    }

    /// <summary>Returns whether a link has closed the page, so that it has to be opened again.</summary>
    private static async Task<bool> ShowOnce(AppPass app, DeepLinkingManager links, List<IDisposable> holds, CancellationToken ct)
    {
        using var pass = new DeepLinkingCts(links, ct);
        pass.Subscribe();
        // The link is read before it is consumed, as it would be lost otherwise. Once it is
        // consumed, HasLatestDeepLink in the catch block can only mean a link that came in later.
        var link = links.GetValidLatestAppLink().Link;
        links.ConsumeLatestDeepLink();
        try
        {
            // Runs on the pass's token and not on ct, so a link can end the page while the caller
            // goes on. A page that ends by itself gives false, which ends the loop in Show. If ct
            // itself is cancelled, the filter below lets the exception through.
            await Show(app, _ => new LinksPage(link, holds), pass.Token);
            return false;
        }
        catch (OperationCanceledException) when (!ct.IsCancellationRequested)
        {
            return links.HasLatestDeepLink;
        }
    }

    private static SceneObject Labelled(string name, IScenePart field) =>
        Column(spacing: 6).GrowWidth().With(Label(TextStyle.Note, name), field.Object);

    /// <summary>
    /// Makes all buttons anew, so that the accent moves to the mode in force. That mode is read
    /// from DeepLinkingCts and not from the last press, so the page is also right when it opens.
    /// </summary>
    private void ShowModes()
    {
        modes.DestroyChildren();
        foreach (var (mode, title, explanation) in Modes)
        {
            var button = Button(title, mode == DeepLinkingCts.ControlType ? ButtonStyle.Accent : ButtonStyle.Quiet);
            button.Clicked += () =>
            {
                // Earlier holds stay in the list until Show ends; the newest one decides.
                holds.Add(DeepLinkingCts.Hold(mode));
                ShowModes();
            };
            modes.With(button);
            if (mode == DeepLinkingCts.ControlType)
                meaning.SetPlain(explanation);
        }
    }

    /// <summary>Sends the link to the app in the same way as another program does.</summary>
    private void Send()
    {
        // An empty field sends its placeholder, app/store. The text is checked before it is handed
        // over, so one that can't be read as a link only brings up a notice.
        var (text, door) = (address.Text.Length > 0 ? address.Text : address.Placeholder, DI.Get<LinkDoor>());
        if (Link.ReadFromOutside(text) is null)
            Dialog.Toast("This link leads to no place in the app.");
        else
            Task.Run(() => door.HandOver(new(text, Server: null))).Forget();
    }
}
