using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Engine.Gallery;
using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.Gallery;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.App.Linking;
using Tavorin.Zorvik.App.Services;
using Tavorin.Zorvik.App.Services.Flags;

namespace Tavorin.Zorvik.App.Gallery;

/// <summary>What the app says without having been asked, and asks developers.</summary>
internal sealed class AppPages : IGalleryPages
{
    public IEnumerable<GalleryPage> Pages =>
    [
        Page("flags", () =>
        {
            DI.Register(new Preferences());
            return OverrideFeatureFlagsProvider.Create(
                GatekeeperFeatureFlagsProvider.Create(null), ViewController.Instance!, CancellationToken.None);
        }),
        Page("secret-message", () => TestFlow.Execute(new("secret_message?message_id=4"), CancellationToken.None)),
        Page("planned-update", () => UpdateFlow.PlannedUpdateFlow(
            new(true, Clock.UtcNow.UtcDateTime.AddMinutes(40), Info: null), CancellationToken.None)),
    ];

    private static GalleryPage Page(string name, Func<Task> show) => new($"app/{name}", root =>
    {
        Ground.Lay(root);
        FeatureFlags.SetEnabledFlags([]);
        ViewController.Create();
        show().Forget();
    })
    { Seconds = 1.5 };
}
