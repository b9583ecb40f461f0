/*
 * Answers requests for card backs, fronts, tables and avatars from the dictionaries in
 * PackagedContent. The single-item loaders differ only in the dictionary and the default id they
 * pass to Load, which does the lookup and falls back to that default. LoadDeck combines a back
 * with a set of fronts. The art is already in memory, so the returned tasks are complete at once.
 */
using Tavorin.Nimbrel.Engine;
using Tavorin.Nimbrel.Engine.Drawing;
using static Tavorin.Zorvik.Cards.Content.CardContentConstants;

namespace Tavorin.Zorvik.Cards.Content;

public interface ICardLoader
{
    Task<CardSide> LoadBack(string id, CancellationToken ct);

    Task<CardFronts> LoadFronts(string id, CancellationToken ct);

    Task<CardDeck> LoadDeck(string frontId, string backId, CancellationToken ct);

    /// <summary>The designs there are backs of, without the tag.</summary>
    Task<IReadOnlyList<string>> GetAvailableBacks(CancellationToken ct);
}

public interface ITableLoader
{
    Task<Artwork> LoadTable(string id, CancellationToken ct);
}

public interface IAvatarLoader
{
    Task<Artwork> LoadAvatar(string id, CancellationToken ct);
}

/// <summary>Art by content id. Loading never fails: where the art of an id is missing, the default comes in its place.</summary>
public sealed class ContentLoader : ICardLoader, ITableLoader, IAvatarLoader
{
    /// <summary>The id of what everybody owns from the start, whatever kind of art it is.</summary>
    private const string DefaultArt = "default";

    public Task<CardSide> LoadBack(string id, CancellationToken ct) => Load(PackagedContent.Backs, id, DefaultBackId);

    public Task<CardFronts> LoadFronts(string id, CancellationToken ct) => Load(PackagedContent.Fronts, id, DefaultFrontId);

    public async Task<CardDeck> LoadDeck(string frontId, string backId, CancellationToken ct)
    {
        // Each side falls back by itself: an unknown back id gives the default back but leaves the
        // requested fronts as they are.
        var (back, fronts) = (LoadBack(backId, ct), LoadFronts(frontId, ct));
        return new CardDeck(await back, await fronts);
    }

    /// <summary>
    /// Cuts the first five characters, so "Back_Halcot" becomes "Halcot". This relies on each key
    /// starting with the tag and divider, as ById builds them.
    /// </summary>
    public Task<IReadOnlyList<string>> GetAvailableBacks(CancellationToken ct) => Task.FromResult<IReadOnlyList<string>>(
        [.. PackagedContent.Backs.Keys.Select(id => id[(BackTag + TagDivider).Length..])]);

    public Task<Artwork> LoadTable(string id, CancellationToken ct) =>
        Load(PackagedContent.Tables, id, TableContentConstants.DefaultTableId);

    public Task<Artwork> LoadAvatar(string id, CancellationToken ct) =>
        Load(PackagedContent.Avatars, id, AvatarContentConstants.DefaultId);

    private static Task<T> Load<T>(IReadOnlyDictionary<string, T> art, string id, string defaultId)
    {
        // The match is exact, including case: "back_halcot" misses "Back_Halcot".
        if (art.TryGetValue(id, out var found))
            return Task.FromResult(found);
        // "default", in any case, is an expected request and no key, so it gets the default art
        // without a log entry.
        if (!id.Equals(DefaultArt, StringComparison.OrdinalIgnoreCase))
            Log.Info($"Sprite with id {id} could not be loaded, default will be used!");
        // Throws if the default id is no key, so it must stay the id that ById gives the first
        // entry.
        return Task.FromResult(art[defaultId]);
    }
}
