using System.Text.Json.Serialization;

namespace Tavorin.Zorvik.Backend.Model;

public sealed class UserSignupDTO : TransferRecord
{
    public UserSignupDTO(string email, string password) => (Email, Password) = (Required(email), Required(password));

    [JsonConstructor]
    internal UserSignupDTO()
    {
    }

    public string? Email { get; set; }
    [Secret] public string? Password { get; set; }
    public string? FirstName { get; set; }
    public string? LastName { get; set; }
    public DateOnly DateOfBirth { get; set; }
    public string? Address { get; set; }
    public bool MarketingEmails { get; set; }
    public long ReferralUserId { get; set; }
}

public sealed class GuestSignupDTO : TransferRecord
{
    public long AvatarMediaId { get; set; }
}

/// <summary>Turns the guest who sends it into a registered user.</summary>
public sealed class GuestUpgradeDTO : TransferRecord
{
    public string? Email { get; set; }
    [Secret] public string? Password { get; set; }
    public bool MarketingEmails { get; set; }
    public long ReferralUserId { get; set; }
}

public sealed class ActivateUserDTO : TransferRecord
{
    public long UserId { get; set; }
    [Secret] public Guid ActivationCode { get; set; }
}

/// <summary>Asks whether a password is right. The answer is the user's record.</summary>
public sealed class UserBasicLoginDTO : TransferRecord
{
    public string? Username { get; set; }
    [Secret] public string? Password { get; set; }
}

/// <summary>Signs in; the answer is a pair of tokens.</summary>
public sealed class UserOAuth2LoginDTO : TransferRecord
{
    public string? Username { get; set; }
    [Secret] public string? Password { get; set; }
}

public sealed class UserLoginDTO : TransferRecord
{
    public string? Username { get; set; }
    [Secret] public string? Password { get; set; }
}

public sealed class UserLogin2DTO : TransferRecord
{
    public string? Username { get; set; }
    [Secret] public string? Password { get; set; }
}

/// <summary>Two tokens. The access token is sent with every request; when it has expired, the refresh token gets a new pair.</summary>
public sealed class Oauth2TokensDTO : TransferRecord
{
    [Secret, JsonPropertyName("access_token")] public string? AccessToken { get; set; }
    [Secret, JsonPropertyName("refresh_token")] public string? RefreshToken { get; set; }
}

public sealed class RefreshTokensDTO : TransferRecord
{
    public bool InvalidateToken { get; set; }
    [Secret] public string? RefreshToken { get; set; }
}

public sealed class PasswordUpdateRequestDTO : TransferRecord
{
    [Secret] public string? CurrentPassword { get; set; }
    [Secret] public string? NewPassword { get; set; }
    [Secret] public string? NewPasswordRepeated { get; set; }
}

/// <summary>
/// The answer to a request for a new password. The code itself is only sent by mail, so that nobody can set a password by knowing an address.
/// </summary>
public sealed class PasswordResetEmailResponseDTO : TransferRecord
{
    public string? Email { get; set; }
    [Secret] public Guid ResetCode { get; set; }
}

public sealed class PasswordResetDTO : TransferRecord
{
    public long UserId { get; set; }
    [Secret] public string? NewPassword { get; set; }
    [Secret] public Guid ResetCode { get; set; }
}

public sealed class BooleanFlagDTO : TransferRecord
{
    public bool Flag { get; set; }
}
