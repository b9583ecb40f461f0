using QorvCommons.Async.Runtime.Flow;
using Tavorin.Zorvik.App.Managers;
using Tavorin.Zorvik.App.Managers.Messages;
using Tavorin.Zorvik.Backend.Client;

namespace Tavorin.Zorvik.App.Services;

/// <summary>
/// Asks after each sign-in what the backend has to tell, and keeps it until there is a good moment. Nobody is told the same again before
/// their next sign-in, nor after a new start of the app.
/// </summary>
public sealed class StartupMessages
{
    private readonly ServerMessages source;
    private readonly UserManager users;
    private readonly string folder;
    private readonly Configuration backend;

    /// <summary>For how long a slow backend keeps people from the games, in seconds.</summary>
    private const double LongestWait = 2;

    private Task asking;
    private bool hasNews;
    private IReadOnlyList<Message> messages = [];
    private IMessagePersistence seen = new EmptyMessagePersistence();

    /// <param name="source">Has the messages.</param>
    /// <param name="users">Knows who is signed in.</param>
    /// <param name="folder">Where the app keeps its files.</param>
    /// <param name="backend">Says whose messages they are.</param>
    public StartupMessages(ServerMessages source, UserManager users, string folder, Configuration backend)
    {
        (this.source, this.users, this.folder, this.backend) = (source, users, folder, backend);
        users.OnUserChanged += () => asking = AppManager.Try(Ask);
        asking = AppManager.Try(Ask);
    }

    /// <summary>Whether there is something that the user has not been told. What comes late is for the next good moment.</summary>
    public async Task<bool> HasNews(CancellationToken ct)
    {
        await AsyncFlow.Branch().AddBranch(asking.WaitAsync).AddBranch(end => Clock.Delay(LongestWait, end)).Await(ct);
        return hasNews;
    }

    /// <summary>Tells it, and yields the link that the person wants to follow; null if there is none.</summary>
    public async Task<string?> Tell(CancellationToken ct)
    {
        var flow = new MessageFlow(seen);
        var answer = await flow.Execute(messages, ct);
        while (answer.Retry && !ct.IsCancellationRequested)
            answer = await flow.Execute(await source.Get(ct), ct);
        // What has ended while it was read can't be noted as seen.
        if (answer.HasDeepLink)
            messages = [.. messages.Where(message => !message.IsExpired)];
        // Whoever was interrupted or follows a link is told the rest at the next good moment.
        if (!ct.IsCancellationRequested && !answer.HasDeepLink)
            hasNews = false;
        return answer.Link;
    }

    private async Task Ask()
    {
        // Somebody else was signed in until now.
        if (seen is LocalMessagePersistence last)
            last.ClearPerLoginSave();
        (seen, messages, hasNews) = (new EmptyMessagePersistence(), [], false);
        if (users.UserProfile is not { } user)
            return;
        var notes = seen = LocalMessagePersistence.Open(folder, backend.BasePath, user.UserId);
        var found = await source.Get(CancellationToken.None);
        if (seen != notes)
            return;
        messages = found;
        hasNews = found.Any(new MessageFlow(notes).Validate);
    }
}
