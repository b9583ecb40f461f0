using System.Globalization;
using System.Numerics;
using Tavorin.Nimbrel.Engine.Gallery;

const string Usage = """
    list                       names all pages
    picture NAME FILE.png      draws one page into a file
    pictures FOLDER            draws all pages, or those whose names begin with --only TEXT

    --size 1280x720            how large the window is
    --seconds 0.5              how long the page moves before its picture is taken
    """;

var pages = GalleryPages.FindAll();
var words = args.TakeWhile(word => !word.StartsWith("--", StringComparison.Ordinal)).ToArray();
var size = Option("--size") is { } text && text.Split('x') is [var width, var height]
    ? new Vector2(Number(width), Number(height))
    : GalleryPage.WindowSize;
var seconds = Option("--seconds") is { } time ? Number(time) : (double?)null;

switch (words)
{
    case ["list"]:
        foreach (var page in pages)
            Console.WriteLine(page.Name);
        return 0;
    case ["picture", var name, var file]:
        return Draw(Page(name), file) ? 0 : 1;
    case ["pictures", var folder]:
        var only = Option("--only") ?? "";
        var wanted = pages.Where(page => page.Name.StartsWith(only, StringComparison.Ordinal)).ToArray();
        return wanted.Count(page => !Draw(page, Path.Combine(folder, page.Name + ".png"))) == 0 ? 0 : 1;
    default:
        Console.WriteLine(Usage);
        return 2;
}

GalleryPage Page(string name) => pages.FirstOrDefault(page => page.Name == name)
    ?? throw new ArgumentException($"There is no page \"{name}\". \"list\" names them all.");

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

string? Option(string name) => args.SkipWhile(word => word != name).Skip(1).FirstOrDefault();

static float Number(string text) => float.Parse(text, CultureInfo.InvariantCulture);
