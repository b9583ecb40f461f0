using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Accounts;
using Tavorin.Zorvik.App.News;
using Tavorin.Zorvik.Backend.Client;
using static Tavorin.Zorvik.App.Access.ApplicationInfo;

namespace Tavorin.Zorvik.App.Access;

/// <summary>Knows what the gatekeeper said last, and sees to it that the app does that.</summary>
public sealed class Gatekeeper
{
    private readonly Func<Task<ApplicationInfo>> ask;
    private readonly Configuration backend;
    private readonly AnswerOrder answers = new();

    /// <param name="ask">As <see cref="GatekeeperService.Get"/>.</param>
    /// <param name="backend">Where the app looks for the backend.</param>
    /// <param name="users">If there was no answer so far, the first sign-in that works shows that there may be one now.</param>
    public Gatekeeper(Func<Task<ApplicationInfo>> ask, Configuration backend, UserManager users)
    {
        (this.ask, this.backend) = (ask, backend);
        users.OnUserUpdated += _ =>
        {
            if (Info.Status == ServerStatus.Undetermined)
                Ask().Forget();
            return Task.CompletedTask;
        };
    }

    /// <summary>There may be something new in <see cref="Info"/>.</summary>
    public event Action? OnAnswered;

    public ApplicationInfo Info { get; private set; } = new(ServerStatus.Undetermined, Message: null, BasePath: null, Flags: null);

    /// <summary>Who runs the backend, as far as that was said.</summary>
    public Host Host { get; private set; } = new();

    public bool IsBackendClosed => Info.Status is ServerStatus.Maintenance or ServerStatus.Offline;

    public async Task Ask()
    {
        var question = answers.Ask();
        var info = await ask();
        if (!answers.IsNews(question))
            return;
        // Without an answer, what was said before still holds.
        Info = info.Status == ServerStatus.Undetermined ? Info with { Status = info.Status, Message = info.Message } : info;
        Host = info.Host ?? Host;
        MessageDialogController.Contact = Host.Contact;
        GatekeeperService.Follow(Info, backend);
        OnAnswered?.Invoke();
    }
}
