using Tavorin.Nimbrel.Engine.Drawing;

namespace Tavorin.Zorvik.Cards.Content;

/// <summary>Finds card art by its content id. If there is none, the default art is used.</summary>
public interface ICardLoader
{
    Task<CardSide> LoadBack(string id, CancellationToken ct);

    Task<CardFronts> LoadFronts(string id, CancellationToken ct);

    /// <summary>An id for one card of a set, which differs from the name of its picture.</summary>
    string GetRemoteContentIdOfFront(string frontId, CardSuitFaceData suitFace);

    Task<CardDeck> LoadDeck(string frontId, string backId, CancellationToken ct);

    /// <summary>The names of all designs for backs, without the tag.</summary>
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
