/*
 * Binds the operations for games, ratings and goals to the classes that carry them out. Game
 * servers alone may report on games; the list of games, the top lists and a user's ratings are
 * open to everybody, and the rest falls to the default, Access.Owner. Under the first two kinds of
 * access, handlers run with a UserId of 0.
 */
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Service.Play;

namespace Tavorin.Zorvik.Service.Handlers;

internal static class GameHandlers
{
    public static void AddTo(HandlerTable table)
    {
        // The app reads the games before a user signs in.
        table.Add(GameApi.GetGamesList, call => Game.All.Select(game => game.Record(call)).ToList(), Access.Everybody);
        table.Add(GameApi.CreateSoloGameResult, SoloResults.Create);
        table.Add(GameApi.UpdateSoloGameResult, SoloResults.End);
        table.Add(GameserverApi.PutGameServer, GameServers.Hear, Access.GameServer);
        table.Add(GameserverApi.EventStartedGame, Reports.Begin, Access.GameServer);
        // A report without a list of users counts as one with an empty list.
        table.Add(GameserverApi.EventPlayersMissing, (call, roomId, missing) =>
            Strangers.GoOnWithout(call, Rooms.Get(call, roomId), missing.UserIds ?? []), Access.GameServer);
        table.Add(GameserverApi.EventEndedGame, Reports.End, Access.GameServer);

        table.Add(LeaderboardApi.GetLeaderboardTopX, (call, gameId) => Ratings.Top(call, Game.Get(gameId)), Access.Everybody);
        table.Add(
            LeaderboardApi.GetLeaderboardUserGameRating,
            (call, gameId, userId) => Ratings.Of(call, Game.Get(gameId), userId), Access.Everybody);
        // The operation's argument types pick the overload of Ratings.Of; the one above takes a
        // Game, so it needs a lambda.
        table.Add(LeaderboardApi.GetLeaderboardUserRating, Ratings.Of, Access.Everybody);
        table.Add(LeaderboardApi.GetUserLeaderboards, Ratings.Boards);

        table.Add(ProgressionApi.GetEventGoalsAndProgress, Goals.Of);
        table.Add(
            ProgressionApi.ClaimUserEventReward, (call, goalId, userId, claim) => Goals.Claim(call, goalId, userId, claim.FlagAsSeen));
        table.Add(ProgressionApi.FlagUserEventRewardAsSeen, Goals.See);
    }
}
