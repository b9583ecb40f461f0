using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Logging;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Cards.Content;
using Tavorin.Zorvik.Table.Chat;
using static Tavorin.Zorvik.Cards.Content.CardContentConstants;

namespace Tavorin.Zorvik.App.Content;

/// <summary>
/// Loads art and phrases by their content id. Some come with the app, others from the catalogs. Loading never fails and can't
/// be cancelled. The default art replaces any that is missing; for a missing emote or phrase, the result is null.
/// </summary>
public sealed class RemoteContentLoader(ContentCatalogs catalogs) : ICardLoader, ITableLoader, IEmoteLoader, IPhraseLoader, IAvatarLoader
{
    private const string PreviewTag = TagDivider + "S";

    private static readonly IZorvikLogger Logger = IZorvikLogger.Create<RemoteContentLoader>();

    private readonly PackagedChatContent packagedChat = new();
    private Language? phrases;
    private Task reading = Task.CompletedTask;

    /// <summary>Raised with the reason when art couldn't be loaded.</summary>
    public event Action<Exception>? OnLoadException;

    /// <summary>Raised when there is other art than before. What is shown has to be loaded anew, since it may be the default.</summary>
    public event Action? OnChanged;

    /// <summary>Where the list of catalogs is; null if there is none.</summary>
    public string? CatalogList { private get; set; }

    /// <summary>Makes a loader after all catalogs were loaded. A catalog that fails is left out.</summary>
    /// <param name="catalogs">Gets the loaded catalogs.</param>
    /// <param name="catalogPaths">The addresses of the catalogs' indexes.</param>
    /// <param name="ct">Leaves out the catalogs that haven't begun to load.</param>
    public static async Task<RemoteContentLoader> Create(ContentCatalogs catalogs, IEnumerable<string?>? catalogPaths, CancellationToken ct)
    {
        await LoadRemoteCatalogs(catalogs, catalogPaths, ct);
        return new RemoteContentLoader(catalogs);
    }

    /// <summary>Loads all catalogs at the same time. A failure is reported, and doesn't affect the others.</summary>
    public static Task LoadRemoteCatalogs(ContentCatalogs catalogs, IEnumerable<string?>? catalogPaths, CancellationToken ct) =>
        AsyncFlow.Together()
            .Add((catalogPaths ?? []).Select<string?, Select>(path => token => LoadContentCatalog(catalogs, path, token)))
            .AwaitAll(ct);

    /// <summary>
    /// Reads the list and its catalogs. It is called again whenever the server may have been away, or may have more art. It never fails.
    /// </summary>
    public Task ReadCatalogs()
    {
        return reading = ReadAfter(reading);

        async Task ReadAfter(Task earlier)
        {
            await earlier;
            var before = catalogs.Files.ToList();
            var paths = await ContentCatalogLoader.LoadPaths(catalogs, CatalogList);
            await LoadRemoteCatalogs(catalogs, paths, CancellationToken.None);
            // While the server is away, the list is empty, and what it has brought before stays.
            if (paths.Count > 0)
                catalogs.Keep(paths);
            if (before.SequenceEqual(catalogs.Files))
                return;
            phrases = null;
            OnChanged?.Invoke();
        }
    }

    /// <summary>Whether neither the app nor a catalog has any art with this id, so that the default is shown in its place.</summary>
    public bool IsMissing(string id) =>
        !PackagedContent.Backs.ContainsKey(id) && !PackagedContent.Fronts.ContainsKey(id)
        && !PackagedContent.Tables.ContainsKey(id) && !PackagedContent.Avatars.ContainsKey(id)
        && !catalogs.Keys.Any(key => key == id || key.StartsWith(id + TagDivider, StringComparison.Ordinal));

    public Task<CardSide> LoadBack(string id, CancellationToken ct) => Load(PackagedContent.Backs, id, sprite => sprite.Side);

    public Task<Artwork> LoadTable(string id, CancellationToken ct) => Load(PackagedContent.Tables, id, sprite => sprite.Table);

    public Task<Artwork> LoadAvatar(string id, CancellationToken ct) => Load(PackagedContent.Avatars, id, sprite => sprite.Artwork);

