/*
 * Serves backs, fronts, tables and avatars from the dictionaries of PackagedContent as tasks that
 * are already complete, so that tests can lay out cards without waiting for a load.
 */
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Cards.Content;

namespace Tavorin.Zorvik.Table.Tests;

/// <summary>Loads the app's own art at once.</summary>
internal sealed class ContentLoader : ICardLoader, ITableLoader, IAvatarLoader
{
    public Task<CardSide> LoadBack(string id, CancellationToken ct) => Find(PackagedContent.Backs, id);

    public Task<CardFronts> LoadFronts(string id, CancellationToken ct) => Find(PackagedContent.Fronts, id);

    public string GetRemoteContentIdOfFront(string frontId, CardSuitFaceData suitFace) => CardContentConstants.FrontOfId(frontId, suitFace);

    public async Task<CardDeck> LoadDeck(string frontId, string backId, CancellationToken ct) =>
        new(await LoadBack(backId, ct), await LoadFronts(frontId, ct));

    public Task<IReadOnlyList<string>> GetAvailableBacks(CancellationToken ct) => throw new NotSupportedException();

    public Task<Artwork> LoadTable(string id, CancellationToken ct) => Find(PackagedContent.Tables, id);

    public Task<Artwork> LoadAvatar(string id, CancellationToken ct) => Find(PackagedContent.Avatars, id);

    /// <summary>
    /// An unknown id gives the first entry instead of an error, so a test may name art that isn't
    /// packaged. An empty dictionary throws. The cancellation tokens of the callers play no part.
    /// </summary>
    private static Task<T> Find<T>(IReadOnlyDictionary<string, T> art, string id) => Task.FromResult(art.GetValueOrDefault(id) ?? art.Values.First());
}
