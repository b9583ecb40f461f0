using System.Reflection;
using Tavorin.Nimbrel.Events;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Model;

namespace Tavorin.Zorvik.App.Tests.Rooms;

/// <summary>Makes apps for the users of one backend.</summary>
internal static class People
{
    /// <summary>The app of a new user, who is signed in.</summary>
    public static async Task<TestApp> SignUp(this Network backend, string name, bool isGuest = false) =>
        await backend.SignIn(name, isGuest ? await backend.App().Call(AuthApi.AuthGuestSignup) : await backend.SignUp());

    /// <summary>The app of the same user on another device.</summary>
    public static Task<TestApp> Second(this Network backend, TestApp first, string name) => backend.SignIn(name, new()
    {
        AccessToken = first.Client.Configuration.AccessToken,
        RefreshToken = first.Client.Configuration.RefreshToken,
    });

    /// <summary>From now on, the app receives the backend's events.</summary>
    public static async Task Push(this Network backend, TestApp app)
    {
        await app.Client.Call(PushApi.SaveClientDeviceToken.With(new(app.Name)));
        var loop = SynchronizationContext.Current!;
        backend.Service.Listen(app.Name, null, one => loop.Post(_ => Raise(one.Event), null));
    }

    private static async Task<TestApp> SignIn(this Network backend, string name, Oauth2TokensDTO tokens)
    {
        var app = new TestApp(backend.App(), name);
        await app.Users.Login(new(null, null, tokens.AccessToken, tokens.RefreshToken), CancellationToken.None);
        return app;
    }

    private static void Raise(string name) => typeof(EventController)
        .GetMethod($"Invoke{name[1..]}", BindingFlags.IgnoreCase | BindingFlags.Static | BindingFlags.Public)!.Invoke(null, null);
}