    public async Task<CardFronts> LoadFronts(string id, CancellationToken ct)
    {
        if (PackagedContent.Fronts.TryGetValue(id, out var packaged))
            return packaged;
        var defaultFronts = PackagedContent.Fronts[DefaultFrontId];
        try
        {
            var sprites = await catalogs.LoadSprites(AllFrontsOfId(id));
            // The set may also have jokers and a back, which are counted, too.
            return sprites.Count < defaultFronts.Count
                ? throw new InvalidOperationException($"CardFront with id {id} could not be loaded, default will be used!")
                : new CardFronts(SpritesToCardDictionary(sprites)).MergeFronts(defaultFronts);
        }
        catch (Exception error)
        {
            OnLoadException?.Invoke(error);
            return defaultFronts;
        }
    }

    public async Task<CardDeck> LoadDeck(string frontId, string backId, CancellationToken ct)
    {
        var (back, fronts) = (LoadBack(backId, ct), LoadFronts(frontId, ct));
        return new CardDeck(await back, await fronts);
    }

    public string GetRemoteContentIdOfFront(string frontId, CardSuitFaceData suitFace) => FrontOfId(frontId, suitFace);

    public Task<IReadOnlyList<string>> GetAvailableBacks(CancellationToken ct) => Task.FromResult<IReadOnlyList<string>>(
        [.. PackagedContent.Backs.Keys.Concat(catalogs.GetLocations(BackTag)).Select(id => id.Replace(BackTag + TagDivider, ""))]);

    public async Task<Artwork?> LoadEmote(string id, CancellationToken ct) =>
        await packagedChat.LoadEmote(id, ct) ?? (await LoadSprite(id))?.Artwork;

    public async Task<Artwork?> LoadEmotePreview(string id, CancellationToken ct) =>
        await packagedChat.LoadEmotePreview(id, ct) ?? (await LoadSprite(id + PreviewTag) ?? await LoadSprite(id))?.Artwork;

    /// <summary>The app's own text for the phrase, or else that of the catalogs.</summary>
    public async Task<string?> LoadPhrase(string id, CancellationToken ct)
    {
        try
        {
            if (PhraseLoader.TryLocalise(id, out var text))
                return text;
            phrases ??= Language.Parse(await catalogs.LoadText(ChatContentConstants.PhraseFileId));
            return phrases.HasLocalisedString(id) ? phrases.GetLocalisedString(id) : null;
        }
        catch (Exception)
        {
            // The catalogs need not have a file of phrases.
            return null;
        }
    }

    private static Dictionary<CardSuitFaceData, CardSide> SpritesToCardDictionary(IEnumerable<CatalogSprite> sprites) => sprites
        .Where(sprite => !IsCardBack(sprite.Name))
        .Select(sprite => (Card: GetCardSuitFace(sprite.Name), sprite.Side))
        .Where(front => front.Card is { Suit: not CardSuit.DEFAULT, Face: not CardFace.DEFAULT })
        .ToDictionary(
            front => front.Card,
            front => new CardSide(front.Side.With) { Covered = PackagedContent.Fronts[DefaultFrontId][front.Card.Suit, front.Card.Face]?.Covered });

    private static async Task LoadContentCatalog(ContentCatalogs catalogs, string? path, CancellationToken ct)
    {
        if (ct.IsCancellationRequested)
            return;
        try
        {
            await catalogs.Load(path!);
        }
        catch (Exception error) when (error is not OperationCanceledException)
        {
            AppManager.LogErrorAndNotifyServer(
                $"{nameof(RemoteContentLoader)} failed, content from the following bundle is unavailable: {path} | due to " +
                $"{error.Message}: {error.StackTrace?.Replace('\n', '\r')}");
        }
    }

    /// <summary>Finds art by its id. The first packaged art is the default.</summary>
    private async Task<T> Load<T>(IReadOnlyDictionary<string, T> packaged, string id, Func<CatalogSprite, T> show) =>
        packaged.TryGetValue(id, out var found) ? found
        : await LoadSprite(id) is { } sprite ? show(sprite)
        : packaged.Values.First();

    private async Task<CatalogSprite?> LoadSprite(string id)
    {
        try
        {
            var sprite = await catalogs.LoadSprite(id);
            if (sprite is null)
                Logger.Info($"Sprite with id {id} could not be loaded, default will be used!");
            return sprite;
        }
        catch (Exception error)
        {
            OnLoadException?.Invoke(error);
            return null;
        }
    }
}
