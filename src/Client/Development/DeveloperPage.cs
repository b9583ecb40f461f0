using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Container;
using Tavorin.Zorvik.App.Managers;
using Tavorin.Zorvik.Lobby.Settings;

namespace Tavorin.Zorvik.Client.Development;

/// <summary>A page that shows some of the app's inner life, and lets a developer cause what else only happens by itself.</summary>
/// <param name="Title">What stands on its button.</param>
/// <param name="Show">Ends when the page is closed.</param>
internal sealed record DeveloperPage(string Title, ExecuteAsync Show)
{
    /// <summary>In the order of their buttons.</summary>
    public static readonly IReadOnlyList<DeveloperPage> All =
    [
        new("Content", DevelopmentPage.Show<RemoteContentTest>),
        new("Links", LinksPage.Show),
        new("Settings", ShowSettings),
        new("Ways in", DevelopmentPage.Show<OnboardingPage>),
        new("Services", ServicesView.Show),
        new("Goals", DevelopmentPage.Show<GoalsPage>),
    ];

    /// <summary>Those of this device's guest if nobody is signed in, and also with the pages on which there is nothing yet.</summary>
    private static async Task ShowSettings(CancellationToken ct)
    {
        var users = DI.Get<UserManager>();
        if (!users.LoggedIn)
            await users.LoginGuest(ct);
        Log.Info($"Settings left: {await new SettingsFlow(hasTutorial: true, withEmptyPages: true).Execute(startLink: null, ct)}");
    }
}
