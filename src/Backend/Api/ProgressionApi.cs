/*
 * Describes the requests for event goals, their progress and their rewards, which ApiClient sends
 * when a caller passes them to it.
 */
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;

namespace Tavorin.Zorvik.Backend.Api;

/// <summary>Goals and their rewards.</summary>
public static class ProgressionApi
{
    private static readonly Routes Routes = new(nameof(ProgressionApi));

    /// <summary>
    /// Both ids are of type long, so the compiler doesn't notice if they are swapped. They go in
    /// the order of the path: With(5, 42, body) claims the reward of goal 5 for user 42.
    /// </summary>
    public static readonly Operation<long, long, ClaimUserEventRewardParamsDTO, Nothing> ClaimUserEventReward =
        Routes.Put("/progression/rewards/event-goal/{eventGoalId}/users/{userId}/claim");
    public static readonly Operation<long, long, Nothing> FlagUserEventRewardAsSeen =
        Routes.Put("/progression/rewards/event-goal/{eventGoalId}/users/{userId}/flagAsSeen");
    public static readonly Operation<long, long, EventGoalProgressDTO> GetEventGoalAndProgress =
        Routes.Get("/progression/event-goal/{eventGoalId}/users/{userId}");
    public static readonly Operation<long, List<EventGoalProgressDTO>> GetEventGoalsAndProgress =
        Routes.Get("/progression/event-goal-progress/users/{userId}");
    public static readonly Operation<ProgressionEventDTO?, Nothing> SendProgressionEvent =
        Routes.Post("/progression/event") with { BodyIsOptional = true };
}
