/*
 * Runs one command that shows, draws or checks gallery pages, or writes the icon. The words before
 * the first option pick the command, and the options narrow the pages or set the window's size and
 * the seconds. The local functions at the end capture pages, only, size and seconds, so these are
 * assigned before the switch calls any of them. The exit code is 0 on success, 1 after a failure
 * that was reported, and 2 with the help if no command matches.
 */
using System.Globalization;
using Tavorin.Nimbrel.Engine;
using Tavorin.Nimbrel.Engine.Desktop;
using Tavorin.Nimbrel.Engine.Gallery;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Zorvik.Client;
using Tavorin.Zorvik.Gallery;

const string Help = """
    list                       names all pages
    show NAME                  opens one page in the window; Escape closes it
    picture NAME FILE.png      draws one page into a file, which may also be a .jpg
    pictures FOLDER            draws all pages
    faint                      lists the texts of all pages whose contrast is below 4.5 : 1
    small                      lists the texts that are smaller than 14 in a window of 1280 x 720
    cut                        lists the texts that end in "…", with the width that is missing
    icon FILE.ico              draws the app's icon for Windows

    --only TEXT                of these, the ones whose names begin so
    --size 1280x720            how large the window is
    --seconds 0.5              how long a page moves before its picture is taken
    """;

// The answers stand alone in the output.
Log.Output = entry => Console.Error.WriteLine(entry.Message);

var pages = GalleryPages.FindAll();
var words = args.TakeWhile(word => !word.StartsWith("--", StringComparison.Ordinal)).ToArray();
// Options are read in pairs of name and value: "--seconds 0.5 --only" keeps just the first pair,
// because a last name without a value is dropped.
var options = args.Skip(words.Length).Chunk(2).Where(pair => pair.Length == 2).ToDictionary(pair => pair[0], pair => pair[1]);
var only = options.GetValueOrDefault("--only", "");
var size = DesktopWindow.ReadSize(options.GetValueOrDefault("--size", "")) ?? GalleryPage.WindowSize;
// Null, not 0, stands for a missing option, so a page can tell the two apart.
var seconds = options.TryGetValue("--seconds", out var time) ? Number(time) : (float?)null;

try
{
    // Each pattern fixes the number of words, so "picture NAME" without a file ends at the help.
    switch (words)
    {
        case ["list"]:
            Console.WriteLine(string.Join('\n', pages.Select(page => page.Name).Where(IsWanted)));
            return 0;
        case ["show", var name]:
            Show(Page(name));
            return 0;
        case ["picture", var name, var file]:
            return Draw(Page(name), file) ? 0 : 1;
        case ["pictures", var folder]:
            // ToLookup runs at once and draws each picture a single time; the lines below only
            // count the two groups. A key without pages gives an empty group, so neither count can
            // throw.
            var drawn = pages.Where(page => IsWanted(page.Name)).ToLookup(page => Draw(page, Path.Combine(folder, $"{page.Name}.png")));
            Console.WriteLine($"{drawn[true].Count()} pictures drawn, {drawn[false].Count()} failed");
            return drawn[false].Any() ? 1 : 0;
        case ["faint"]:
            ListTexts(Legibility.FindFaint);
            return 0;
        case ["small"]:
            ListTexts(Legibility.FindSmall);
            return 0;
        case ["cut"]:
            ListTexts(Legibility.FindCut);
            return 0;
        case ["icon", var file]:
            IconFile.Write(file);
            return 0;
        default:
            Console.WriteLine(Help);
            return 2;
    }
}
catch (Exception error) when (error is ArgumentException or DesktopException)
{
    Console.Error.WriteLine(error.Message);
    return 1;
}

// Case matters: "--only But" takes "Button" but not "button".
bool IsWanted(string name) => name.StartsWith(only, StringComparison.Ordinal);

GalleryPage Page(string name) => pages.FirstOrDefault(page => page.Name == name)
    ?? throw new ArgumentException($"There is no page \"{name}\". \"list\" names them all.");

void ListTexts(Func<Scene, IReadOnlyList<(string Text, double Measured)>> find)
{
    foreach (var page in pages.Where(page => IsWanted(page.Name)))
    {
        // Line breaks in a text become spaces, so each finding stays on one line of output.
        foreach (var (text, measured) in page.Find(find, size, seconds))
            Console.WriteLine(string.Create(CultureInfo.InvariantCulture, $"{page.Name}: {measured:0.0} {text.ReplaceLineEndings(" ")}"));
    }
}

// Turns a failed picture into false, so that "pictures" goes on with the next page. Any other
// exception leaves this method and ends the whole command.
bool Draw(GalleryPage page, string file)
{
    try
    {
        page.WritePicture(file, size, seconds);
        return true;
    }
    catch (InvalidOperationException error)
    {
        Console.Error.WriteLine(error.Message);
        return false;
    }
}

void Show(GalleryPage page)
{
    // The window is built on the loop and has to go first, which this order ensures: using
    // declarations are disposed in reverse.
    using var loop = new GameLoop();
    using var window = new DesktopWindow(loop, page.Name, AppIcon.Draw, size);
    loop.Keys.Unused += (key, _) =>
    {
        if (key == Key.Escape)
            loop.Quit();
    };
    page.Show(loop.Scene);
    window.Run();
}

// The invariant culture reads "0.5" alike on a machine whose decimal sign is a comma.
static float Number(string text) => float.Parse(text, CultureInfo.InvariantCulture);
