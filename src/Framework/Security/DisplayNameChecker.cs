namespace Tavorin.Nimbrel.Security;

/// <summary>Checks the name that other players see: 4 to 14 letters, digits, dots, dashes and underscores.</summary>
public static class DisplayNameChecker
{
    /// <summary>The fillers of Korean syllables, which count as letters, though nobody sees them.</summary>
    private const string InvisibleLetters = "\u115F\u1160\u3164\uFFA0";

    public static bool IsNameValid(string name) => HasEnoughCharacters(name.Length) && AreAllCharactersAllowed(name);

    public static bool HasEnoughCharacters(int charCount) => charCount is >= 4 and <= 14;

    public static bool AreAllCharactersAllowed(string name) =>
        name.All(character => char.IsLetter(character) || char.IsDigit(character) || character is '.' or '-' or '_')
        && !name.AsSpan().ContainsAny(InvisibleLetters);
}
