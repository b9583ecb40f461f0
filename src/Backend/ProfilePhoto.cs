namespace Tavorin.Zorvik.Backend;

/// <summary>How large profile photos are. Apps show them small, and hold those of many friends at once.</summary>
public static class ProfilePhoto
{
    /// <summary>The most pixels on the sides of a photo that the app sends.</summary>
    public const int ShorterSide = 512, LongerSide = 2048;

    /// <summary>The most pixels of any photo. The server takes no larger one, and the app shows none: a small file can hold a huge picture.</summary>
    public const int MostPixels = 2 * ShorterSide * LongerSide;
}
