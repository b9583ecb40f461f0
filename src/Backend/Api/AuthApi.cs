using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;
using static Tavorin.Zorvik.Backend.Client.Authorization;

namespace Tavorin.Zorvik.Backend.Api;

/// <summary>Accounts, and the tokens to sign in with.</summary>
public static class AuthApi
{
    private static readonly Routes Routes = new(nameof(AuthApi));

    public static readonly Operation<ActivateUserDTO, Nothing> ActivateUserEmail =
        Routes.Post("/auth/activate-user", None) with { Accept = null };
    public static readonly Operation<Oauth2TokensDTO> AuthGuestSignup = Routes.Post("/auth/guest_signup", None);
    public static readonly Operation<UserBasicLoginDTO, UserDTO> AuthLogin = Routes.Post("/auth/login", None);
    public static readonly Operation<UserOAuth2LoginDTO, Oauth2TokensDTO> AuthLoginOAuth2 = Routes.Post("/auth/login_oauth2", None);
    public static readonly Operation<Nothing> AuthLogout = Routes.Post("/auth/logout") with { Accept = null };
    public static readonly Operation<UserSignupDTO, UserDTO> AuthSignup = Routes.Post("/auth/signup", None);

    /// <summary>Gives the user's account another address. That works until one is confirmed.</summary>
    public static readonly Operation<string, Nothing> ChangeEmail = Routes.Post("/auth/change-email/{email}");
    public static readonly Operation<long, Nothing> DisableAccount = Routes.Delete("/auth/{userId}/account-disable");
    public static readonly Operation<PasswordUpdateRequestDTO, Nothing> DoPasswordUpdate =
        Routes.Post("/auth/update-password") with { Accept = null };

    /// <summary>Gives the game server a token for its user name and password. It sends these only while it has no token.</summary>
    public static readonly Operation<Oauth2TokensDTO> GetClientCredentialToken = Routes.Get("/auth/jwt/client-credentials-token", Basic);

    /// <summary>Other classes don't need this: <see cref="ApiClient"/> requests new tokens by itself.</summary>
    public static readonly Operation<RefreshTokensDTO, Oauth2TokensDTO> RefreshTokens = Routes.Post("/auth/jwt/refresh", None);
    public static readonly Operation<string, PasswordResetEmailResponseDTO> RequestPasswordResetEmail =
        Routes.Get("/auth/request-password-reset/{email}", None);
    public static readonly Operation<string, Nothing> ResendActivationEmail = Routes.Post("/auth/resend-activation-email/{email}", None);
    public static readonly Operation<PasswordResetDTO, Nothing> ResetPassword =
        Routes.Post("/auth/do-password-reset", None) with { Accept = null };
    public static readonly Operation<GuestUpgradeDTO, Oauth2TokensDTO> UpgradeGuestUser = Routes.Post("/auth/upgrade_guest");
}
