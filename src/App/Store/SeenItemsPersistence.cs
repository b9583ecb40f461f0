using Tavorin.Zorvik.App.Accounts;
using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.App.Store;

/// <summary>
/// Remembers which items each user of this device has looked at. All others
/// are new to the user. While no user is signed in, all items are new.
/// </summary>
public sealed class SeenItemsPersistence<TId>(string filePath, UserManager users)
{
    private readonly Persistence<SeenItems<TId>> file = new(filePath, "1");

    private Dictionary<string, List<TId>> Seen => field ??= file.Load()?.SeenIdsPerUserHash ?? [];

    private string? UserHash => users.UserProfile?.UserHash;

    private List<TId>? Own => UserHash is { } user ? Seen.GetValueOrDefault(user) : null;

    public bool IsNew(TId id) => Own?.Contains(id) != true;

    /// <summary>Marks all existing items as seen if the user has no record yet: at a first visit, nothing is new.</summary>
    public void Begin(IEnumerable<TId> existing)
    {
        if (Own is null)
            Replace(existing);
    }

    public void MarkAsSeen(TId id)
    {
        if (IsNew(id))
            Replace([.. Own ?? [], id]);
    }

    /// <summary>From now on, these are the items that the user has seen. Without a signed-in user, nothing happens.</summary>
    public void Replace(IEnumerable<TId> ids)
    {
        if (UserHash is not { } user)
            return;
        Seen[user] = [.. ids];
        file.TrySave(new SeenItems<TId> { SeenIdsPerUserHash = Seen });
    }
}
