/*
 * Runs the fair-play analysis as often as the developer asks, and saves its results as files.
 * BuildContent makes the form, and Work repeats Run until the page closes or a step throws. Run
 * waits for the button, loads the rooms, has them parsed, grouped and interpreted on another
 * thread, and then writes the files one after another. The sample button takes none of this path:
 * it calls the generated example directly, which only writes to the log.
 */
using System.Globalization;
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.UI.Components;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Development.FairPlay;

/// <summary>Writes three reports on games that a player has left too early, each time that the developer presses the button.</summary>
internal sealed class FairPlayValidationBootstrap(AppPass app) : DevelopmentPage(
    "Fair play", "Who wins when others leave, and who loses by leaving, from a list of finished rooms.")
{
    private const float InputWidth = 500;

    private readonly string folder = app.Storage.PersistentDataPath;
    private readonly Button startButton = Button("Start", ButtonStyle.Primary, Icons.Play);
    private readonly Label outputText = Label(TextStyle.Body).GrowWidth();
    /// <summary>
    /// Set by BuildContent and read by Run, so the content has to be built before a run can start.
    /// </summary>
    private FairPlayInput view = null!;

    /// <summary>The text of the unfiltered report.</summary>
    public static string ConstructOutputLog(FairPlayValidationTable output, FairPlayInterpreter.Result interpretResult) => string.Concat(
        new[]
        {
            "******* OUTPUT CSV *******", $"{output}", "**************************\n\n",
            "******* INTERPRETATION LOG *******", interpretResult.Log, "**********************************\n\n",
            "******* INTERPRETATION CSV *******", interpretResult.Csv, "**********************************\n\n",
        }.Select(line => line + "\n"));

    protected override SceneObject BuildContent()
    {
        view = FairPlayInput.Make(folder);
        outputText.SetPlain($"Lists of rooms are looked for in {folder}, and the reports go there.");
        var example = Button("Analyse ten sample rooms here");
        example.Clicked += FairPlayValidationGeneratedExample.RunTest;
        // The two texts match what the analysis logs: the sample's messages begin with its class
        // name in brackets, and ParseCsv reports each line that it skips.
        return Row(spacing: 16, align: Align.UpperLeft).GrowWidth().GrowHeight().With(
            Panel(spacing: 18).Width(InputWidth).With(view.GrowWidth(), startButton.GrowWidth()),
            Panel(spacing: 18).GrowWidth().GrowHeight().With(
                outputText, Divider(),
                LogList.Make(isWhole: true, about: ["[FairPlay", "Failed to parse"]).GrowWidth().GrowHeight(), example));
    }

    /// <summary>After an error, the page has to be closed and opened again.</summary>
    protected override async Task Work(CancellationToken ct)
    {
        try
        {
            // An early return from Run leads to the next round, but an exception ends the
            // repetition. A bad id in a line is only logged, while a line without a bracketed
            // player list throws and ends up below.
            await AsyncUtil.Repeat(Run, ct);
        }
        catch (Exception error) when (error is not OperationCanceledException)
        {
            Log.Exception(error);
            outputText.SetPlain($"Failed due to {error.Message}");
            startButton.Interactable = false;
            startButton.SetText("Open this page anew to go on");
            // Waits until the page is closed. If Work returned here, Show would stop waiting and
            // close the page before the message could be read.
            await base.Work(ct);
        }
    }

    private async Task Run(CancellationToken ct)
    {
        await startButton.Select(ct);
        var csv = await view.LoadInputCsv(ct);
        // ParseCsv throws on empty text, which would lock the page. Returning keeps the button
        // usable.
        if (csv.Length == 0)
        {
            outputText.SetPlain("Add an inputCsv source first.");
            return;
        }
        // Read before the other thread starts, so the work there needs only the text and these
        // settings, not the fields.
        var settings = view.GetInterpretationSettings();
        // A long list takes a while, so this happens on another thread.
        var (table, result) = await Task.Run(
            () =>
            {
                // Grouping comes first because it drops rooms with fewer than two players, and the
                // interpreter takes the grouped table.
                var validated = FairPlayValidator.FlagSuspiciousRows(FairPlayValidator.ParseCsv(csv));
                return (validated, FairPlayInterpreter.Interpret(validated, settings));
            },
            ct);
        var unfiltered = await Write("Unfiltered", "txt", ConstructOutputLog(table, result), ct);
        var list = await Write("InterpretationCsv", "txt", result.Csv, ct);
        var page = await Write("InterpretationHtml", "html", result.Html, ct);
        outputText.SetPlain($"Successfully wrote output to {unfiltered}, {Path.GetFileName(list)} and {page}");
    }

    private async Task<string> Write(string name, string extension, string text, CancellationToken ct)
    {
        // Taken for each file, so the names from one run can differ by a second. The invariant
        // culture keeps the system's calendar out of the name.
        var time = Clock.UtcNow.ToString("yyyy-MM-dd_HH-mm-ss", CultureInfo.InvariantCulture);
        var file = Path.Combine(folder, $"FairPlay_{name}_{time}.{extension}");
        await File.WriteAllTextAsync(file, text, ct);
        return file;
    }
}
