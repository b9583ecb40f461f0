/*
 * Supplies named sample contents for the dialog, which between them take different paths through
 * its layout: a row of choices, a column of options, a toggle, and no buttons. None sets an answer
 * for a press beside the panel, so such a press leaves every sample open.
 */
namespace Tavorin.Nimbrel.Views.Dialogs;

public sealed partial class DialogView : ITestCases
{
    /// <summary>
    /// In "toggle", the switch starts off and SetData calls the handler once the buttons exist, so
    /// "Buy" is disabled until the switch is turned on. The handler finds that button by its
    /// result, so both must keep Continue, or the lookup gives null. In "options", "Online" has no
    /// result of its own and answers Ok. The last case passes a function, so its label is localised
    /// when that runs, not when the list is made.
    /// </summary>
    public static IReadOnlyList<TestCase> TestCases =>
    [
        new TestCase<DialogData>("yes-no", DialogData.Create()
            .WithTitleAndMessage("Leave the game?", "It ends for everybody at the table, and counts as lost for you.")
            .AndChoiceButtons(new("Keep playing", DialogResult.No), new("Leave", DialogResult.Yes) { Warns = true })),
        new TestCase<DialogData>("long-texts", DialogData.Create()
            .WithTitleAndMessage(
                "Do you really want to leave this room?",
                string.Concat(Enumerable.Repeat("Everybody else has to wait until a new player has been found. ", 20)))
            .AndChoiceButtons(
                new("Keep waiting for the others", DialogResult.No), new("Leave and delete the room", DialogResult.Yes) { Warns = true })),
        new TestCase<DialogData>("options", DialogData.Create()
            .WithLogoTitleAndMessage("How do you want to play?", "You can always change your mind between two games.")
            .AndOptionButtons(new("Against the computer", DialogResult.Continue), new("With friends", DialogResult.Yes), new("Online"))
            .AndTertiaryButton("Not now", DialogResult.Cancel)
            .AndCloseButton(DialogResult.Cancel)),
        new TestCase<DialogData>("toggle", DialogData.Create()
            .WithTitleAndMessage("Buy this card back?", "It costs 400 coins and is yours for good.")
            .AndChoiceButtons(new("Cancel", DialogResult.Cancel), new("Buy", DialogResult.Continue))
            .AndToggle("I know that coins are not refunded", (dialog, on) =>
                dialog.GetMainButtonWithResult(DialogResult.Continue)!.Interactable = on)
            .AndFootnote("You have 1,250 coins.")),
        new TestCase<DialogData>("blocking", DialogData.Create()
            .WithTitleAndMessage(
                "Back soon", "Our game service is being updated. Please close the app, and start it again in a little while.").AndNoButtons()),
        new TextTestCase<DialogData>("blocking-on-a-chosen-server", () => DialogData.Create()
            .WithTitleAndMessage("Time for an update", "This server needs a newer version of the app.")
            .AndChoiceButtons(new ButtonInfo("btn.leave_server".Localise(), DialogResult.Continue))),
    ];
}
