using Tavorin.Nimbrel.Engine.Gallery;
using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.App.Managers;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Client.Development;
using Tavorin.Zorvik.Service;

namespace Tavorin.Zorvik.Client.Gallery;

/// <summary>The pages behind the developers' page, for a new guest of a backend within the gallery.</summary>
internal sealed class DeveloperPages : IGalleryPages
{
    private static readonly string[] Names = ["Odette", "Marlowe", "You", "Ingrid", "Tariq", "Agnes", "Fergus", "Priya"];

    public IEnumerable<GalleryPage> Pages =>
    [
        new("develop/store", async _ =>
        {
            await SignUp();
            StorePage.Show(default).Forget();
        }),
        new("develop/store-bought", async root =>
        {
            var user = await SignUp();
            await user.Listing.Initialize(default);
            var back = user.Listing.StoreItems.First();
            await user.Checkout.Buy(back, default);
            await user.Inventory.EquipItem(back.InventoryItems[0].InventoryItem.Id, default);
            StorePage.Show(default).Forget();
        }),
        new("develop/progress", async root =>
        {
            await SignUp();
            ProgressPage.Show(default).Forget();
            await Clock.FrameDelay(0.5);
            root.FindNamed("collect-8")!.Get<Button>()!.Click();
        }),
        new("develop/rankings", async _ =>
        {
            var user = await SignUp();
            var view = await ViewController.Instance!.Open(() => new ProgressView(user.Wallet), default);
            view.ShowGoals([.. await user.Events.GetAchievements(user.Users.UserProfile!.UserId, default)]);
            List<GameRatingDTO> scores = [.. Names.Select((name, i) => new GameRatingDTO
            {
                Rating = 1480 - (i * 35),
                Ranking = i + 1,
                UserProfilePublic = new() { UserId = i, DisplayName = name },
            })];
            foreach (var game in user.Games)
                view.AddBoard(new() { Game = new() { Title = game.Title }, SeasonName = "Opening Season", Scores = scores }, own: scores[2]);
        }),
    ];

    private static Task<UserServices> SignUp()
    {
        var user = CreateUser();
        Services.Register(new Preferences(), user: user);
        return user;
    }

    /// <summary>Whoever it is has won a game of Hearts already.</summary>
    private static async Task<UserServices> CreateUser()
    {
        await Clock.NextFrame();
        var folder = Directory.CreateTempSubdirectory("gallery-").FullName;
        var settings = new Configuration { BasePath = new ZorvikRemoteConfig(InProcess.Server).BasePath };
        var web = new Web(new InProcess(new ZorvikService(new ServiceSettings(folder))));
        var client = new ApiClient(settings, web);
        var tokens = await client.Call(AuthApi.AuthGuestSignup);
        (settings.AccessToken, settings.RefreshToken) = (tokens.AccessToken, tokens.RefreshToken);
        var users = new UserManager(client, folder);
        await users.UpdateProfile();

        var game = await client.Call(GameApi.CreateSoloGameResult.With(new() { GameId = 12 }));
        game.Data = new() { ["GameEndingMethod"] = "finished", ["GameEndingState"] = "win" };
        await client.Call(GameApi.UpdateSoloGameResult.With(game));
        return await UserServices.Create(
            client, users, new GameCatalogManager(client, new MediaAssetManager(Path.Combine(folder, "media"), web)), folder, default);
    }
}
