/*
 * Checks pictures from file to screen: encoding and decoding, limits on memory, the orientation of
 * photos, and how a scene draws images, gradients, artwork and materials. Tests of files start
 * from a small drawn picture and read pixels back through Near, which allows for the losses of
 * JPEG. Tests of drawing build a scene in a loop on ManualTime, draw it onto a bitmap with
 * SceneDrawing.Draw without running a frame, and look at single pixels or count the drawing calls.
 */
using SkiaSharp;
using Tavorin.Nimbrel.Engine.Drawing;

namespace Tavorin.Nimbrel.Engine.Tests;

public sealed class PictureTests
{
    /// <summary>
    /// Left half red, right half white, so a picture that comes out mirrored or with swapped colour
    /// channels is noticed.
    /// </summary>
    private static readonly Picture Flag = Picture.Draw(60, 20, canvas =>
    {
        canvas.Clear(SKColors.White);
        canvas.DrawRect(0, 0, 30, 20, new SKPaint { Color = SKColors.Red });
    });

    [Fact]
    public void Pictures_survive_their_files()
    {
        foreach (var file in new[] { Flag.EncodePng(), Flag.EncodeJpeg(95) })
        {
            var read = Picture.Decode(file)!;
            Assert.Equal((60, 20), (read.Width, read.Height));
            Near(SKColors.Red, read, 10, 10);
            Near(SKColors.White, read, 50, 10);
        }
    }

    [Fact]
    public void A_file_that_cannot_be_read_gives_no_picture()
    {
        var jpeg = Flag.EncodeJpeg(95);
        var png = Flag.EncodePng();
        Assert.Null(Picture.Decode([]));
        Assert.Null(Picture.Decode("<html>Not found</html>"u8));
        // A file that breaks off must give null too, not a picture with its lower part missing.
        Assert.Null(Picture.Decode(jpeg.AsSpan(0, jpeg.Length * 3 / 4)));
        Assert.Null(Picture.Decode(png.AsSpan(0, png.Length / 2)));
    }

    [Fact]
    public void A_small_file_cannot_take_all_the_memory()
    {
        // One even colour compresses to almost nothing, yet 48 million pixels have to be unpacked.
        // The size of the file therefore says nothing about the memory it takes.
        using var huge = new SKBitmap(new SKImageInfo(8000, 6000, SKColorType.Gray8));
        using var png = huge.Encode(SKEncodedImageFormat.Png, 100);
        Assert.InRange(png.Size, 0, 200_000);
        Assert.Null(Picture.Decode(png.AsSpan(), shorterSide: 1000));

        // Only a JPEG can be read smaller, at any eighth of its size.
        using var jpeg = huge.Encode(SKEncodedImageFormat.Jpeg, 100);
        Assert.Null(Picture.Decode(jpeg.AsSpan()));
        // The smallest eighth whose shorter side still reaches 1000 is used: 1/8 of 6000 gives
        // 750, which is too small, and 2/8 gives 1500.
        using var photo = Picture.Decode(jpeg.AsSpan(), shorterSide: 1000)!;
        Assert.Equal((2000, 1500), (photo.Width, photo.Height));

        // Reading this one smaller would still take gigabytes, if it were as large as it claims: 40,000 pixels wide and high.
        var claim = Flag.EncodeJpeg(95);
        byte[] size = [0x9C, 0x40, 0x9C, 0x40];
        // In a JPEG's frame header, the marker FF C0 is followed by two bytes of length and one of
        // precision. Height and width come next with two bytes each, so they start five bytes
        // after the marker's beginning.
        size.CopyTo(claim, claim.AsSpan().IndexOf([(byte)0xFF, (byte)0xC0]) + 5);
        Assert.Null(Picture.Decode(claim, shorterSide: 1000));
    }

    /// <summary>
    /// The last two numbers name the corner where the red must end up, with 1 for right and for
    /// bottom. From 5 on the photo lies on its side, so width and height change places.
    /// </summary>
    [Theory]
    [InlineData(1, 60, 20, 0, 0)]
    [InlineData(2, 60, 20, 1, 0)]
    [InlineData(3, 60, 20, 1, 1)]
    [InlineData(4, 60, 20, 0, 1)]
    [InlineData(5, 20, 60, 0, 0)]
    [InlineData(6, 20, 60, 1, 0)]
    [InlineData(7, 20, 60, 1, 1)]
    [InlineData(8, 20, 60, 0, 1)]
    public void A_photo_stands_upright_however_the_camera_was_held(byte orientation, int width, int height, int right, int bottom)
    {
        // An Exif segment with the orientation as its only entry. Its length of 34 includes the
        // two bytes of the length itself and must change with the content.
        byte[] note =
        [
            0xFF, 0xE1, 0, 34, .. "Exif\0\0MM\0*"u8, 0, 0, 0, 8,
            0, 1, 0x01, 0x12, 0, 3, 0, 0, 0, 1, 0, orientation, 0, 0, 0, 0, 0, 0,
        ];
        // The stored picture's corner at the upper left is red.
        var jpeg = Picture.Draw(60, 20, canvas =>
        {
            canvas.Clear(SKColors.White);
            canvas.DrawRect(0, 0, 16, 8, new SKPaint { Color = SKColors.Red });
        }).EncodeJpeg(95);
        // The segment has to follow the two bytes that open each JPEG file.
        var photo = Picture.Decode([.. jpeg[..2], .. note, .. jpeg[2..]])!;
        Assert.Equal((width, height), (photo.Width, photo.Height));
        foreach (var (x, y) in new[] { (0, 0), (1, 0), (0, 1), (1, 1) })
            Near((x, y) == (right, bottom) ? SKColors.Red : SKColors.White, photo, x * (width - 1), y * (height - 1));
    }

