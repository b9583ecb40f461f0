/*
 * Fetches a status file from a typed address through ServerInfo.Get and the app's web client, and
 * shows the result as text. Until the first successful read, the answer is ServerInfo.Empty.
 */
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.App.Access;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Development;

/// <summary>Reads a file with the status of the servers, before it is published for all apps.</summary>
internal sealed class ServerStatusPage(AppPass app) : DevelopmentPage(
    "Server status", "What a file on the web says to this version of the app. The app itself asks the gatekeeper.")
{
    private readonly TextField address = Field("Address of the file");
    private readonly Label answer = Label(TextStyle.Body).GrowWidth();

    protected override SceneObject BuildContent()
    {
        var read = Button("Read", ButtonStyle.Primary);
        read.Clicked += () => read.DoAndTell(Read).Forget();
        answer.SetPlain($"{ServerInfo.Empty}");
        return Panel().Width(760).With(Row().GrowWidth().With(address.GrowWidth(), read), Divider(), answer);
    }

    /// <summary>
    /// The text is set only after the request succeeds, so a failed one leaves the former answer on
    /// view.
    /// </summary>
    private async Task Read() => answer.SetPlain($"{await ServerInfo.Get(address.Text.Trim(), app.Backend.Web, Lifetime)}");
}
