using System.Text.RegularExpressions;

namespace Tavorin.Nimbrel.Json;

/// <summary>
/// Stores texts that people typed so that they read back unchanged, whatever they contain.
/// A <see cref="JSONObject"/> ends a text at its first quote; so quotes, and the few backslashes that would be
/// misread, are written as "\u0022" and "\u005C". All else stays as it is, as it does in files written before.
/// </summary>
public static partial class TypedTextExtensions
{
    private const string Quote = @"\u0022";
    private const string Backslash = @"\u005C";

    public static void AddTypedText(this JSONObject node, string name, string? typed) =>
        node.AddField(name, Misread.Replace(typed ?? "", found => found.Value == "\"" ? Quote : Backslash));

    /// <summary>The text of a member, or null without that member.</summary>
    public static string? GetTypedText(this JSONObject node, string name)
    {
        // The reader takes a password like "NaN" for a number.
        var stored = node[name]?.Text ?? node[name]?.NumberWord;
        return stored is null ? null : Written.Replace(stored, found => found.Value == Quote ? "\"" : @"\");
    }

    [GeneratedRegex(@"""|\\(?=u0022|u005C|\z)")]
    private static partial Regex Misread { get; }

    [GeneratedRegex(@"\\u0022|\\u005C")]
    private static partial Regex Written { get; }
}
