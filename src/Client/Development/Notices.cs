using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Managers.Messages;
using Tavorin.Zorvik.App.Services;

namespace Tavorin.Zorvik.Client.Development;

/// <summary>Shows what the backend tells whoever has just signed in.</summary>
internal static class Notices
{
    public static async Task Show(CancellationToken ct)
    {
        var folder = AppData.Of("Zorvik").Folder;
        var seen = new LocalMessagePersistence(
            new LocalMessagePerLoginPersistence(Path.Combine(folder, "MessageCache.json")),
            new LocalMessagePerInstallPersistence(Path.Combine(folder, "PerInstallMessageCache.json_LOCAL"), userId: 0));
        seen.ClearPerLoginSave();

        var messages = await DI.Get<ServerMessages>().Get(ct);
        var isNew = messages.Any(message => !seen.IsConfirmed(message));
        var answer = await new MessageFlow(seen).Execute(messages, ct);
        Dialog.Toast(answer.HasDeepLink ? $"This leads to {answer.Link}" : isNew ? "That was all." : "There is nothing that you haven’t seen.");
    }
}
