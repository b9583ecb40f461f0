/*
 * Gathers what one fair-play analysis needs: the text of a room list and the settings for the
 * interpreter. Created links the switches to their fields and lays out the form; after that the
 * fields themselves hold the state. LoadInputCsv and GetInterpretationSettings read them anew at
 * each call, so later edits count in the next run. Numbers that can't be read fall back to 0, to
 * -1 or to no id, whereas a file that can't be read throws to the caller.
 */
using System.Globalization;
using Tavorin.Nimbrel.Engine.Storage;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Development.FairPlay;

/// <summary>The fields in which a developer chooses what the fair-play analysis looks at.</summary>
/// <param name="folder">The folder for lists of rooms that are named without one.</param>
internal sealed class FairPlayInput(string folder) : Component
{
    private const float NumberWidth = 84;

    /// <summary>
    /// A relative name is looked up in the folder, but Path.Combine lets a full path replace it.
    /// </summary>
    private readonly TextField csvNameInput = Field("Built-in rooms, or the name of a file");
    /// <summary>
    /// Spaces go first, then each piece between commas is parsed: "12, x, 40" selects 12 and 40. If
    /// no id is left, the list is empty, which the interpreter takes as no limit.
    /// </summary>
    private readonly TextField usersThresholdInput = Field("All users, or some ids: 12, 40");
    /// <summary>
    /// Text such as "" or "-3" is no uint and gives 0, a threshold that each count reaches.
    /// </summary>
    private readonly TextField winThresholdInput = Field("0");
    private readonly TextField lossThresholdInput = Field("0");
    /// <summary>
    /// Read only while its switch is on. With 0.5 and four rooms won, another player met in two of
    /// them is enough for the flag. A number such as 50 is no share, so it flags nobody.
    /// </summary>
    private readonly TextField flagWinFromSameUserInput = Field();
    private readonly TextField flagLossToSameUserInput = Field();
    private readonly Toggle ignoreWinThresholdToggle = Switch();
    private readonly Toggle ignoreLossThresholdToggle = Switch();
    /// <summary>
    /// Starts on because the flags depend on it: without the lists of other players, the
    /// interpreter has nobody to compare with the share.
    /// </summary>
    private readonly Toggle listUniqueUsersToggle = Switch(on: true);
    private readonly Toggle flagWinFromSameUser = Switch();
    private readonly Toggle flagLossToSameUser = Switch();

    /// <summary>
    /// Runs before the first form is made, so the assembly is registered by the time that
    /// LoadInputCsv asks for the built-in rooms.
    /// </summary>
    static FairPlayInput() => Packaged.Register(typeof(FairPlayInput).Assembly);

    public static FairPlayInput Make(string folder) => Column(spacing: 14).Add(new FairPlayInput(folder));

    /// <summary>The list of rooms to analyse.</summary>
    public async Task<string> LoadInputCsv(CancellationToken ct) => csvNameInput.Text.Length == 0
        ? Packaged.Text("fairplay/rooms.csv")
        : await File.ReadAllTextAsync(Path.Combine(folder, csvNameInput.Text), ct);

    /// <summary>If a field doesn't hold a number, it counts as empty.</summary>
    public FairPlayInterpreter.Settings GetInterpretationSettings() => new()
    {
        WinThreshold = uint.TryParse(winThresholdInput.Text, out var wins) ? wins : 0,
        LossThreshold = uint.TryParse(lossThresholdInput.Text, out var losses) ? losses : 0,
        UsersToLookAt =
        [
            .. usersThresholdInput.Text.Replace(" ", "").Split(',')
                .Select(id => long.TryParse(id, out var user) ? user : (long?)null).OfType<long>(),
        ],
        ListUniqueUsersPerRoom = listUniqueUsersToggle.IsOn,
        IgnoreWinThreshold = ignoreWinThresholdToggle.IsOn,
        IgnoreLossThreshold = ignoreLossThresholdToggle.IsOn,
        FlagWhenWinFromUserCountAbovePercentage = ReadShare(flagWinFromSameUser, flagWinFromSameUserInput),
        FlagWhenLossFromUserCountAbovePercentage = ReadShare(flagLossToSameUser, flagLossToSameUserInput),
    };

    protected override void Created()
    {
        flagWinFromSameUserInput.Text = flagLossToSameUserInput.Text = "0.5";
        // This only locks the field. Its number is still passed on, and the interpreter skips it
        // because of the Ignore setting.
        ignoreWinThresholdToggle.Changed += ignored => winThresholdInput.Interactable = !ignored;
        ignoreLossThresholdToggle.Changed += ignored => lossThresholdInput.Interactable = !ignored;
        Object.With(
            csvNameInput.GrowWidth(),
            usersThresholdInput.GrowWidth(),
            Line("Wins, at least", winThresholdInput, "Ignore", ignoreWinThresholdToggle),
            Line("Losses, at least", lossThresholdInput, "Ignore", ignoreLossThresholdToggle),
            Line("Who else was there", null, "List", listUniqueUsersToggle),
            Line("Wins with the same user", flagWinFromSameUserInput, "Flag", flagWinFromSameUser),
            Line("Losses with the same user", flagLossToSameUserInput, "Flag", flagLossToSameUser));
    }

    /// <summary>A share such as "0.5" or "0,5", whatever the system's language is.</summary>
    private static float ReadShare(Toggle isAsked, TextField share) =>
        isAsked.IsOn && float.TryParse(share.Text.Replace(',', '.'), CultureInfo.InvariantCulture, out var number) ? number : -1;

    private static SceneObject Line(string name, TextField? number, string what, Toggle toggle)
    {
        var line = Row().Height(ButtonHeight).GrowWidth().With(Label(TextStyle.Body, name).OnOneLine(), Space());
        if (number is not null)
            line.With(number.Width(NumberWidth));
        return line.With(Label(TextStyle.Note, what).OnOneLine().Width(52), toggle);
    }
}
