using Tavorin.Nimbrel.UI.Components;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Store;

/// <summary>An avatar in the store, with a tick if the user owns it.</summary>
internal static class AvatarPicture
{
    public static SceneObject Make(Artwork face, bool owned, float size, UILight? light)
    {
        var picture = LitPicture.Make(face, new(size), light, isRound: true);
        if (!owned)
            return picture;
        var mark = new SceneObject("owned") { Size = new(size * 0.3f) };
        mark.Add(new Box { Fill = Theme.Agree, Radius = size });
        return picture.With(mark.At(Align.LowerRight).With(Icon(Icons.Check, size: size * 0.2f).Centred()));
    }
}
