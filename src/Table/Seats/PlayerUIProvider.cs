using System.Numerics;
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Table.Seats;

/// <summary>Puts seats on the table, each beside the region in which its player's hand lies.</summary>
public sealed class PlayerUIProvider : Component
{
    /// <summary>The corner, the place in the window, and where the ring of buttons begins: toward the table, or away from the own cards.</summary>
    private static readonly Dictionary<string, (AnchorPos Corner, Vector2 Anchor, Vector2 Offset, float RingStart)> Places = new()
    {
        ["hand_self"] = (AnchorPos.BottomLeft, Align.LowerLeft, new(112, 122), 67.5f),
        ["hand_left"] = (AnchorPos.TopLeft, Align.Left, new(162, 118), 22.5f),
        ["hand_top"] = (AnchorPos.TopLeft, Align.Upper, new(-256, -56), -67.5f),
        ["hand_right"] = (AnchorPos.TopRight, Align.Right, new(-162, 118), 157.5f),
    };

    /// <param name="playerId">Who sits there.</param>
    /// <param name="name">What the local player calls him.</param>
    /// <param name="player">What he looks like.</param>
    /// <param name="image">His picture.</param>
    /// <param name="handRegionId">Where his cards are.</param>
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
