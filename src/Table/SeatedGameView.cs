using System.Numerics;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Cards.Art;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Table.Boards;
using Tavorin.Zorvik.Table.Seats;
using Tavorin.Zorvik.Table.Widgets;

namespace Tavorin.Zorvik.Table;

/// <summary>
/// A table for several players. It shows who they are, whose turn it is and how much time is left, and tells the player what to do.
/// </summary>
public abstract class SeatedGameView<TData>(TableSetup<TData> game) : GameView<TData>(game)
    where TData : GameData
{
    private readonly HintBar hintBar = new();
    private readonly TableEmblem emblem = new();
    private readonly PlayerUIProvider playerUIProvider = new();
    private IReadOnlyDictionary<uint, PlayerUI> playersUi = new Dictionary<uint, PlayerUI>();
    private uint counted = GameData.NoPlayer;

    /// <summary>All bars that show the time left: on the hint, on a question and on the board.</summary>
    private List<CountdownBar> Times => field ??= [.. Object.FindAll<CountdownBar>()];

    private ScorePlate Plate => field ??= new ScorePlate(Sides);

    protected TablePlayers Players => Game.Players;

    protected uint Local => Game.Players.Local;

    /// <summary>The points or rounds that the game is played to.</summary>
    protected abstract GameLength Length { get; }

    /// <summary>The game's goal as a text.</summary>
    protected virtual string Goal => Game.IsPublic
        ? "view.maingame.scoreboard.label.score_goal_public".LocaliseCount(Length.MaxRounds)
        : "view.maingame.scoreboard.label.score_goal_private".LocaliseAndFormat(Length.MaxScore);

    /// <summary>The suit that is drawn on the cloth. With the default value, none is drawn.</summary>
    protected abstract CardSuit GetEmblem(TData data);

    /// <summary>The names and colours of the sides, for the score in the corner. Each player is a side, unless the game has teams.</summary>
    protected virtual IReadOnlyList<(string Name, Color[] Colors)> Sides =>
        [.. Players.LocalFirst.Select(player => (Players.YouOrName(player), new[] { Players.ColorOf(player) }))];

    /// <summary>The points of each side, with a short note.</summary>
    protected abstract IEnumerable<(int Points, string Note)> GetPoints(TData data);

    /// <summary>The name of the region with a player's hand, beside which the seat is placed.</summary>
    protected virtual string GetHandRegion(uint player) => TableOfFour.HandOf(Game.Start.SeatOf(player), Game.Start.SeatOf(Local));

    /// <summary>The text of the hint in the middle of the table; empty for none.</summary>
    protected abstract string GetHint(TData data);

    /// <summary>The player whose time is running; <see cref="GameData.NoPlayer"/> for none.</summary>
    protected virtual uint GetCountedPlayer(TData data) => data.Stage == RoundStage.End ? Local : data.InTurnId;

    /// <summary>The line below a player's name.</summary>
    protected abstract string GetSeatText(TData data, uint player);

    /// <summary>Whether a player is the dealer, and which suit the player has made trump, if any.</summary>
    protected virtual (bool IsDealer, CardSuit Trump) GetRoles(TData data, uint player) => default;

    /// <summary>Whether the seats keep showing the texts and roles of the state before.</summary>
    protected virtual bool KeepsSeatTexts(TData data) => false;

    /// <summary>The colours of a player's plate: 0 for the local player's team, 1 for the other one, and -1 for none.</summary>
    protected virtual int GetTeamColors(uint player) => -1;

    /// <summary>Fills in the boards.</summary>
    protected abstract void ShowScores(TData data);

    protected override void Show(TData data)
    {
        if (data.Stage is RoundStage.Beginning or RoundStage.Deal && Scoreboard.IsShowingEndRoundMenu)
            Scoreboard.Close().Forget();
        // If several players choose at the same time, the countdown goes on for those who are still choosing.
        if (GetCountedPlayer(data) is var next && next != counted)
            CountDown(next == GameData.NoPlayer ? Clock.NoLimit : data.GetTimeLimit(next), next);
        emblem.Show(GetEmblem(data));
        TellHint(data);
        foreach (var (player, seat) in playersUi)
        {
            if (!KeepsSeatTexts(data))
            {
                seat.SetScoreText(GetSeatText(data, player));
                var (isDealer, trump) = GetRoles(data, player);
                seat.SetRoles(isDealer, trump);
            }
            if (data.InTurnId == player)
                seat.StartPulsing();
            else
                seat.EndPulsing();
        }
        var isOver = data.Stage == RoundStage.End;
        Plate.Show(isOver ? data.PlayedRounds : data.PlayedRounds + 1, GetPoints(data));
        if (isOver)
            ShowScores(data);
    }

    /// <summary>A text that names a player. After the other arguments, it has places for the player's colour and name.</summary>
    protected string NameHint(string key, uint player, params object[] first) =>
        HintBar.FormatWithNameAndColor(key, Players.YouOrName(player), Players.ColorOf(player), first);

    /// <summary>Tells that it is the player's turn, and which suit has to be followed.</summary>
    protected string TurnHint(string key, TrickGameData data) => data.GetPlayerHand(Local).Exists(card => data.SuitOf(card) == data.LedSuit)
        ? "view.maingame.follow_suit".LocaliseAndFormat(key.Localise(), $"view.maingame.suit.{data.LedSuit}".Localise())
        : key.Localise();

    /// <summary>Tells who takes the trick that lies on the table.</summary>
    /// <param name="next">The state after the trick.</param>
    protected string TrickHint(TrickGameData next) => next.TrickWinner == Local
        ? "view.maingame.takes_trick.you".Localise()
        : NameHint("view.maingame.takes_trick", next.TrickWinner);

    /// <summary>Puts a question of the game on the table. Until it is asked, it is hidden. Then it takes the place of the hint.</summary>
    /// <param name="question">The question.</param>
    /// <param name="y">Its height above the place where cards are played.</param>
    protected void AddQuestion(QuestionPanel question, float y = -156)
    {
        QuestionLayer.With(Above(y, new SceneObject("question").Add(question)));
        question.HideInstant();
    }

    /// <summary>The place of a player's picture in the world.</summary>
    protected Vector2 PlaceOf(uint player) => playersUi[player].Object.WorldPosition;

    protected override void ScoreShown(float seconds) => CountDown(seconds, Local);

    protected override SceneObject Build()
    {
        var page = base.Build();
        OnPauseChanged += paused => Times.ForEach(time => time.PauseCountdown(paused));
        Seats.Add(playerUIProvider);
        Front.With(new SceneObject("score").At(Align.UpperRight, -28, -26).Add(Plate));
        Scoreboard.Goal = Plate.Goal.Text = Goal;
        // The hint and the emblem lie below the cards.
        page.With(Above(-173, new SceneObject("hint").Add(hintBar)), Above(0, new SceneObject("emblem").Add(emblem)));
        hintBar.Object.MoveToBack();
        emblem.Object.MoveToBack();
        return page;
    }

    protected override void Created()
    {
        base.Created();
        playersUi = new PlayerUICreator(playerUIProvider, Game.ChatContent.Emotes, Game.ChatContent.Phrases).CreatePlayerUi(
            Players, GetHandRegion, Game.Chat, Game.Online);
        foreach (var (player, seat) in playersUi)
        {
            seat.SetTeamColors(GetTeamColors(player));
            seat.RadialMenu.OnShow += () => IsRingOpen = true;
            seat.RadialMenu.OnHide += () => IsRingOpen = false;
        }
        if (Game.Profiles is { } profiles)
        {
            Seats.Add(profiles).Sit(playersUi);
            // It would hide that the game is paused, or that it goes on.
            OnPauseChanged += _ => profiles.Close();
        }
        Show(Data);
        hintBar.SetText("view.maingame.general.waiting_to_connect".Localise());
        hintBar.Show();
        Game.Online?.Status.OnAnyAfk += PlayerAfk;
    }

    protected override void Destroyed() => Game.Online?.Status.OnAnyAfk -= PlayerAfk;

    protected override void ConnectionChanged()
    {
        playersUi[Local].ShowCutOff(IsCutOff);
        TellTrouble();
    }

    /// <summary>Places a part at a height above the place where cards are played.</summary>
    private static SceneObject Above(float y, IScenePart part)
    {
        part.Object.AnchorMin = part.Object.AnchorMax = new Vector2(0.5f, TableCloths.Middle);
        part.Object.Offset = new Vector2(0, y);
        return part.Object;
    }

    /// <summary>The seats got this event first, so they already know who is away.</summary>
    private void PlayerAfk(bool isAfk, uint player, int count) => TellTrouble();

    private void TellTrouble()
    {
        Trouble = IsCutOff
            ? "view.maingame.cut_off".Localise()
            : string.Join('\n', playersUi.Where(seat => seat.Value.IsAway).Select(seat => TellAway(seat.Key)));
        TellHint(Data);
    }

    private string TellAway(uint player) => NameHint("view.maingame.lost_connection", player);

    /// <summary>Shows the hint. Between two turns there is no new one, so the old hint stays.</summary>
    private void TellHint(TData data)
    {
        var hint = IsCutOff ? "view.maingame.cut_off".Localise()
            : data.InTurnId != Local && playersUi.GetValueOrDefault(data.InTurnId) is { IsAway: true } ? TellAway(data.InTurnId)
            : GetHint(data);
        if (hint.Length > 0)
        {
            hintBar.SetText(hint);
            hintBar.Show();
        }
        else if (GetCountedPlayer(data) == GameData.NoPlayer && data.Stage != RoundStage.End)
        {
            hintBar.Wait();
        }
        else
        {
            hintBar.Hide();
        }
    }

    private void CountDown(float seconds, uint player)
    {
        counted = player;
        // A player without a time limit needs no bar.
        if (seconds >= Clock.NoLimit)
            Times.ForEach(time => time.CancelCountdown());
        else
            Times.ForEach(time => time.StartCountdown(seconds, Players.ColorOf(player)));
        Times.ForEach(time => time.PauseCountdown(IsPaused));
    }
}
