using Dapper;
using Tavorin.Nimbrel.Security;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Service.Play;

namespace Tavorin.Zorvik.Service.Handlers;

/// <summary>Signing up, in and out.</summary>
internal static class AuthHandlers
{
    public static void AddTo(HandlerTable table)
    {
        table.Add(AuthApi.AuthGuestSignup, call => Sessions.Begin(call, Users.Create(call, guest: true)), Access.Everybody);
        table.Add(AuthApi.AuthSignup, SignUp, Access.Everybody);
        table.Add(AuthApi.UpgradeGuestUser, Upgrade);
        table.Add(AuthApi.AuthLogin, (call, login) => Users.Outline(call, Prove(call, login.Username, login.Password)), Access.Everybody);
        table.Add(
            AuthApi.AuthLoginOAuth2, (call, login) => Sessions.Begin(call, Prove(call, login.Username, login.Password)), Access.Everybody);
        table.Add(AuthApi.RefreshTokens, Sessions.Renew, Access.Everybody);
        table.Add(AuthApi.GetClientCredentialToken, AdmitGameServer, Access.Everybody);

        // Whoever is signed out already has what they wanted.
        table.Add(AuthApi.AuthLogout, Sessions.End, Access.Everybody);
        table.Add(AuthApi.DisableAccount, Close);

        table.Add(AuthApi.DoPasswordUpdate, ChangePassword);
        table.Add(AuthApi.RequestPasswordResetEmail, OfferNewPassword, Access.Everybody);
        table.Add(AuthApi.ResetPassword, ResetPassword, Access.Everybody);
        table.Add(AuthApi.ResendActivationEmail, (call, email) => Write(call, LetterKind.ConfirmAddress, email), Access.Everybody);
        table.Add(AuthApi.ActivateUserEmail, Activate, Access.Everybody);
    }

    private static UserDTO SignUp(Call call, UserSignupDTO person)
    {
        var password = Check(call, person.Email, person.Password);
        var id = Users.Create(call, guest: false);
        call.Data.Execute(
            """
            UPDATE user SET first_name = @FirstName, last_name = @LastName, date_of_birth = @Birthday, address = @Address
            WHERE id = @id
            """,
            new { id, person.FirstName, person.LastName, Birthday = $"{person.DateOfBirth:O}", person.Address });
        var login = new GuestUpgradeDTO
        {
            Email = person.Email,
            MarketingEmails = person.MarketingEmails,
            ReferralUserId = person.ReferralUserId,
        };
        Users.Register(call, id, login, password);
        return Users.Outline(call, id);
    }

    private static Oauth2TokensDTO Upgrade(Call call, GuestUpgradeDTO person)
    {
        var password = Check(call, person.Email, person.Password);
        if (!Users.Get(call, call.UserId).IsGuest)
            throw Refusal.NotAllowed;
        Users.Register(call, call.UserId, person, password);
        return Sessions.BeginAnew(call);
    }

    private static long Prove(Call call, string? email, string? password) => Sessions.Prove(call, email, password).Id;

    private static Oauth2TokensDTO AdmitGameServer(Call call) =>
        Sessions.IsGameServerPassword(call) ? Sessions.Begin(call, userId: null) : throw Refusal.WrongCredentials;

    private static void Close(Call call, long userId)
    {
        // Nobody else should wait for them in a room.
        Rooms.Leave(call, userId);
        Erasure.Erase(call, [userId]);
    }

    private static void ChangePassword(Call call, PasswordUpdateRequestDTO change)
    {
        var email = call.DataBefore.ExecuteScalar<string?>("SELECT email FROM user WHERE id = @UserId", new { call.UserId });
        Sessions.Prove(call, email, change.CurrentPassword);
        if (change.NewPassword != change.NewPasswordRepeated)
            throw Refusal.Invalid("new password");
        SetPassword(call, call.UserId, Check(call, email, change.NewPassword));
    }

    private static PasswordResetEmailResponseDTO OfferNewPassword(Call call, string email)
    {
        Write(call, LetterKind.ResetPassword, email);
        return new PasswordResetEmailResponseDTO { Email = email };
    }

    private static void ResetPassword(Call call, PasswordResetDTO reset)
    {
        if (!ValidationUtil.IsPasswordValid(reset.NewPassword))
            throw Refusal.Invalid("new password");
        var password = call.Passwords.Hash(call, reset.NewPassword!);
        Letters.Accept(call, LetterKind.ResetPassword, reset.UserId, reset.ResetCode);
        SetPassword(call, reset.UserId, password);
    }

    private static void Activate(Call call, ActivateUserDTO user)
    {
        Letters.Accept(call, LetterKind.ConfirmAddress, user.UserId, user.ActivationCode);
        call.Data.Execute("UPDATE user SET activated = 1 WHERE id = @UserId", new { user.UserId });
    }

    /// <summary>Looks the same whether there is somebody of this address or not.</summary>
    private static void Write(Call call, LetterKind kind, string email)
    {
        if (call.Settings.Mail is null)
            throw new Refusal("NO_MAIL", "This service can't send letters.");
        if (call.Data.ExecuteScalar<long?>("SELECT id FROM user WHERE email = @email", new { email }) is { } id)
            Letters.Send(call, kind, id, email);
    }

    private static void SetPassword(Call call, long userId, string password)
    {
        call.Data.Execute("UPDATE user SET password = @password WHERE id = @userId", new { userId, password });
        Sessions.EndOthers(call, userId);
    }

    /// <summary>What is kept of the password, if both can be used.</summary>
    private static string Check(Call call, string? email, string? password) =>
        !ValidationUtil.IsValidEmail(email ?? "") ? throw Refusal.Invalid("address")
        : !ValidationUtil.IsPasswordValid(password) ? throw Refusal.Invalid("password")
        : call.Passwords.Hash(call, password!);
}
