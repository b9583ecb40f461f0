using Tavorin.Zorvik.App.Accounts;

namespace Tavorin.Zorvik.App.News;

/// <summary>A list that the backend keeps for the signed-in user. It is always the same object, so a screen may hold on to it.</summary>
public sealed class RefreshedList<T> : IDisposable
{
    private readonly UserManager users;
    private readonly string name;
    private readonly Func<long, Task<IEnumerable<T>>> fetch;
    private readonly List<T> items = [];
    private readonly AnswerOrder answers = new();
    private readonly NewsReader news;

    /// <param name="users">Whose list it is.</param>
    /// <param name="name">For the log.</param>
    /// <param name="fetch">Asks the backend, with the user's id.</param>
    public RefreshedList(UserManager users, string name, Func<long, Task<IEnumerable<T>>> fetch)
    {
        (this.users, this.name, this.fetch) = (users, name, fetch);
        news = new(Refresh);
        users.OnUserChanged += Clear;
    }

    /// <summary>Raised after each change, and after each refresh.</summary>
    public event Action? OnUpdated;

    public IReadOnlyList<T> Items => items;

    /// <summary>Its failure is reported, and leaves the list as it was. Without a user there is nothing to ask for.</summary>
    public Task<Exception?> Update() => AppManager.Try(Refresh);

    /// <summary>
    /// As <see cref="Update"/>, but its failure is the task's. Once it has ended, the list is at least as new as the question.
    /// </summary>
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

    /// <summary>The backend says that there is something new.</summary>
    public void HearNews() => news.Hear();

    /// <summary>For what the backend has done already.</summary>
    public void Change(Action<List<T>> change)
    {
        answers.Change();
        change(items);
        OnUpdated?.Invoke();
    }

    /// <summary>For a list that ends before the app does.</summary>
    public void Dispose() => users.OnUserChanged -= Clear;

    private void Clear() => Change(list => list.Clear());
}
