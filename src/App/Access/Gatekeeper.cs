using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Accounts;
using Tavorin.Zorvik.App.News;
using Tavorin.Zorvik.Backend.Client;
using static Tavorin.Zorvik.App.Access.ApplicationInfo;

namespace Tavorin.Zorvik.App.Access;

/// <summary>Asks the gatekeeper, keeps its last answer, and makes the app follow it.</summary>
public sealed class Gatekeeper
{
    private readonly Func<Task<ApplicationInfo>> ask;
    private readonly Configuration backend;
    private readonly AnswerOrder answers = new();

    /// <param name="ask">Asks the gatekeeper, as <see cref="GatekeeperService.Get"/> does.</param>
    /// <param name="backend">Holds the backend's address, which the gatekeeper may change.</param>
    /// <param name="users">After a sign-in, the gatekeeper is asked again if it hasn't answered yet.</param>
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

    /// <summary>Raised each time <see cref="Info"/> is set.</summary>
    public event Action? OnAnswered;

    public ApplicationInfo Info { get; private set; } = new(ServerStatus.Undetermined, Message: null, BasePath: null, Flags: null);

    /// <summary>Who runs the backend, as far as the gatekeeper has said.</summary>
    public Host Host { get; private set; } = new();

    public bool IsBackendClosed => Info.Status is ServerStatus.Maintenance or ServerStatus.Offline;

    public async Task Ask()
    {
        var question = answers.Ask();
        var info = await ask();
        if (!answers.IsNews(question))
            return;
        // Without an answer, what was said before still holds.
        Info = info.Status == ServerStatus.Undetermined ? Info with { Status = info.Status, Message = info.Message, Failure = info.Failure } : info;
        Host = info.Host ?? Host;
        MessageDialogController.Contact = Host.Contact;
        GatekeeperService.Follow(Info, backend);
        OnAnswered?.Invoke();
    }
}
