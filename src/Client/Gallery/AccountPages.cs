/*
 * Sets up gallery pages that show the account view with a guest, a link turned down and a link
 * followed. Each page calls Show, which starts a sample backend, registers the services and opens
 * the view. Show returns an action that plays the part of an incoming link.
 */
using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Engine.Gallery;
using Tavorin.Zorvik.App.Managers;
using Tavorin.Zorvik.App.Services.Linking;
using Tavorin.Zorvik.Client.Development;

namespace Tavorin.Zorvik.Client.Gallery;

/// <summary>The page about links and whom they reach, before a backend of its own.</summary>
internal sealed class AccountPages : IGalleryPages
{
    public IEnumerable<GalleryPage> Pages =>
    [
        new("account/guest", _ => Show()),
        new("account/link-turned-down", async _ => (await Show())("app/store")) { Seconds = 2 },
        new("account/link-followed", async root =>
        {
            var open = await Show();
            await Press(root, "Follow");
            open("app/store");
        }) { Seconds = 3 },
    ];

    /// <summary>Yields the way for links to come in.</summary>
    private static async Task<Action<string>> Show()
    {
        var backend = new SampleBackend();
        await backend.Start();
        // Filled in while the manager is created below; the returned action needs it and so must
        // come after that.
        Action<DeepLinkData, string?> tell = null!;
        DI.Register(new LinkDoor(backend.Folder));
        // Keeps the manager's callback for later links and answers it at once with no link, as for
        // a start without one.
        DI.Register(await DeepLinkingManager.Create(answer => (tell = answer)(default, null), CancellationToken.None));
        AccountView.Show(CancellationToken.None).Forget();
        // Gives the view half a second to appear before a page presses buttons or sends a link.
        await Clock.FrameDelay(0.5);
        return link => tell(DeepLinkData.Create(canonicalUrl: null, link), null);
    }

    private static Task Press(SceneObject root, string button)
    {
        root.FindNamed(button)!.Get<Button>()!.Click();
        return Clock.FrameDelay(0.5);
    }
}