    [Fact]
    public void Nothing_is_seen_of_a_picture_that_was_disposed_of()
    {
        using var loop = new GameLoop(new ManualTime());
        using var window = new SKBitmap(10, 10);
        using var canvas = new SKCanvas(window);
        var picture = Picture.Draw(10, 10, canvas => canvas.Clear(SKColors.Red));
        new SceneObject("photo", loop.Scene.Root) { Size = new(20, 20) }.Add(new Image { Picture = picture });
        loop.Scene.Root.Size = new(10, 10);
        SceneDrawing.Draw(loop.Scene, canvas);
        Assert.Equal(SKColors.Red, window.GetPixel(5, 5));
        // Wipes the red of the first drawing, which could otherwise be mistaken for the result of
        // the second.
        canvas.Clear();
        picture.Dispose();
        SceneDrawing.Draw(loop.Scene, canvas);
        Assert.Equal(SKColors.Empty, window.GetPixel(5, 5));
    }

    [Theory]
    [InlineData(FillKind.Downward)]
    [InlineData(FillKind.Rightward)]
    [InlineData(FillKind.Outward)]
    public void A_gradient_ends_in_its_last_colour_even_between_two_pixels(FillKind kind)
    {
        using var loop = new GameLoop(new ManualTime());
        using var window = new SKBitmap(40, 40);
        using var canvas = new SKCanvas(window);
        loop.Scene.Root.Size = new(40, 40);
        // The offset of 0.4 puts the edges of the box between two pixels, where a gradient that
        // repeats or starts over would show its first colour again.
        var box = new SceneObject("box", loop.Scene.Root) { Size = new(30, 30), Offset = new(0.4f, 0.4f) };
        box.Add(new Box { Fill = new(Color.White, new(1, 0, 0), kind) });
        SceneDrawing.Draw(loop.Scene, canvas);
        // Reads one line of pixels through the box along the gradient. From white to red only
        // green and blue fall, so green tells how far the gradient has come.
        var line = Enumerable.Range(0, 40).Select(i => kind == FillKind.Rightward ? window.GetPixel(i, 20) : window.GetPixel(20, i))
            .Where(pixel => pixel.Alpha > 0).Select(pixel => pixel.Green).ToList();
        // An outward gradient starts in the middle, so only the half from there to the edge runs
        // from white to red.
        if (kind == FillKind.Outward)
            line.RemoveRange(0, line.Count / 2);
        // A box of 30 touches at most 31 pixels, and half of them are left for the outward kind.
        // The check also keeps an empty line from passing as sorted.
        Assert.InRange(line.Count, 15, 31);
        Assert.Equal(line.OrderDescending(), line);
    }

    [Fact]
    public void A_card_that_turns_over_keeps_its_picture()
    {
        var drawn = 0;
        using var loop = new GameLoop(new ManualTime());
        using var canvas = new SKCanvas(new SKBitmap(100, 100));
        var card = new SceneObject("card", loop.Scene.Root) { Size = new(50, 70), Rotation = 30 };
        card.Add(new Sprite { Artwork = new Artwork((_, _) => drawn++) });
        // The card gets narrower as if it were turning. Its artwork must be drawn for the first
        // width only and reused for the others, even though the card is also rotated.
        foreach (var width in new[] { 1, 0.6f, 0.1f })
        {
            card.Scale = new(width, 1);
            SceneDrawing.Draw(loop.Scene, canvas);
        }
        Assert.Equal(1, drawn);
    }

    [Fact]
    public void Elements_with_the_same_material_have_values_of_their_own()
    {
        using var loop = new GameLoop(new ManualTime());
        using var bitmap = new SKBitmap(100, 10);
        using var canvas = new SKCanvas(bitmap);
        loop.Scene.Root.Size = new(100, 10);
        // Green to the left of "edge", in the element's own places; the given colour to the right.
        using var material = new Material("""
            uniform float2 size;
            uniform float edge;
            uniform half4 rest;
            half4 main(float2 at) { return at.x / size.x < edge ? half4(0, 1, 0, 1) : rest; }
            """);
        // The elements lie side by side, each 50 wide. The first is green up to its middle at 25
        // and red after it; the second has its edge at 0 and is red throughout. Values kept in the
        // shared material would make both look alike.
        foreach (var (x, edge) in new[] { (25, 0.5f), (75, 0) })
        {
            var picture = new SceneObject("", loop.Scene.Root) { Size = new(50, 10), Position = new(x, 5) }.Add(new MaterialPicture(material));
            MaterialPicture.NumberNamed("edge").Set(picture, edge);
            MaterialPicture.ColorNamed("rest").Set(picture, new Color(1, 0, 0));
        }
        SceneDrawing.Draw(loop.Scene, canvas);
        Assert.Equal([SKColors.Lime, SKColors.Red, SKColors.Red], new[] { 10, 40, 60 }.Select(x => bitmap.GetPixel(x, 5)));
    }

    private static void Near(SKColor expected, Picture picture, int x, int y)
    {
        using var bitmap = SKBitmap.FromImage(picture.Image);
        var actual = bitmap.GetPixel(x, y);
        // The differences of the three colour channels are added up, and alpha is left out. A sum
        // below 20 lets the small errors of JPEG pass, but never red for white, which differ by
        // 510.
        var distance = Math.Abs(expected.Red - actual.Red) + Math.Abs(expected.Green - actual.Green) + Math.Abs(expected.Blue - actual.Blue);
        Assert.True(distance < 20, $"{actual} is not near {expected}.");
    }
}
