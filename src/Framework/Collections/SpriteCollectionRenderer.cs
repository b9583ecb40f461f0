namespace Tavorin.Nimbrel.Collections;

/// <summary>Shows one picture of several, chosen anew for every object that is made; none when there is none to choose.</summary>
public sealed class SpriteCollectionRenderer(IReadOnlyCollection<Picture> pictures) : Component
{
    protected override void Created()
    {
        if (pictures.Count > 0)
            Object.GetOrAdd<Image>().Picture = pictures.GetRandom();
    }
}
