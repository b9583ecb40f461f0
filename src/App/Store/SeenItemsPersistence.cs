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
    public void Begin(params IEnumerable<TId> existing)
    {
        if (Own is null)
            MarkAsSeen(existing);
    }

    public void MarkAsSeen(params IEnumerable<TId> ids)
    {
        var fresh = ids.Where(IsNew).ToList();
        if (UserHash is not { } user || fresh.Count == 0)
            return;
        Seen[user] = [.. Own ?? [], .. fresh];
        Save();
    }

    /// <summary>Deletes the entries of the signed-in user for items that no longer exist.</summary>
    public void KeepOnly(IReadOnlyCollection<TId> existing)
    {
        if (Own is not { } own)
            return;
        own.RemoveAll(id => !existing.Contains(id));
        Save();
    }

    private void Save() => file.TrySave(new SeenItems<TId> { SeenIdsPerUserHash = Seen });
}
