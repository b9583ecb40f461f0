using System.Text.Json;

namespace Tavorin.Zorvik.Service.Data;

/// <summary>Tells operators what is wrong in a file that they have written.</summary>
internal static class Mistake
{
    private const string WrongForm =
        "This value has the wrong form. A text stands in \"quotes\", a list in [ ], a time is like \"2026-12-27T05:00:00Z\", "
        + "and numbers, true and false have no quotes.";

    /// <summary>What is wrong, with its line if that is known.</summary>
    public static string Locate(Exception error) =>
        error is not JsonException mistake ? error.Message
        : mistake.LineNumber is { } line ? $"line {line + 1}: {Explain(mistake)}"
        : Explain(mistake);

    /// <summary>What is wrong, without the place. The serializer would name classes of this program, and count lines from 0.</summary>
    public static string Explain(JsonException error)
    {
        var words = error.Message.Split(" Path: ")[0].Split(" LineNumber: ")[0];
        return words.StartsWith("The JSON value could not be converted", StringComparison.Ordinal) ? WrongForm
            : words.Contains("could not be mapped to any .NET member") ? "This name means nothing here."
            : words.Split("Duplicate property ") is [_, var twice] ? $"This is there twice: {twice.Split(" encountered")[0]}"
            : words.Split(" was missing required properties including: ") is [_, var names] ? $"This is missing: {names}"
            : words;
    }
}
