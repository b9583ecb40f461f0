using System.Numerics;
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Table.Seats;

/// <summary>Places the seats on the table, each beside the region with its player's hand.</summary>
public sealed class PlayerUIProvider : Component
{
    /// <summary>
    /// Each seat's corner, its place in the window, and the angle at which its ring of buttons begins, so that they don't cover the player's cards.
    /// </summary>
    private static readonly Dictionary<string, (AnchorPos Corner, Vector2 Anchor, Vector2 Offset, float RingStart)> Places = new()
    {
        ["hand_self"] = (AnchorPos.BottomLeft, Align.LowerLeft, new(112, 122), 67.5f),
        ["hand_left"] = (AnchorPos.TopLeft, Align.Left, new(162, 118), 22.5f),
        ["hand_top"] = (AnchorPos.TopLeft, Align.Upper, new(-256, -56), -67.5f),
        ["hand_right"] = (AnchorPos.TopRight, Align.Right, new(-162, 118), 157.5f),
    };

    /// <param name="playerId">The player's id.</param>
    /// <param name="name">The player's name, or "You".</param>
    /// <param name="player">The player's avatar, colour and user hash.</param>
    /// <param name="image">The player's picture.</param>
    /// <param name="handRegionId">The region with the player's hand.</param>
    public PlayerUI Create(uint playerId, string name, AvatarData player, PublicProfileAvatar image, string handRegionId)
    {
        if (!Places.TryGetValue(handRegionId, out var place))
            throw new KeyNotFoundException($"The table has no seat at the region \"{handRegionId}\".");

        var seat = new SceneObject(handRegionId, Object) { AnchorMin = place.Anchor, AnchorMax = place.Anchor, Offset = place.Offset }
            .Add(new PlayerUI());
        seat.SetData(place.Corner, playerId, player.UserHash);
        seat.SetPlayerPosition(player.Position);
        seat.SetProfileImage(image);
        seat.SetProfileName(name);
        seat.RadialMenu.StartAngle = place.RingStart;
        return seat;
    }
}
