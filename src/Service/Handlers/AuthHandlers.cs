using Dapper;
using Tavorin.Nimbrel.Security;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Service.Social;

namespace Tavorin.Zorvik.Service.Handlers;

/// <summary>Signing up, in and out.</summary>
internal static class AuthHandlers
{
    public static void AddTo(HandlerTable table)
    {
        table.Add(AuthApi.AuthGuestSignup, SignUpGuest, Access.Everybody);
        table.Add(AuthApi.AuthSignup, SignUp, Access.Everybody);
        table.Add(AuthApi.UpgradeGuestUser, Upgrade);
        table.Add(
            AuthApi.AuthLogin, (call, login) => Users.Outline(call, Sessions.Prove(call, login.Username, login.Password).Id), Access.Everybody);
        table.Add(AuthApi.AuthLoginOAuth2, SignIn, Access.Everybody);
        table.Add(AuthApi.RefreshTokens, Sessions.Renew, Access.Everybody);
        table.Add(AuthApi.GetClientCredentialToken, AdmitGameServer, Access.Everybody);

        // A user who is signed out already gets no error.
        table.Add(AuthApi.AuthLogout, Sessions.End, Access.Everybody);
        table.Add(AuthApi.DisableAccount, Close);

        table.Add(AuthApi.DoPasswordUpdate, ChangePassword);
        table.Add(AuthApi.RequestPasswordResetEmail, OfferNewPassword, Access.Everybody);
        table.Add(AuthApi.ResetPassword, ResetPassword, Access.Everybody);
        table.Add(AuthApi.ResendActivationEmail, (call, email) => Write(call, LetterKind.ConfirmAddress, email), Access.Everybody);
        table.Add(AuthApi.ActivateUserEmail, Activate, Access.Everybody);
        table.Add(AuthApi.ChangeEmail, ChangeAddress);

        // Checking a password takes a processor a tenth of a second, and an outbox may take long for a letter.
        table.TakeTurns(
            AuthApi.AuthSignup, AuthApi.UpgradeGuestUser, AuthApi.AuthLogin, AuthApi.AuthLoginOAuth2,
            AuthApi.DoPasswordUpdate, AuthApi.ResetPassword, AuthApi.RequestPasswordResetEmail, AuthApi.ResendActivationEmail,
            AuthApi.ChangeEmail);
    }

    private static Oauth2TokensDTO SignUpGuest(Call call)
    {
        call.Count(Limit.NewAccounts);
        KeepCopy(call);
        return Sessions.Begin(call, Users.Create(call, guest: true));
    }

    private static UserDTO SignUp(Call call, UserSignupDTO person)
    {
        Check(person.Email, person.Password);
        call.Count(Limit.NewAccounts);
        Users.CheckIsFree(call.DataBefore, person.Email, call.UserId);
        var password = call.Passwords.Hash(person.Password!);
        var id = Users.Create(call, guest: false);
        call.Data.Execute(
            """
            UPDATE user SET first_name = @FirstName, last_name = @LastName, date_of_birth = @Birthday, address = @Address
            WHERE id = @id
            """,
            new { id, person.FirstName, person.LastName, Birthday = $"{person.DateOfBirth:O}", person.Address });
        Users.Register(call, id, person.Email!, password, person.ReferralUserId, person.MarketingEmails);
        KeepCopy(call);
        // If that fails, the account stays, and its user can ask for another letter.
        Letters.Send(call, LetterKind.ConfirmAddress, person.Email!);
        return Users.Outline(call, id);
    }

    private static Oauth2TokensDTO Upgrade(Call call, GuestUpgradeDTO person)
    {
        Check(person.Email, person.Password);
        call.Count(Limit.Passwords);
        Users.CheckIsFree(call.DataBefore, person.Email, call.UserId);
        var password = call.Passwords.Hash(person.Password!);
        if (!Users.Get(call, call.UserId).IsGuest)
            throw Refusal.NotAllowed;
        Users.Register(call, call.UserId, person.Email!, password, person.ReferralUserId, person.MarketingEmails);
        var tokens = Sessions.BeginAnew(call);
        KeepCopy(call);
        Letters.Send(call, LetterKind.ConfirmAddress, person.Email!);
        return tokens;
    }

