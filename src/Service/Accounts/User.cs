using System.Globalization;

namespace Tavorin.Zorvik.Service.Accounts;

/// <summary>A row of the table "user".</summary>
internal sealed class User
{
    public long Id { get; init; }

    public string Hash { get; init; } = "";

    public string? DisplayName { get; init; }

    public string? Email { get; init; }

    public string? Password { get; init; }

    public string? FirstName { get; init; }

    public string? LastName { get; init; }

    public string DateOfBirth { get; init; } = "";

    /// <summary>In JSON.</summary>
    public string Preferences { get; init; } = "";

    public bool Enabled { get; init; }

    /// <summary>Whether the user has opened the link in a letter. <see cref="Users.IsConfirmed"/> tells what counts.</summary>
    public bool Activated { get; init; }

    public int HardCoins { get; init; }

    public int SoftCoins { get; init; }

    public bool IsGuest => Email is null;

    public DateOnly Birthday => DateOnly.ParseExact(DateOfBirth, "O", CultureInfo.InvariantCulture);
}
