using System.Numerics;
using Tavorin.Nimbrel.UI.Components;

namespace Tavorin.Zorvik.Lobby.Store;

/// <summary>A picture whose shadow falls away from the light of the store.</summary>
internal static class LitPicture
{
    private const float MaxOffset = 7;

    private static readonly Artwork Corners = Shade(radius: 8), Circle = Shade(radius: float.MaxValue);

    /// <param name="artwork">The picture. It has no shadow of its own.</param>
    /// <param name="size">The picture's size.</param>
    /// <param name="light">Without it, the shadow lies below the picture.</param>
    /// <param name="isRound">Whether the shadow is a circle.</param>
    public static SceneObject Make(Artwork artwork, Vector2 size, UILight? light, bool isRound = false)
    {
        var place = new SceneObject("art") { Size = size };
        var shadow = new SceneObject("shadow", place) { Size = size };
        shadow.Add(new Sprite { Artwork = isRound ? Circle : Corners, Growth = StoreCard.LargestScale });
        var cast = shadow.Add(new UiShadow(place) { MaxOffset = MaxOffset, ShadowColor = Color.White });
        if (light is not null)
            cast.SetLightSource(light);
        new SceneObject("picture", place) { Size = size }.Add(new Sprite { Artwork = artwork, Growth = StoreCard.LargestScale });
        return place;
    }

    private static Artwork Shade(float radius) =>
        Artwork.Of(new Box { Fill = Color.Clear, Radius = radius, Shadow = new(Blur: 8, Drop: 0, Color.Black.Fade(0.5f)) });
}
