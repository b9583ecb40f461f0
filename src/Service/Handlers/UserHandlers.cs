/*
 * Binds the operations for profiles, preferences, names and pictures to Users and Pictures. Most
 * need only a lambda or a method name; setting a name or a picture has a method here, because it
 * takes a check or a conversion first.
 */
using Dapper;
using Tavorin.Nimbrel.Security;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Service.Social;

namespace Tavorin.Zorvik.Service.Handlers;

internal static class UserHandlers
{
    public static void AddTo(HandlerTable table)
    {
        table.Add(UserApi.GetCurrentUser, call => Users.Profile(call, call.UserId));
        table.Add(UserApi.GetUserProfile, Users.Profile);
        table.Add(UserApi.GetUser, Users.Outline);
        // Admit returns early for Access.Everybody, so UserId is 0 here even if the sender is
        // signed in; call.Asker finds the sender from the token.
        table.Add(UserApi.GetUserPublicProfile, Users.PublicProfile, Access.Everybody);
        table.Add(UserApi.FindUser, (call, search) => Users.Find(call, search.FreeText ?? ""), Access.Everybody);

        table.Add(UserApi.GetUserPreferences, Users.Preferences);
        // Without preferences in the body, the request succeeds and changes nothing.
        table.Add(UserApi.PutUserPreferences, (call, userId, preferences) =>
        {
            if (preferences is not null)
                Users.SetPreferences(call, userId, preferences);
        });
        table.Add(UserApi.SetUserDisplayName, SetDisplayName);

        table.Add(UserApi.GetUserPicture, (call, userId) => Pictures.Of(call, userId) ?? throw Refusal.NotFound);
        table.Add(UserApi.PutUserPicture, SetPicture);
        table.Add(UserApi.DeleteUserPicture, Pictures.Remove);
        table.TakeTurns(UserApi.PutUserPicture);

        // The request itself shows that the user is online.
        table.Add(UserApi.UserPing, _ => { });
    }

    private static void SetDisplayName(Call call, long userId, SetDisplayNameDTO name)
    {
        if (!DisplayNameChecker.IsNameValid(name.DisplayName ?? ""))
            throw Refusal.Invalid("name");
        // The new name and what Referrals.Keep changes through call.Data share one transaction, so
        // if that call throws, the name isn't saved either.
        call.Data.Execute("UPDATE user SET display_name = @DisplayName WHERE id = @userId", new { userId, name.DisplayName });
        // The service may send no letters any more, so that the address has come to count as confirmed. New users choose their name after that.
        Referrals.Keep(call, userId);
    }

    private static AssetDTO SetPicture(Call call, long userId, InlineObjectDTO? picture)
    {
        // Form.Read gives the file as a MemoryStream, or null if the form has no part "file";
        // Pictures.Set then gets an empty array.
        Pictures.Set(call, userId, picture?.File is MemoryStream file ? file.ToArray() : []);
        return Pictures.Of(call, userId)!;
    }
}
