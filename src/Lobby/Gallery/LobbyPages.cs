using Tavorin.Nimbrel.Engine.Gallery;
using Tavorin.Zorvik.App.Gallery;
using Tavorin.Zorvik.App.Links;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Lobby.Catalogue;
using Tavorin.Zorvik.Lobby.Landing;

namespace Tavorin.Zorvik.Lobby.Gallery;

/// <summary>The lobby of a signed-in user, and the windows in front of it, opened as users open them.</summary>
internal sealed class LobbyPages : IGalleryPages
{
    public IEnumerable<GalleryPage> Pages =>
    [
        Page("games"),
        // The pictures of this page are decoded beside the loop, whose time runs much faster than theirs.
        .. GamesDataExtensions.Packaged.Select((game, i) =>
            Page($"information-{game.GameCode.ToLowerInvariant()}", null, i, Icons.Info.Name) with { Seconds = 600 }),
        Page("modes", null, "view.games.play"),
        Page("rules", null, "view.games.play", "view.play_game.button.private_game"),
        Page("settings", new Link.Settings()),
        Page("settings-account", new Link.Settings(SettingState.Account)),
        Page("settings-name", new Link.Settings(SettingState.Account), "view.settings.account.button.edit_name"),
        Page("side-menu", new Link.SideMenu()),
    ];

    private static GalleryPage Page(string name, Link? place = null, params string[] presses) => Page(name, place, 0, presses);

    /// <param name="name">The name of the page.</param>
    /// <param name="place">Where the visit begins; null for the games.</param>
    /// <param name="game">The game whose buttons are pressed, counted from 0.</param>
    /// <param name="presses">The names of the buttons that are pressed there, one after the other.</param>
    private static GalleryPage Page(string name, Link? place, int game, params string[] presses) => new($"lobby/{name}", async root =>
    {
        LobbyContent.Register();
        var backend = new SampleBackend();
        var app = await backend.Start(await backend.SignUp("Guest"));
        await app.Users.Register(new("rowan@example.org", "secret", null, null, null, null, false, null), CancellationToken.None);
        await app.Backend.Client.Call(UserApi.SetUserDisplayName.With(app.Users.UserProfile!.UserId, new() { DisplayName = "Rowan" }));
        await app.Users.UpdateProfile();
        app.Screens.OpenBackground().SetDefaultBackground();
        new LandingController(app).Execute(place, CancellationToken.None).Forget();
        foreach (var press in presses)
        {
            await Clock.FrameDelay(1);
            var card = root.FindAll<GameCard>().ElementAtOrDefault(game);
            (card?.Object.FindNamed(press) ?? root.FindNamed(press))!.Get<Button>()!.Click();
        }
    })
    {
        Seconds = 5,
    };
}
