using Dapper;

namespace Tavorin.Zorvik.Service.Play;

/// <summary>The progress of users towards each goal, and their rewards.</summary>
internal static class Goals
{
    /// <summary>Few, because no other request can write while they are paid.</summary>
    private const int MostAtOnce = 500;

    /// <summary>
    /// After each midnight, pays the rewards of the day and the week that are over to all users who have not collected them, a few at a time.
    /// </summary>
    public static void Sweep(Call call)
    {
        var today = Goal.DayOf(call.Now);
        if (call.PaidUntil == today)
            return;
        if (!PayForPast(call))
            call.Afterwards(() => call.PaidUntil = today);
    }

    public static void Count(Call call, long userId, GoalEvent what, string? gameCode = null)
    {
        // The statement below overwrites the last day or week, so that is paid first.
        PayForPast(call, userId);
        foreach (var goal in Goal.All.Where(goal => goal.EventType == what && (goal.GameCode ?? gameCode) == gameCode))
        {
            call.Data.Execute(
                """
                INSERT INTO progress (user_id, goal_id, began_at, value) VALUES (@userId, @Id, @Start, 1)
                ON CONFLICT DO UPDATE SET
                    value = CASE WHEN began_at = @Start THEN value + 1 ELSE 1 END,
                    seen = seen AND began_at = @Start,
                    claimed = claimed AND began_at = @Start,
                    began_at = @Start
                """,
                new { userId, goal.Id, goal.PeriodAt(call.Now).Start });
        }
    }

    /// <summary>Counts a game that the user has finished, and perhaps won.</summary>
    public static void CountGame(Call call, long userId, string gameCode, bool won)
    {
        Count(call, userId, GoalEvent.GameFinished, gameCode);
        if (won)
            Count(call, userId, GoalEvent.GameWon, gameCode);
    }

    public static List<EventGoalProgressDTO> Of(Call call, long userId)
    {
        var progress = call.Data.Query<Progress>("SELECT * FROM progress WHERE user_id = @userId", new { userId })
            .ToDictionary(progress => progress.GoalId);
        return [.. Goal.All.Select(goal => Record(call, goal, progress.GetValueOrDefault(goal.Id)))];
    }

    /// <summary>Pays the reward of a goal that was reached. A second request is no error, but pays nothing.</summary>
    public static void Claim(Call call, long goalId, long userId, bool seen)
    {
        var goal = Goal.All.FirstOrDefault(goal => goal.Id == goalId) ?? throw Refusal.NotFound;
        var reached = new { userId, goalId, goal.Limit, goal.PeriodAt(call.Now).Start, seen };
        const string Reached = "user_id = @userId AND goal_id = @goalId AND value >= @Limit AND began_at = @Start";
        if (call.Data.Execute($"UPDATE progress SET claimed = 1, seen = seen OR @seen WHERE {Reached} AND NOT claimed", reached) > 0)
            Reward(call, goal, userId);
        else if (!call.Data.ExecuteScalar<bool>($"SELECT EXISTS (SELECT 1 FROM progress WHERE {Reached})", reached))
            throw new Refusal("NOT_REACHED", "This goal isn't reached yet.");
    }

    public static void See(Call call, long goalId, long userId) => call.Data.Execute(
        "UPDATE progress SET seen = 1 WHERE user_id = @userId AND goal_id = @goalId", new { userId, goalId });

    /// <summary>Pays rewards of days and weeks that are over. False if there were none.</summary>
    private static bool PayForPast(Call call, long? userId = null)
    {
        var left = MostAtOnce;
        foreach (var goal in Goal.All.Where(goal => goal.Period is not null))
        {
            var users = call.Data.Query<long>(
                $"""
                SELECT user_id FROM progress
                WHERE goal_id = @Id AND began_at <> @Start AND value >= @Limit AND NOT claimed {(userId is null ? "" : "AND user_id = @userId")}
                LIMIT @left
                """,
                new { userId, goal.Id, goal.Limit, goal.PeriodAt(call.Now).Start, left }).AsList();
            if (users.Count == 0)
                continue;
            call.Data.Execute("UPDATE progress SET claimed = 1 WHERE goal_id = @Id AND user_id IN @users", new { goal.Id, users });
            users.ForEach(user => Reward(call, goal, user));
            left -= users.Count;
        }
        return left < MostAtOnce;
    }

    private static void Reward(Call call, Goal goal, long userId) =>
        Store.Note(call, userId, $"got {goal.Coins} coins for goal {goal.Id}", Store.Pay(call, userId, goal.Coins));

    private static EventGoalProgressDTO Record(Call call, Goal goal, Progress? progress)
    {
        var (start, end) = goal.PeriodAt(call.Now);
        // Progress of an earlier day or week no longer counts.
        if (progress?.BeganAt != start)
            progress = null;
        var reached = progress?.Value >= goal.Limit;
        return new EventGoalProgressDTO
        {
            EventGoal = goal.Record,
            EventProgress = progress is null ? null : new EventProgressDTO
            {
                Id = goal.Id,
                UserId = progress.UserId,
                EventGoalId = goal.Id,
                State = reached ? EventGoalProgressionStateDTO.Finished : EventGoalProgressionStateDTO.Inprogress,
                StartDate = Call.Date(start),
                EndDate = Call.Date(end),
                Value = progress.Value,
            },
            Reward = new EventGoalRewardDTO
            {
                Id = goal.Id,
                EventGoalId = goal.Id,
                DiamondReward = goal.Coins,
                IsNew = reached && !progress!.Seen,
                RewardState = progress?.Claimed == true ? RewardStateEnumDTO.Claimed : RewardStateEnumDTO.Unclaimed,
            },
        };
    }

    /// <summary>A row of the table "progress".</summary>
    private sealed class Progress
    {
        public long UserId { get; init; }

        public long GoalId { get; init; }

        public long BeganAt { get; init; }

        public int Value { get; init; }

        public bool Seen { get; init; }

        public bool Claimed { get; init; }
    }
}
