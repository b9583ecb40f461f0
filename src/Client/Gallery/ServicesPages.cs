/*
 * Shows the services view over a sample app for which nobody has signed in, and clicks five of its
 * buttons one after the other.
 */
using Tavorin.Nimbrel.Engine.Gallery;
using Tavorin.Zorvik.Development;

namespace Tavorin.Zorvik.Client.Gallery;

internal sealed class ServicesPages : IGalleryPages
{
    public IEnumerable<GalleryPage> Pages =>
    [
        new("client/services", async root =>
        {
            var backend = new SampleBackend();
            var app = backend.MakeApp(backend.Client);
            new SceneObject("bootstrap", root).Add(app);
            await app.PushMessages.Initialize(CancellationToken.None);
            DevelopmentPage.Show<ServicesView>(CancellationToken.None).Forget();
            foreach (var cause in new[] { "In 5 minutes", "Started", "Frozen", "publicroomfound", "newfriendinvites" })
            {
                // The wait comes before each click, so the first button has time to appear too.
                // Five waits make 2.5 seconds, within the 5 that the page is given.
                await Clock.FrameDelay(0.5);
                root.FindNamed(cause)!.Get<Button>()!.Click();
            }
        })
        { Seconds = 5 },
    ];
}
