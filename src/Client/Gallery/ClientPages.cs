/*
 * Lists gallery pages for the app's icon, for its start with the server open, closed or
 * unreachable, and for leaving. The start pages share one helper, which puts a Bootstrap over a
 * new sample backend into the scene, awaits its initialization and then lets it run on unawaited.
 */
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Engine.Gallery;
using Tavorin.Zorvik.App.Gallery;
using static Tavorin.Zorvik.App.Access.ApplicationInfo;

namespace Tavorin.Zorvik.Client.Gallery;

internal sealed class ClientPages : IGalleryPages
{
    public IEnumerable<GalleryPage> Pages =>
    [
        new("client/icon", root => new SceneObject("icon", root) { Size = new(128) }.Add<Sprite>().Artwork = new Artwork(AppIcon.Draw)),
        new("client/start", _ => Start(ServerStatus.Ok)),
        new("client/start-closed", _ => Start(ServerStatus.Maintenance)),
        new("client/start-offline", _ => Start(ServerStatus.Undetermined)),
        new("client/leave", async _ =>
        {
            await Start(ServerStatus.Undetermined);
            // Start returns while the app is still running, so half a second gives it time to show
            // something before the back key is released.
            await Clock.FrameDelay(0.5);
            BackHandler.KeyReleased();
        }),
    ];

    private static async Task Start(ServerStatus status)
    {
        var start = new SceneObject("bootstrap", GameLoop.Current.Scene.Root).Add(new Bootstrap(new SampleBackend().MakeApp(status: status)));
        await start.Initialize(catalogs: null, tell => tell(default, null), CancellationToken.None);
        start.Execute(CancellationToken.None).Forget();
    }
}
