namespace Tavorin.Nimbrel.Util;

public static class ImageExtensions
{
    /// <summary>How many times wider than high a picture is; 1 for no picture.</summary>
    public static float AspectRatio(this Picture? picture) => picture is null ? 1 : (float)picture.Width / picture.Height;
}
