using SkiaSharp;
using Tavorin.Nimbrel.Engine.Drawing;
using Tavorin.Zorvik.Client;

namespace Tavorin.Zorvik.Gallery;

/// <summary>The app's icon in a file for Windows, which shows it wherever it lists the program.</summary>
internal static class IconFile
{
    private const int HeadLength = 6, EntryLength = 16;

    private static readonly int[] Sizes = [16, 20, 24, 32, 40, 48, 64, 256];

    public static void Write(string path)
    {
        const short Reserved = 0, IsIcon = 1, Planes = 1, BitsOfPixel = 32;
        var pictures = Sizes.Select(Draw).ToList();
        var place = HeadLength + (EntryLength * Sizes.Length);

        using var file = new BinaryWriter(File.Create(path));
        file.Write(Reserved);
        file.Write(IsIcon);
        file.Write((short)Sizes.Length);
        foreach (var (size, picture) in Sizes.Zip(pictures))
        {
            // 256 has no room in a byte: it becomes 0, as the format wants it.
            file.Write((byte)size);
            file.Write((byte)size);
            file.Write(Reserved);
            file.Write(Planes);
            file.Write(BitsOfPixel);
            file.Write(picture.Length);
            file.Write(place);
            place += picture.Length;
        }
        pictures.ForEach(file.Write);
    }

    private static byte[] Draw(int size)
    {
        using var picture = Picture.Draw(size, size, canvas => AppIcon.Draw(canvas, SKRect.Create(size, size)));
        return picture.EncodePng();
    }
}
