/*
 * Builds gallery pages that run the app's flag screen, test link, planned update and message flows
 * with made-up input. Each entry hands a name and a function to Page, which lays the ground, opens
 * the sample backend and clears the enabled flags before it starts the flow. The two notices go
 * through Tell, which wraps one message in a MessageFlow with an empty persistence.
 */
using Tavorin.Nimbrel.Engine.Gallery;
using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.Gallery;
using Tavorin.Zorvik.App.Links;
using Tavorin.Zorvik.App.Messages;
using Tavorin.Zorvik.App.Updates;
using Tavorin.Zorvik.Service;

namespace Tavorin.Zorvik.App.Gallery;

/// <summary>The messages that the app shows by itself, and its questions to developers.</summary>
internal sealed class AppPages : IGalleryPages
{
    public IEnumerable<GalleryPage> Pages =>
    [
        Page("flags", app => OverrideFeatureFlagsProvider.Create(
            GatekeeperFeatureFlagsProvider.Create(null), app.Screens, CancellationToken.None)),
        Page("secret-message", _ => TestFlow.Execute(new("secret_message?message_id=4"), CancellationToken.None)),
        Page("planned-update", _ => UpdateFlow.PlannedUpdateFlow(
            new(true, Clock.UtcNow.UtcDateTime.AddMinutes(40), Info: null), CancellationToken.None)),
        Page("notice", _ => Tell(Message.Type.Accept, "spades-banner.jpg", new("Let’s play"))),
        Page("notice-with-link", _ => Tell(Message.Type.Link, null, new("Show me", new Link.Store()), new("Maybe later"))),
    ];

    private static GalleryPage Page(string name, Func<AppPass, Task> show) => new($"app/{name}", root =>
    {
        Ground.Lay(root);
        var app = SampleBackend.Open();
        // The enabled flags are shared by the whole app, so they are emptied before the flow
        // starts; otherwise those of an earlier page could change this one.
        FeatureFlags.SetEnabledFlags([]);
        // Not awaited, because a flow may go on until somebody answers it.
        show(app).Forget();
    })
    { Seconds = 1.5 };

    /// <summary>Shows a message like those that the backend sends.</summary>
    private static Task Tell(Message.Type type, string? picture, MessageButton main, MessageButton? second = null)
    {
        Packaged.Register(typeof(ZorvikService).Assembly);
        // Without a name the message has no image. "spades-banner.jpg" is read as
        // service/games/spades-banner.jpg, once the assembly is registered.
        var image = picture is null ? null : Picture.Decode(Packaged.Bytes($"service/games/{picture}"));
        return new MessageFlow(new EmptyMessagePersistence()).Execute(
            [new(
                type, Message.LocalId, "Welcome to Zorvik",
                "Five card games, and a chair for you at every table. New here? A game against the computer players is a good place to begin.",
                default, default, image, main, second, HasCloseButton: second is not null)],
            CancellationToken.None);
    }
}
