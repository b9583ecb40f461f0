/*
 * Runs the server's messages through a message flow and sums up the outcome in a toast.
 */
using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Managers.Messages;
using Tavorin.Zorvik.App.Services;

namespace Tavorin.Zorvik.Client.Development;

/// <summary>Shows what the backend tells whoever has just signed in.</summary>
internal static class Notices
{
    public static async Task Show(CancellationToken ct)
    {
        var app = DI.Get<Bootstrap>();
        // What was seen is kept by server and user; 0 stands in if nobody is signed in.
        var seen = LocalMessagePersistence.Open(
            app.Storage.PersistentDataPath, app.Backend.Client.Configuration.BasePath, app.Users.UserProfile?.UserId ?? 0);
        seen.ClearPerLoginSave();

        var messages = await DI.Get<ServerMessages>().Get(ct);
        var flow = new MessageFlow(seen);
        // Worked out before Execute, so that it describes the messages as they were before being
        // shown.
        var isNew = messages.Any(flow.Validate);
        var answer = await flow.Execute(messages, ct);
        Dialog.Toast(answer.HasDeepLink ? $"This leads to {answer.Link}" : isNew ? "That was all." : "There is nothing that you haven’t seen.");
    }
}
