namespace Tavorin.Zorvik.App.Managers;

/// <summary>A list that the backend keeps for the signed-in user. It is always the same object, so a screen may hold on to it.</summary>
public sealed class RefreshedList<T>
{
    private readonly UserManager users;
    private readonly string name;
    private readonly Func<long, Task<IEnumerable<T>>> fetch;
    private readonly List<T> items = [];

    /// <param name="users">Whose list it is.</param>
    /// <param name="name">For the log.</param>
    /// <param name="fetch">Asks the backend, with the user's id.</param>
    public RefreshedList(UserManager users, string name, Func<long, Task<IEnumerable<T>>> fetch)
    {
        (this.users, this.name, this.fetch) = (users, name, fetch);
        users.OnUserChanged += () => Change(list => list.Clear());
    }

    /// <summary>Raised after each change, and after each refresh.</summary>
    public event Action? OnUpdated;

    public IReadOnlyList<T> Items => items;

    /// <summary>Its failure is reported, and leaves the list as it was. Without a user there is nothing to ask for.</summary>
    public Task<Exception?> Update() => AppManager.Try(async () =>
    {
        if (users.UserProfile is not { } user)
            return;
        Log.Info($"Updating {name}");
        IReadOnlyList<T> fetched = [.. await fetch(user.UserId)];
        if (users.UserProfile?.UserId != user.UserId)
            return;
        Change(list =>
        {
            list.Clear();
            list.AddRange(fetched);
        });
    });

    public void Change(Action<List<T>> change)
    {
        change(items);
        OnUpdated?.Invoke();
    }
}
