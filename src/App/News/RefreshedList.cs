using Tavorin.Zorvik.App.Accounts;

namespace Tavorin.Zorvik.App.News;

/// <summary>
/// A list that the backend keeps for the signed-in user. <see
/// cref="Items"/> is always the same object, so a screen may hold on to it.
/// </summary>
public sealed class RefreshedList<T> : IDisposable
{
    private readonly UserManager users;
    private readonly string name;
    private readonly Func<long, Task<IEnumerable<T>>> fetch;
    private readonly List<T> items = [];
    private readonly AnswerOrder answers = new();
    private readonly NewsReader news;

    /// <param name="users">Knows the signed-in user.</param>
    /// <param name="name">The list's name in the log.</param>
    /// <param name="fetch">Reads the list of the user with this id.</param>
    public RefreshedList(UserManager users, string name, Func<long, Task<IEnumerable<T>>> fetch)
    {
        (this.users, this.name, this.fetch) = (users, name, fetch);
        news = new(Refresh);
        users.OnUserChanged += Clear;
    }

    /// <summary>Raised after each change and each refresh of the list.</summary>
    public event Action? OnUpdated;

    public IReadOnlyList<T> Items => items;

    /// <summary>Reads the list again. A failure is reported, and leaves the list as it was. Without a signed-in user, nothing is read.</summary>
    public Task<Exception?> Update() => AppManager.Try(Refresh);

    /// <summary>As <see cref="Update"/>, but a failure is thrown. In the end, the list is at least as new as the call.</summary>
    public async Task Refresh()
    {
        if (users.UserProfile is not { } user)
            return;
        Log.Info($"Updating {name}");
        var question = answers.Ask();
        IReadOnlyList<T> fetched = [.. await fetch(user.UserId)];
        if (users.UserProfile?.UserId != user.UserId)
            return;
        if (answers.HasChangedSince(question))
            await Refresh();
        else if (answers.IsNews(question))
        {
            items.Clear();
            items.AddRange(fetched);
            OnUpdated?.Invoke();
        }
    }

    /// <summary>Called when the backend has reported a change.</summary>
    public void HearNews() => news.Hear();

    /// <summary>Makes a change here that the backend has made already.</summary>
    public void Change(Action<List<T>> change)
    {
        answers.Change();
        change(items);
        OnUpdated?.Invoke();
    }

    /// <summary>Has to be called if the list isn't needed for as long as the app runs.</summary>
    public void Dispose() => users.OnUserChanged -= Clear;

    private void Clear() => Change(list => list.Clear());
}
