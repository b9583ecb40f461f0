using Tavorin.Zorvik.Cards.Art;

namespace Tavorin.Zorvik.Table.Chat;

public interface IEmoteLoader
{
    /// <summary>The picture of an emote for its bubble; null for an unknown id.</summary>
    Task<Artwork?> LoadEmote(string id, CancellationToken ct);

    /// <summary>The picture of an emote for its button.</summary>
    Task<Artwork?> LoadEmotePreview(string id, CancellationToken ct);
}

public interface IPhraseLoader
{
    /// <summary>A phrase in the player's language; null for an unknown id.</summary>
    Task<string?> LoadPhrase(string id, CancellationToken ct);
}

/// <summary>Finds phrases among the app's own texts. Another player sends the id, so it must not lead to any other text.</summary>
public sealed class PhraseLoader : IPhraseLoader
{
    public static bool TryLocalise(string id, out string result) =>
        (result = id.EndsWith("_Phrase", StringComparison.Ordinal) ? id.Localise() : id) != id;

    public Task<string?> LoadPhrase(string id, CancellationToken ct) => Task.FromResult(TryLocalise(id, out var text) ? text : null);
}

/// <summary>The emotes and phrases that come with the app.</summary>
public sealed class PackagedChatContent : IEmoteLoader, IPhraseLoader
{
    private static readonly Dictionary<string, Artwork> Pictures = Emotes.All.ToDictionary(
        emote => $"emote_{emote.Name}",
        emote => new Artwork((canvas, box) => Emotes.Draw(canvas, box, emote)));

    public Task<Artwork?> LoadEmote(string id, CancellationToken ct) => Task.FromResult(Pictures.GetValueOrDefault(id));

    public Task<Artwork?> LoadEmotePreview(string id, CancellationToken ct) => LoadEmote(id, ct);

    public Task<string?> LoadPhrase(string id, CancellationToken ct) => new PhraseLoader().LoadPhrase(id, ct);
}
