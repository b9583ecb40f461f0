using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Engine.Gallery;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.App.Managers;
using Tavorin.Zorvik.App.Store;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Client.Development;

namespace Tavorin.Zorvik.Client.Gallery;

/// <summary>The pages behind the developers' page, for a new guest of a backend within the gallery.</summary>
internal sealed class DeveloperPages : IGalleryPages
{
    private static readonly string[] Names = ["Odette", "Marlowe", "You", "Ingrid", "Tariq", "Agnes", "Fergus", "Priya"];

    public IEnumerable<GalleryPage> Pages =>
    [
        new("develop/progress", async root =>
        {
            await SignUp();
            ProgressPage.Show(default).Forget();
            await Clock.FrameDelay(0.5);
            root.FindNamed("collect-8")!.Get<Button>()!.Click();
        }),
        new("develop/rankings", async _ =>
        {
            await SignUp();
            var view = await ViewController.Instance!.Open(() => new ProgressView(DI.Get<Wallet>()), default);
            view.ShowGoals([.. await DI.Get<EventManager>().GetAchievements(DI.Get<UserManager>().UserProfile!.UserId, default)]);
            List<GameRatingDTO> scores = [.. Names.Select((name, i) => new GameRatingDTO
            {
                Rating = 1480 - (i * 35),
                Ranking = i + 1,
                UserProfilePublic = new() { UserId = i, DisplayName = name },
            })];
            foreach (var game in DI.Get<GameCatalogManager>().GameList)
                view.AddBoard(new() { Game = new() { Title = game.Title }, SeasonName = "Opening Season", Scores = scores }, own: scores[2]);
        }),
    ];

    /// <summary>Whoever it is has won a game of Hearts already.</summary>
    private static async Task SignUp()
    {
        var backend = new SampleBackend();
        var somebody = await backend.SignUp("Rowan");
        var game = await somebody.Call(GameApi.CreateSoloGameResult.With(new() { GameId = 12 }));
        backend.Time.Advance(600);
        game.Data = new() { ["GameEndingMethod"] = "finished", ["GameEndingState"] = "win" };
        await somebody.Call(GameApi.UpdateSoloGameResult.With(game));
        await backend.Start(somebody);
    }
}
