/*
 * Checks the tools that start a match without the usual server: the match data for a device
 * without a screen, the match id made from typed text, the chat choices read from the form, and
 * the list that hands out ids. Only the test of the chat choices puts elements into the scene and
 * taps them; the others call their method and compare the result.
 */
using Tavorin.Nimbrel.UI;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Game;
using Tavorin.Zorvik.Net.Rooms;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Development.Tests;

public class ToolTests : LoopTest
{
    /// <summary>The code of each game, its seats, and the players who are known before the match. An unknown code stands for Hearts.</summary>
    public static TheoryData<string, GameMode, int, int> Matches =>
        [.. Games.All.Select(game => (game.Code, game.Mode, game.Players, game.Players == 1 ? 1 : 0)), ("BRIDGE", GameMode.Hearts, 4, 0)];

    [Theory]
    [MemberData(nameof(Matches))]
    public void A_device_without_a_screen_can_join_any_game(string code, GameMode mode, int seats, int known)
    {
        var match = MarketplaceMockServerProxy.GetHeadlessClientData(code, "10.0.0.5", "042", "7779", "31", "7", "Ada");
        Assert.Equal((mode, seats, known), (match.GameMode, match.RoomData.MaxClientsInRoom, match.AvatarDatas.Count));
        // The typed "042" ends up as the last three digits of the match id, while port and room
        // arrive as text and come out as numbers.
        Assert.Equal(("10.0.0.5", 7779, 31L, "00000000-0000-0000-0000-000000000042"),
            (match.RoomData.NetworkAddress, match.RoomData.Port, match.RoomData.RoomID, $"{match.MatchID}"));
    }

    /// <summary>
    /// Text of another length, here two characters or none, isn't padded but replaced by 001.
    /// </summary>
    [Theory]
    [InlineData("042", "042")]
    [InlineData("42", "001")]
    [InlineData("", "001")]
    public void Three_characters_tell_matches_apart(string typed, string end) =>
        Assert.Equal($"00000000-0000-0000-0000-000000000{end}", MockInputMatch.ToMatchID(typed));

    /// <summary>
    /// Offline the first seat counts, whatever its role. Online it is the seat with the role You,
    /// here the second.
    /// </summary>
    [Theory]
    [InlineData(true, 0)]
    [InlineData(false, 1)]
    public void A_player_can_say_what_was_chosen_for_the_seat_of_this_device(bool isOffline, int seat)
    {
        MockInputUI[] seats = [MockInputUI.Make(0), MockInputUI.Make(1)];
        var (game, match) = (MockInputGameMode.Make(), MockInputMatch.Make());
        // The elements must be in the scene and laid out by a step before a tap can hit them.
        Row().Filling().With([.. seats, game, match]).Parent = Loop.Scene.Root;
        Loop.Step(0.1);
        game.Mode = GameMode.GinRummy;
        (seats[0].Role, seats[1].Role) = (SeatRole.Friend, SeatRole.You);

        // Both toggles start switched on, so a tap takes the emote and the phrase out. If the
        // wrong seat were read, both would still be in the lists below.
        foreach (var id in new[] { "emote_heart", "Hello_Phrase" })
            Loop.Pointer.Tap(seats[seat].Object.FindNamed(id)!.Get<Toggle>()!);

        var said = new MarketplaceMockServerProxy(seats, game, match).GetConnectionData(isOffline, Items.DefaultCosmetics).ChatData;
        Assert.Equal(["emote_angry", "emote_grimace", "emote_stuck_out_tongue", "emote_thumbs_up"], said.EmoteIds);
        Assert.Equal(["Thank_Phrase", "WP_Phrase", "Oops_Phrase"], said.PhraseIds);
    }

    /// <summary>
    /// After "c" the list doesn't start over with "a b c" but stays at "a".
    /// </summary>
    [Fact]
    public void A_list_that_has_ended_gives_its_first_id_for_ever()
    {
        var ids = new IdList(["a", "b", "c"]);
        Assert.Equal("a b c a a", string.Join(' ', Enumerable.Range(0, 5).Select(_ => ids.Next())));
    }
}
