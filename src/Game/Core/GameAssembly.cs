using QorvCommons.Async.Runtime.Flow;

namespace Tavorin.Zorvik.Game.Core;

public static class GameAssembly
{
    /// <summary>
    /// Makes the seats one after the other, then the flow, and joins them. Everything is released when the flow ends, or at
    /// once if the game cannot be put together.
    /// </summary>
    /// <param name="seats">Makes one seat each; a person's seat opens its table here.</param>
    /// <param name="flow">Makes the flow, when all seats exist.</param>
    /// <param name="finish">What has to happen before the game may start, such as every device saying hello.</param>
    /// <param name="ct">Ends the assembly.</param>
    public static async Task<GameFlow<TData>> Assemble<TData>(
        IEnumerable<Select<Seat<TData>>> seats, Func<GameFlow<TData>> flow, CancellationToken ct, Select? finish = null)
        where TData : GameData
    {
        var made = new List<Seat<TData>>();
        Action cleanup = () => new GameSeats<TData>(made).Cleanup();
        try
        {
            foreach (var make in seats)
                made.Add(await make(ct));

            var game = flow();
            game.Seats = new GameSeats<TData>(made);
            cleanup = game.Cleanup;
            game.OnQuit += cleanup;
            game.Seats.Connect(game);
            if (finish is not null)
                await finish(ct);
            return game;
        }
        catch
        {
            try
            {
                cleanup();
            }
            catch (Exception error)
            {
                // A game that is half built often fails to clean up, too. The caller gets the first error, which says why.
                Log.Exception(error, "A game that could not be put together was not wholly released");
            }
            throw;
        }
    }
}
