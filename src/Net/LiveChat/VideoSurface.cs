using Tavorin.Nimbrel.Engine.Drawing;

namespace Tavorin.Zorvik.Net.LiveChat;

/// <summary>Shows the newest picture of a user's camera, cut to a circle.</summary>
internal sealed class VideoSurface : Component
{
    private readonly Image image = new() { Fit = ImageFit.Cover, Radius = float.PositiveInfinity };

    /// <summary>Takes the picture, and disposes of the one before. Null shows none.</summary>
    public void Show(Picture? picture)
    {
        var old = image.Picture;
        image.Picture = picture;
        old?.Dispose();
    }

    protected override void Created() => Object.Add(image);

    protected override void Destroyed() => Show(null);
}
