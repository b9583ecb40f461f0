/*
 * Offers a button for each account journey and writes beside them how the last run ended.
 * BuildContent makes the buttons from Journeys. Work then loops: it races the buttons, runs the
 * journey behind the pressed one through Try, and puts title and outcome into the result label.
 * Buttons and journeys are matched by position, so BuildContent has to run before Work.
 */
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.Lobby.Accounts;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Client.Development;

/// <summary>The steps that somebody new takes, each by itself, for whoever is signed in.</summary>
internal sealed class ProfilePage() : DevelopmentPage("Profile", "For whoever is signed in. The page “Account” makes somebody new.")
{
    /// <summary>
    /// Each entry turns its outcome into text, because Work prints one string whatever the journey
    /// returns. Journeys without a result go through Ended. A new entry here gets its button and
    /// its branch without further changes.
    /// </summary>
    private static readonly (string Title, Func<CancellationToken, Task<string>> Run)[] Journeys =
    [
        ("Set up a profile", async ct => $"{await new ProfileSetupController(isGuest: false, setAvatar: true).Execute(ct)}"),
        ("Only what is missing", async ct => $"{await new ProfileSetupController(isGuest: false, setAvatar: false).Execute(ct)}"),
        ("Another name", async ct => $"Changed: {await new SetDisplayNameController().Execute(ct)}"),
        ("Confirm the address", async ct => $"{await new EmailValidationController().Execute(ct)}"),
        ("Agree, if that is due", async ct => await Ended(LegalFlow.ExecuteSign(ct))),
        ("Agree for the first time", async ct => await Ended(LegalController.Sign(ct))),
        ("Agree to changes", async ct => await Ended(LegalController.Update(ct))),
        ("Read the legal texts", async ct => await Ended(LegalFlow.ExecuteShow("legal/pp", ct))),
    ];

    private readonly List<Button> buttons = [];
    private readonly Label result = Plain(TextStyle.Strong);

    protected override SceneObject BuildContent()
    {
        var column = Column().Width(320);
        foreach (var (title, _) in Journeys)
        {
            buttons.Add(Button(title).GrowWidth());
            column.With(buttons[^1]);
        }
        return Row(spacing: 40, align: Align.UpperLeft).With(column, result);
    }

    protected override async Task Work(CancellationToken ct)
    {
        while (true)
        {
            var race = AsyncFlow.Branch();
            foreach (var (button, (title, run)) in buttons.Zip(Journeys))
                race.AddBranch(button.Select, async token => result.SetPlain($"{title}: {await Try(run, token)}"));
            await race.Await(ct);
            // Leaves the loop on cancellation even if the race comes back without throwing;
            // otherwise the next race would start on a cancelled token.
            ct.ThrowIfCancellationRequested();
        }
    }

    private static async Task<string> Try(Func<CancellationToken, Task<string>> run, CancellationToken ct)
    {
        try
        {
            return await run(ct);
        }
        catch (Exception error) when (error is not OperationCanceledException)
        {
            // A failed journey is shown and then becomes ordinary text, so the loop in Work goes
            // on. Cancellation is not caught here and passes through.
            await Dialog.ShowException(error, ct);
            return error.Message;
        }
    }

    private static async Task<string> Ended(Task journey)
    {
        await journey;
        return "Ended";
    }
}
