using System.Net;
using Tavorin.Nimbrel.Services;
using Tavorin.Zorvik.Backend.Api;

namespace Tavorin.Zorvik.Service.Tests;

/// <summary>The database of an app's own backend. Nobody looks after it, and all that its user has is in there.</summary>
public sealed class OwnDatabaseTests
{
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public async Task Only_a_server_ends_a_session_that_was_not_used_for_years(bool isWithinApp)
    {
        await using var service = await TestService.Start(Door.InProcess, settings => settings with { IsWithinApp = isWithinApp });
        var ada = await service.Person();
        service.Time.Advance(3 * 365 * 24 * 3600);
        // This sign-in and the clean-up that comes with it leave the older session alone.
        await service.App().Call(AuthApi.AuthGuestSignup);
        var answer = ada.App.Call(UserApi.GetCurrentUser);
        if (isWithinApp)
            Assert.Equal(ada.Id, (await answer).UserId);
        else
            Assert.Equal(HttpStatusCode.Unauthorized, (HttpStatusCode)(await Assert.ThrowsAsync<ApiException>(() => answer)).ErrorCode);
    }
}
