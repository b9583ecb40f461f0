using System.Text.RegularExpressions;

namespace Tavorin.Nimbrel.Security;

/// <summary>Checks what a user types when signing up.</summary>
public static partial class ValidationUtil
{
    public static bool IsValidEmail(string email) => Email.IsMatch(email);

    public static bool IsPasswordValid(string? password) => !string.IsNullOrEmpty(password);

    /// <summary>Besides a name, a number address such as "[10.0.0.1]" may follow the @. A name ends in two letters or more.</summary>
    [GeneratedRegex(
        @"^([a-zA-Z0-9_\-\.+]+)@((\[[0-9]{1,3}\.[0-9]{1,3}\.[0-9]{1,3}\.)|(([a-zA-Z0-9\-]+\.)+))([a-zA-Z]{2,}|[0-9]{1,3})(\]?)\z",
        RegexOptions.CultureInvariant)]
    private static partial Regex Email { get; }
}
