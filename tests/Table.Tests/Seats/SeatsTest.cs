/*
 * Builds the seats that the tests of this folder share. Sit creates four players with their
 * pictures and has PlayerUICreator place them on a table in the scene; the result maps player ids
 * to seats. Without an OnlineSeats argument the table has no online services.
 */
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Core.Chat;
using Tavorin.Zorvik.Table.Chat;
using Tavorin.Zorvik.Table.Seats;

namespace Tavorin.Zorvik.Table.Tests.Seats;

/// <summary>A table of four; player 1 sits at this device, and player 4 is a guest.</summary>
public abstract class SeatsTest : LoopTest
{
    /// <summary>
    /// Indexed by player id minus 1, so player 1 sits at hand_self. The argument local doesn't
    /// change this: with local 4, player 4 still sits at hand_right.
    /// </summary>
    private static readonly string[] Regions = ["hand_self", "hand_left", "hand_top", "hand_right"];

    /// <summary>
    /// A static constructor runs once, before the first test object is created, so the content is
    /// registered a single time for the derived classes together.
    /// </summary>
    static SeatsTest() => GameContent.Register();

    protected SeatsTest() => Loop.Scene.Root.Size = new(1280, 720);

    private protected IReadOnlyDictionary<uint, PlayerUI> Sit(OnlineSeats? online = null, uint local = 1)
    {
        var players = Enumerable.Range(1, 4).ToDictionary(
            id => (uint)id, id => new AvatarData($"Player {id}", $"#{id}", IsGuest: id == 4, Position: id));
        var picture = new PublicProfileAvatar(null, new Artwork((_, _) => { }));
        var table = new SceneObject("table", Loop.Scene.Root).Fill().Add(new PlayerUIProvider());
        var content = new PackagedChatContent();
        return new PlayerUICreator(table, content, content).CreatePlayerUi(
            new(local, players, players.Keys.ToDictionary(id => id, _ => picture), new Dictionary<uint, string>()),
            id => Regions[id - 1],
            ChatData.Default,
            online);
    }

    protected static IReadOnlyList<RoundImageButton> ButtonsOf(PlayerUI seat) => [.. seat.RadialMenu.Object.FindAll<RoundImageButton>()];
}