    private static Oauth2TokensDTO SignIn(Call call, UserOAuth2LoginDTO login)
    {
        var user = Sessions.Prove(call, login.Username, login.Password);
        Sessions.ProveStill(call, user);
        return Sessions.Begin(call, user.Id);
    }

    private static Oauth2TokensDTO AdmitGameServer(Call call)
    {
        Sessions.ProveGameServer(call);
        return Sessions.Begin(call, userId: null);
    }

    private static void Close(Call call, long userId)
    {
        Erasure.Close(call, [userId]);
        if (call.Settings.IsWithinApp)
            Database.DeleteCopies(call.Settings.Folder);
        // The other users of this device still need one.
        KeepCopy(call);
        call.EmptyLog(patience: 0);
    }

    /// <summary>Within an app, a copy of the database has all accounts and passwords, for a start at which they can't be read any more.</summary>
    private static void KeepCopy(Call call)
    {
        if (call.Settings.IsWithinApp)
            call.Afterwards(() => Database.KeepCopy(call.Data, call.Settings.Folder));
    }

    private static void ChangePassword(Call call, PasswordUpdateRequestDTO change)
    {
        var email = call.DataBefore.ExecuteScalar<string?>("SELECT email FROM user WHERE id = @UserId", new { call.UserId });
        var user = Sessions.Prove(call, email, change.CurrentPassword);
        if (change.NewPassword != change.NewPasswordRepeated)
            throw Refusal.Invalid("new password");
        Check(email, change.NewPassword);
        var password = call.Passwords.Hash(change.NewPassword!);
        Sessions.ProveStill(call, user);
        SetPassword(call, call.UserId, password);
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
        Letters.Check(call, call.DataBefore, LetterKind.ResetPassword, reset.UserId, reset.ResetCode);
        var password = call.Passwords.Hash(reset.NewPassword!);
        Letters.Accept(call, LetterKind.ResetPassword, reset.UserId, reset.ResetCode);
        SetPassword(call, reset.UserId, password);
    }

    private static void Activate(Call call, ActivateUserDTO user)
    {
        Letters.Accept(call, LetterKind.ConfirmAddress, user.UserId, user.ActivationCode);
        call.Data.Execute("UPDATE user SET activated = 1 WHERE id = @UserId", new { user.UserId });
        Referrals.Keep(call, user.UserId);
    }

    /// <summary>
    /// Gives the account another address, for a user who has mistyped the first. Once one is confirmed, it stays: a stranger at the user's device
    /// could take the account with another.
    /// </summary>
    private static void ChangeAddress(Call call, string email)
    {
        CheckAddress(email);
        // As a sign-up does, the answer tells whether there is an account with this address.
        call.Count(Limit.NewAccounts);
        if (Users.IsConfirmed(call, Users.Get(call, call.UserId)))
            throw Refusal.NotAllowed;
        Users.CheckIsFree(call.Data, email, call.UserId);
        call.Data.Execute("UPDATE user SET email = @email WHERE id = @UserId", new { email, call.UserId });
        Letters.Revoke(call, call.UserId);
        // If that fails, the user can ask for another letter.
        Letters.Send(call, LetterKind.ConfirmAddress, email);
    }

    private static void Write(Call call, LetterKind kind, string email)
    {
        if (call.Settings.Mail is null)
            throw new Refusal("NO_MAIL", "This service can't send letters.");
        if (!Letters.Send(call, kind, email))
            throw new Refusal("NOT_SENT", "The letter can't be sent at the moment.");
    }

    /// <summary>Changes a password. Somebody else may know the old one, or have a letter for a new one, and is locked out.</summary>
    private static void SetPassword(Call call, long userId, string password)
    {
        call.Data.Execute("UPDATE user SET password = @password WHERE id = @userId", new { userId, password });
        Letters.UseUp(call, LetterKind.ResetPassword, userId);
        Sessions.EndOthers(call, userId);
        KeepCopy(call);
    }

    private static void CheckAddress(string? email)
    {
        if (!ValidationUtil.IsValidEmail(email ?? ""))
            throw Refusal.Invalid("address");
    }

    private static void Check(string? email, string? password)
    {
        CheckAddress(email);
        if (!ValidationUtil.IsPasswordValid(password))
            throw Refusal.Invalid("password");
    }
}
