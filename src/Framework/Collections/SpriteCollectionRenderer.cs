namespace Tavorin.Nimbrel.Collections;

/// <summary>Shows one of several pictures, picked at random when the object is made.</summary>
public sealed class SpriteCollectionRenderer(IReadOnlyCollection<Picture> pictures) : Component
{
    protected override void Created()
    {
        if (pictures.Count > 0)
            Object.GetOrAdd<Image>().Picture = pictures.GetRandom();
    }
}
