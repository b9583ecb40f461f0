using System.Globalization;
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Hearts;
using Tavorin.Zorvik.Table.Boards;

namespace Tavorin.Zorvik.Table.Hearts;

/// <summary>The table of Hearts. It asks for three cards to pass, and then for cards to play.</summary>
public sealed class HeartsView(TableSetup<HeartsData> game) : SeatedGameView<HeartsData>(game)
{
    private const string Texts = "view.maingame.hearts.";

    private readonly AskBoolDialog askBool = new();
    private readonly HeartsScoreboard scores = new(game.Players);

    public override string DisplayName => "HeartsView";

    protected override GameLength Length => HeartsDefinition.GetLength(Game.Rules);

    /// <summary>The goal also says that the fewest points win, which new players don't expect.</summary>
    protected override string Goal => (Texts + "goal").LocaliseAndFormat(base.Goal);

    protected override HeartsCardVisualizer Cards { get; } = new(game);

    protected override (ScorePanel Round, ScorePanel Final) Boards => (scores.Boards.Round, scores.Boards.Final);

    protected override Task<HeartsData> AskMove(HeartsData data, CancellationToken ct) =>
        data.Phase == HeartsPhase.PassCards ? ChooseCardsToPass(data, ct) : Cards.AskCard(ct);

    /// <summary>Keeps the cards that the player has chosen, and adds automatic ones only for those that are missing.</summary>
    protected override HeartsData FinishMove(HeartsData automatic) => automatic.Phase != HeartsPhase.PassCards
        ? automatic
        : HeartsPassing.Pass.Apply(
            Data, Local, [.. automatic.ToPassCards[Local].Except(Data.ToPassCards[Local]).Take(Data.CardsToPass(Local))]);

    protected override SceneObject Build()
    {
        AddQuestion(askBool);
        return base.Build();
    }

    /// <summary>While cards are passed, their places are shown instead of the emblem.</summary>
    protected override CardSuit GetEmblem(HeartsData data) => data.Phase == HeartsPhase.PassCards ? CardSuit.DEFAULT : CardSuit.Hearts;

    protected override string GetHint(HeartsData data) => data.Phase switch
    {
        HeartsPhase.PassCards when data.HasLockedIn(Local) => (Texts + "select_cards_other").Localise(),
        HeartsPhase.PassCards when data.CardsToPass(Local) is > 0 and var missing =>
            NameHint(Texts + "select_cards_new", data.GetPlayerToPassTo(Local), missing),
        HeartsPhase.Play when data.InTurnId == Local && data.GetCardChoice(Local).Rule == CardRule.TwoOfClubsFirst =>
            (Texts + "play_first_card").Localise(),
        HeartsPhase.Play when data.InTurnId == Local => TurnHint(Texts + "play_card", data),
        HeartsPhase.Play when data.IsTrickFull => TrickHint(data.AwardTrick()),
        HeartsPhase.Play when data.InTurnId != GameData.NoPlayer => NameHint(Texts + "it_is_opponent_turn", data.InTurnId),
        _ => "",
    };

    protected override uint GetCountedPlayer(HeartsData data) =>
        data.Phase == HeartsPhase.PassCards ? Local : base.GetCountedPlayer(data);

    protected override IEnumerable<(int Points, string Note)> GetPoints(HeartsData data) =>
        Players.LocalFirst.Select(player => (data.RoundScore[player], ""));

    /// <summary>The total, and the points of the current round. After the round, these are part of the total.</summary>
    protected override string GetSeatText(HeartsData data, uint player) =>
        "view.maingame.seat.points".LocaliseCount(data.RoundScore[player])
        + (data.Stage == RoundStage.End || data.TrickScore[player] == 0
            ? ""
            : string.Create(CultureInfo.InvariantCulture, $" (+{data.TrickScore[player]})"));

    protected override void ShowScores(HeartsData data) => scores.Update(data.PlayedRounds, data.RoundScore, data.GetScorePositions());

    protected override string GetFlair() =>
        Data.PlayerThatShotMoon == GameData.NoPlayer
            ? ""
            : (Texts + "exclamation.shoot_moon").LocaliseAndFormat(Players.MarkedName(Data.PlayerThatShotMoon));

    /// <summary>Lets the player choose cards and take them back, until the player confirms three.</summary>
    private async Task<HeartsData> ChooseCardsToPass(HeartsData data, CancellationToken ct)
    {
        var question = new AskBoolDialog.SingleButtonData(
            NameHint(Texts + "pass_cards", data.GetPlayerToPassTo(Local)), (Texts + "pass_cards.button").Localise(), Players.ColorOf(Local));
        while (!data.HasLockedIn(Local))
        {
            var choice = AsyncFlow.Together<HeartsData>().Add(Cards.AskPassCard);
            if (data.CanLockInPassCards(Local))
                choice.Add(cancelled => askBool.Ask(question, cancelled), () => data.LockIn(Local));
            data = await choice.AwaitAny(ct);
            PushGame(data);
        }
        return data;
    }
}
