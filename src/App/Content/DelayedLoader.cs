/*
 * Stands in for the four loaders it wraps: each asynchronous call first waits in one shared
 * helper, then passes its arguments on unchanged, so results and failures are those of the wrapped
 * loader.
 */
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Cards.Content;
using Tavorin.Zorvik.Table.Chat;

namespace Tavorin.Zorvik.App.Content;

/// <summary>Delays each loading by some seconds, to test what a screen shows meanwhile.</summary>
public sealed class DelayedLoader(
    ICardLoader cardLoader, ITableLoader tableLoader, IEmoteLoader emoteLoader, IPhraseLoader phraseLoader, float delay)
    : ICardLoader, ITableLoader, IEmoteLoader, IPhraseLoader
{
    public Task<CardSide> LoadBack(string id, CancellationToken ct) => Delay(() => cardLoader.LoadBack(id, ct), ct);

    public Task<CardFronts> LoadFronts(string id, CancellationToken ct) => Delay(() => cardLoader.LoadFronts(id, ct), ct);

    /// <summary>
    /// Answers without the wait, since it returns a plain string and no task.
    /// </summary>
    public string GetRemoteContentIdOfFront(string frontId, CardSuitFaceData suitFace) =>
        cardLoader.GetRemoteContentIdOfFront(frontId, suitFace);

    /// <summary>
    /// The deck costs one wait, not one each for fronts and back, because the wrapped loader puts
    /// it together.
    /// </summary>
    public Task<CardDeck> LoadDeck(string frontId, string backId, CancellationToken ct) =>
        Delay(() => cardLoader.LoadDeck(frontId, backId, ct), ct);

    public Task<IReadOnlyList<string>> GetAvailableBacks(CancellationToken ct) => Delay(() => cardLoader.GetAvailableBacks(ct), ct);

    public Task<Artwork> LoadTable(string id, CancellationToken ct) => Delay(() => tableLoader.LoadTable(id, ct), ct);

    public Task<Artwork?> LoadEmote(string id, CancellationToken ct) => Delay(() => emoteLoader.LoadEmote(id, ct), ct);

    public Task<Artwork?> LoadEmotePreview(string id, CancellationToken ct) => Delay(() => emoteLoader.LoadEmotePreview(id, ct), ct);

    public Task<string?> LoadPhrase(string id, CancellationToken ct) => Delay(() => phraseLoader.LoadPhrase(id, ct), ct);

    /// <summary>
    /// Takes a function, because a task passed in would already be loading during the wait: with a
    /// delay of 3 seconds and a load of 2, the caller waits about 5, not 3.
    /// </summary>
    private async Task<T> Delay<T>(Func<Task<T>> load, CancellationToken ct)
    {
        await Clock.FrameDelay(delay, ct);
        return await load();
    }
}
