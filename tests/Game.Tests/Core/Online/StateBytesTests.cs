/*
 * Pins down the exact bytes of one state for each game, as the server writes them and a device
 * reads them. StateOf builds a state whose fields hold different values, and ThereAndBack first
 * checks that no field was forgotten, then sends the state through both ends of the format and
 * compares the bytes with the table. A changed order or width of a field shows up as a different
 * string, even where both ends still agree with each other.
 */
using System.Collections.Immutable;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Euchre;
using Tavorin.Zorvik.Game.GinRummy;
using Tavorin.Zorvik.Game.Hearts;
using Tavorin.Zorvik.Game.Solitaire;
using Tavorin.Zorvik.Game.Spades;

namespace Tavorin.Zorvik.Game.Tests.Core.Online;

/// <summary>
/// What other versions of the app and the server send and expect. The states here have one player, one card, and another number in each field,
/// so that no two fields can change places.
/// </summary>
public class StateBytesTests
{
    /// <summary>
    /// The same 1 also appears as the count of each list with one entry, so "1... 1... 14..." is a
    /// seat table with one entry: the count, player 1, and the value 14.
    /// </summary>
    private const uint Player = 1;

    /// <summary>
    /// In the table this card reads "....  2 1 3 4 5...": four bytes for the 0, then the region,
    /// IsKnown, 3 and 4 for face and suit, and four bytes for LastPlayedOrder.
    /// </summary>
    private static readonly Card Card =
        new(0) { Region = 2, IsKnown = true, Face = CardFace.Three, Suit = CardSuit.Spades, LastPlayedOrder = 5 };

    /// <summary>The bytes of each state. A dot is a zero.</summary>
    private static readonly Dictionary<GameMode, string> Bytes = new()
    {
        [GameMode.Spades] =
            "6 1... 1... 1....... 2 1 3 4 5... 1... 15... 16... 17... 18... 19... 4 6... 8... 7... 11... 1... 1... 14... 1... 1... 12... 1... 1... 13... 1... 1....... 1 1... 1...... 64 1... 1...... 63",
        [GameMode.Hearts] =
            "3 1... 1... 1....... 2 1 3 4 5... 4 6... 8... 7... 11... 1... 1... 2... 15... 16... 1... 1... 1 1... 1... 12... 1... 1... 13... 1... 1... 14.... 17... 1... 1...... 64 1... 1...... 63",
        [GameMode.Euchre] =
            "2 1... 1... 6... 1....... 2 1 3 4 5... 8... 1 3 15... 1 1. 16... 1 11... 7... 8 1... 1... 12... 1... 1... 13... 1... 1... 14... 3 1... 1...... 64 1... 1...... 63",
        [GameMode.GinRummy] =
            "4 1... 1... 1....... 2 1 3 4 5... 6... 8... 7 7... 11... 12... 13... 14... 1 15... 1... 1... 1... 1....... 2 1 3 4 5... 1... 1... 16... 17... 1... 1...... 64 1... 1...... 63 | 5 18... 19... 1... 1....... 2 1 3 4 5........... 1....... 2 1 3 4 5........... 20... 21... 2 22...",
        [GameMode.Solitaire] =
            "7 1... 1... 255 255 255 127 11....... 2 1 3 4 5... 2. 1. 1... 6 12... 13 14 1... 5 15... 16... 17... 1.",
    };

    /// <summary>
    /// Runs for each game in AllGames, so a new game there needs a case in StateOf and an entry in
    /// Bytes.
    /// </summary>
    [Theory]
    [ClassData(typeof(AllGames))]
    public void Every_field_stays_where_other_versions_look_for_it(GameMode game) => Games.Of(game).Accept(new ThereAndBack(StateOf(game)));

