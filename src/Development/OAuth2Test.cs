/*
 * Sends the requests of the auth API one at a time through an ApiClient with a Configuration of
 * its own, so tokens and passwords gained here don't replace those of the app's client. The two
 * sign-in methods fill that Configuration, and RefreshTokens and GetCurrentUser work with whatever
 * it holds, so their outcome depends on which sign-in succeeded last. The buttons go through Call,
 * which awaits the request and logs how it ended; the log list beside them picks these lines out
 * by Tag.
 */
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Development;

/// <summary>Makes the requests that sign a user in, one by one. The app's own user stays signed in.</summary>
internal sealed class OAuth2Test(AppPass app) : DevelopmentPage(
    "Sign-in calls", "What the backend answers to an account of yours. The log tells how each call went.")
{
    private const string Tag = "[OAuth2Test] ";
    private const float Width = 420;

    private readonly TextField username = Field("E-mail address");
    private readonly TextField password = Field("Password");

    /// <summary>Sends requests to the app's backend, but not as the app's user.</summary>
    private readonly ApiClient backend = new(
        new Configuration { BasePath = app.Backend.Client.Configuration.BasePath }, app.Backend.Web);

    private Configuration Configuration => backend.Configuration;

    protected override SceneObject BuildContent()
    {
        password.Masked = true;
        // Only the status is logged here. The default factory still decides whether a reply
        // becomes an exception, which then reaches the catch in Call.
        backend.ExceptionFactory = (name, reply) =>
        {
            // The replies themselves hold tokens.
            Log.Info($"{Tag}{name} was answered with {reply.StatusCode}.");
            return ApiClient.DefaultExceptionFactory(name, reply);
        };
        return Row(spacing: 16, align: Align.UpperLeft).GrowWidth().GrowHeight().With(
            Panel().Width(Width).With(
                username.GrowWidth(), password.GrowWidth(), Divider(),
                Call("Sign in for tokens", OAuth2Login, "OAuth2 login succeeded.", "OAuth2 login failed."),
                Call("Sign in by password", BasicAuthLogin, "Basic login succeeded.", "Basic auth login failed."),
                Call("Refresh the access token", RefreshTokens, "Refresh tokens succeeded.", "Refresh tokens failed."),
                Call("Who is signed in?", GetCurrentUser, "Get current user succeeded.", "Get private profile failed.")),
            Panel().GrowWidth().GrowHeight().With(LogList.Make(about: Tag).GrowWidth().GrowHeight()));
    }

    private static SceneObject Call(string name, Func<Task> call, string success, string failure)
    {
        var button = Button(name).GrowWidth();
        // Nothing awaits a click handler, so an exception has to be caught in here; otherwise it
        // would surface outside the page and the log would lack the failure line.
        button.Clicked += async () =>
        {
            try
            {
                await call();
                Log.Info(Tag + success);
            }
            catch (Exception error)
            {
                Log.Error(Tag + failure);
                Log.Exception(error);
            }
        };
        return button;
    }

    /// <summary>
    /// Drops the old tokens before the request, so it goes out without them and a failed login
    /// leaves none behind. The name and password of an earlier basic login are cleared only after
    /// success.
    /// </summary>
    private async Task OAuth2Login()
    {
        (Configuration.AccessToken, Configuration.RefreshToken) = (null, null);
        var tokens = await backend.Call(AuthApi.AuthLoginOAuth2.With(new UserOAuth2LoginDTO { Username = username.Text, Password = password.Text }));
        (Configuration.AccessToken, Configuration.RefreshToken) = (tokens.AccessToken, tokens.RefreshToken);
        (Configuration.Username, Configuration.Password) = (null, null);
    }

    private async Task BasicAuthLogin()
    {
        // Copied before the await, because the fields can be edited while the request runs; what
        // is stored afterwards is exactly what the backend accepted. A failed call leaves the
        // Configuration as it was.
        var (name, secret) = (username.Text, password.Text);
        await backend.Call(AuthApi.AuthLogin.With(new UserBasicLoginDTO { Username = name, Password = secret }));
        (Configuration.AccessToken, Configuration.RefreshToken) = (null, null);
        (Configuration.Username, Configuration.Password) = (name, secret);
    }

    /// <summary>Gets a new access token. The refresh token stays as it was.</summary>
    private async Task RefreshTokens() => Configuration.AccessToken = (await backend.Call(AuthApi.RefreshTokens.With(
        new RefreshTokensDTO { InvalidateToken = false, RefreshToken = Configuration.RefreshToken }))).AccessToken;

    /// <summary>
    /// The profile in the reply isn't used: Call reports just whether the request succeeded with
    /// the present tokens or password.
    /// </summary>
    private Task GetCurrentUser() => backend.Call(UserApi.GetCurrentUser);
}
