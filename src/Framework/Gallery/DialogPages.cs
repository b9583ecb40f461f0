/*
 * Builds gallery pages that open a dialog, banner or loader and bring it into a particular state.
 * Each entry pairs a name with an action; Screen turns them into a page that opens the view on the
 * night background and then runs the action on it. Pictures are drawn in code by Sunset, and only
 * when a page that uses one is opened.
 */
using SkiaSharp;
using Tavorin.Nimbrel.Engine.Gallery;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Nimbrel.Views.Notifications;

namespace Tavorin.Nimbrel.Gallery;

/// <summary>Dialogs and notices that need more than sample data to be shown.</summary>
internal sealed class DialogPages : IGalleryPages
{
    public IEnumerable<GalleryPage> Pages =>
    [
        Screen<DialogView>("countdown", dialog =>
        {
            dialog.SetData(DialogData.Create().WithTitleAndMessage("Still there?", "The others are waiting for you.").AndCountdown()
                .AndChoiceButtons(new("Leave", DialogResult.No), new("I’m back", DialogResult.Yes)));
            // AndCountdown takes no time, so the 12 seconds come through this second overload,
            // after the dialog has its texts and buttons.
            dialog.SetData(TimeSpan.FromSeconds(12));
        }),
        Screen<ImageDialogView>("image", dialog => dialog.SetData(ImageDialogData.Create(Sunset())
            .WithTitleAndMessage("A new table is here", string.Concat(Enumerable.Repeat("Play in the last light of the day. ", 40)))
            .AndSingleButton("Show me", DialogResult.Continue)
            .AndTertiaryButton("Later", DialogResult.Cancel)
            .AndCloseButton(DialogResult.Cancel))),
        Screen<ImageDialogView>("tall-image", dialog => dialog.SetData(ImageDialogData.Create(Sunset(height: 1200))
            .WithTitleAndMessage("Good evening", "The whole sky fits.").AndSingleButton("OK", DialogResult.Ok))),
        Screen<NotificationView>("notification", banner =>
        {
            // The banner gets its content before Show, so it doesn't appear empty.
            banner.SetData("First win!", "You earned 50 coins.", Sunset());
            banner.Show(hideOnPress: true);
        }),
        Screen<LoaderView>("loader", loader => loader.Show()),
        Screen<LoaderView>("loader-with-cancel", loader =>
        {
            loader.Show();
            loader.OfferCancel();
        }) with { Seconds = 1.5 },
    ];

    private static GalleryPage Screen<T>(string name, Action<T> fill)
        where T : IView => new($"dialog/{name}", root => fill(Ground.Open<T>(root)));

    /// <summary>
    /// The sun's centre stays 100 above the lower edge at any height: at y = 300 for the default
    /// 400, at y = 1100 for 1200. With a radius of 60 it ends 40 above the edge.
    /// </summary>
    private static Picture Sunset(int height = 400) => Picture.Draw(800, height, canvas =>
    {
        using var sky = SKShader.CreateLinearGradient(
            new(0, 0), new(0, height), [new(0x2B2E63FF), new(0xFFE36A5C), new(0xFFF2B84B)], SKShaderTileMode.Clamp);
        using var paint = new SKPaint { Shader = sky, IsAntialias = true };
        canvas.DrawPaint(paint);
        // A shader takes precedence over the paint's colour; if it stayed set, the sun would be
        // filled with the sky's gradient and vanish in it.
        paint.Shader = null;
        paint.Color = new SKColor(0xFFFDFBF6);
        canvas.DrawCircle(400, height - 100, 60, paint);
    });
}