    /// <summary>
    /// Builds the state in two steps: the switch sets what belongs to one game, with numbers from
    /// 11 up, and the end sets what all games share, with smaller numbers. A number in the bytes
    /// therefore leads back to its field. In Spades, "6... 8... 7... 11..." is the dealer, the
    /// played rounds, the player in turn and the trick winner.
    /// </summary>
    private static GameData StateOf(GameMode game)
    {
        var deck = new Deck([Card]);
        GameData state = game switch
        {
            GameMode.Spades => new SpadesData([Player], deck)
            {
                Phase = SpadesPhase.AwardTrick,
                TrickWinner = 11,
                PlayedCards = Seat(12),
                TrickScore = Seat(13),
                Bids = Seat(14),
                IsSpadesBroken = true,
                PlayerRoundResults = [new(15, 16, 17, 18, 19)],
            },
            GameMode.Hearts => new HeartsData([Player], deck)
            {
                Phase = HeartsPhase.PassCards,
                TrickWinner = 11,
                PlayedCards = Seat(12),
                TrickScore = Seat(13),
                RoundScore = Seat(14),
                ToPassCards = Seat<ImmutableArray<int>>([15, 16]),
                PassCardsLockedIn = Seat(true),
                PlayerThatShotMoon = 17,
            },
            GameMode.Euchre => new EuchreData([Player], deck)
            {
                Phase = EuchrePhase.PlayCard,
                TrickWinner = 11,
                PlayedCards = Seat(12),
                TrickScore = Seat(13),
                RoundScore = Seat(14),
                Trump = new(CardSuit.Hearts, 15),
                Alone = new(true, false, 16),
                LatestRoundInfo = RoundResultInfo.Euchred,
            },
            GameMode.GinRummy => new GinRummyData([Player], deck)
            {
                Phase = GinRummyPhase.Knock,
                UpCardDecision = new(11, 12),
                LastPlayed = 13,
                LastDrawnCardId = 14,
                KnockingDecision = new(true, 15),
                RoundScore = Seat(16),
                LastDiscardedCard = 17,
                Melds = Seat<ImmutableArray<Meld>>([new([Card])]),
                ScoreData = new()
                {
                    Attacker = 18,
                    Defender = 19,
                    AttackerMeldsPrePass = [new([Card])],
                    DefenderDeadwoodPrePass = [Card],
                    AttackerScore = 20,
                    DefenderScore = 21,
                    BonusScore = GinRummyBonusScore.BigGin,
                    BonusScoreValue = 22,
                },
            },
            GameMode.Solitaire => new SolitaireData(Player, deck)
            {
                Phase = SolitairePhase.Play,
                HasRequestedPlayerReset = true,
                AttachedToThis = [11],
                MoveHistory = [new(SolitaireMoveType.ResetStock, 12, 13, 14)],
                ScoreData = [new(SolitaireMoveType.FlipStockToTalon, 15, 16)],
                RoundsWithoutPlayedCards = 17,
                HasPlayedThisRound = true,
            },
            _ => throw new NotSupportedException($"{game} needs a state here."),
        };
        // The with expression keeps the runtime type, so the cast to TData in Visit succeeds. As
        // floats in little-endian order, 2 is 0 0 0 64 and 0.5 is 0 0 0 63, which gives the "64"
        // and "63" in the table.
        return state with
        {
            Cards = deck,
            DealerId = 6,
            InTurnId = 7,
            PlayedRounds = 8,
            PlayerTimeLimits = Seat(2f),
            PlayerMoveDuration = Seat(0.5f),
        };
    }

    /// <summary>
    /// A table with the one player and this value.
    /// </summary>
    private static SeatTable<T> Seat<T>(T value) => new([Player], value);

    /// <summary>Sends a state that has a value in each field.</summary>
    private sealed class ThereAndBack(GameData state) : IGameVisitor<bool>
    {
        /// <summary>
        /// The visitor supplies the data type that belongs to the game; the result carries no
        /// meaning.
        /// </summary>
        public bool Visit<TData>(GameDefinition<TData> game)
            where TData : GameData
        {
            // Of flags that follow each other only one is set, to tell them apart.
            var unchanged = WholeState.Fields(state).Intersect(WholeState.Fields(game.NewGame([Player], Clock.NoLimit)));
            // A field that reads the same as in a new game was not given a value in StateOf, and
            // the comparison below could not notice if it were lost. PlayerIds is the exception,
            // since both states have the same player.
            Assert.Equal(["PlayerIds: [1]"], unchanged.Where(field => !field.EndsWith(": false")));

            var (server, device) = (game.CreateFormat([], isOnServer: true), game.CreateFormat([], isOnServer: false));
            var sent = server.Write((TData)state).ToList();
            // A state may take several messages, as in Gin Rummy. The device has to read them in
            // order, and the state comes out of the last one.
            Assert.Equal(WholeState.Fields(state), WholeState.Fields(sent.ConvertAll(device.Read)[^1]!));

            // The bytes 6 1 0 0 0 become "6 1...". A bar separates messages.
            var bytes = string.Join(" | ", sent.Select(message => string.Concat(message.Select(part => part == 0 ? "." : $" {part}")).TrimStart()));
            // A game without an entry gives null here and fails as well, and the text then shows
            // its current bytes.
            Assert.True(bytes == Bytes.GetValueOrDefault(game.Mode), $"The bytes are now \"{bytes}\".");
            return true;
        }
    }
}
