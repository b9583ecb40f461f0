using SkiaSharp;
using Tavorin.Nimbrel.Engine;
using Tavorin.Nimbrel.Engine.Drawing;
using Tavorin.Nimbrel.Engine.Gallery;
using Tavorin.Nimbrel.Engine.Layout;
using Tavorin.Nimbrel.Engine.Ui;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Nimbrel.Views.Notifications;

namespace Tavorin.Nimbrel.Gallery;

/// <summary>Everything that can come up in front of a page.</summary>
internal sealed class DialogPages : IGalleryPages
{
    private static readonly DialogData Question = DialogData.Create()
        .WithTitleAndMessage("Leave the game?", "A computer player takes your seat, and this game counts as lost.")
        .AndChoiceButtons(new("Keep playing", DialogResult.No), new("Leave", DialogResult.Yes));

    public IEnumerable<GalleryPage> Pages =>
    [
        Message("yes-no", Question),
        Message("countdown", Question.AndCountdown()),
        Message("options", DialogData.Create()
            .WithLogoTitleAndMessage("How do you want to play?", "You can always change your mind between two games.")
            .AndOptionButtons(new("Against the computer", DialogResult.Continue), new("With friends", DialogResult.Yes), new("Online"))
            .AndTertiaryButton("Not now", DialogResult.Cancel)
            .AndCloseButton(DialogResult.Cancel)),
        Message("toggle", DialogData.Create()
            .WithTitleAndMessage("Buy this card back?", "It costs 400 coins and is yours for good.")
            .AndChoiceButtons(new("Cancel", DialogResult.Cancel), new("Buy", DialogResult.Continue))
            .AndToggle("I know that coins are not refunded", (dialog, on) =>
                dialog.GetMainButtonWithResult(DialogResult.Continue)!.Interactable = on)
            .AndFootnote("You have 1,250 coins.")),
        Message("blocking", DialogData.Create()
            .WithTitleAndMessage("Back soon", "We’re giving the tables a polish. Please come back in a little while.").AndNoButtons()),
        Screen<InputFieldView>("input", dialog => dialog.SetData(
            new("Where to?", "Paste the link that you were given.", "Go there", "Link"))),
        Screen<ImageDialogView>("image", dialog => dialog.SetData(ImageDialogData.Create(Sunset())
            .WithTitleAndMessage("A new table is here", string.Concat(Enumerable.Repeat("Play in the last light of the day. ", 12)))
            .AndSingleButton("Show me", DialogResult.Continue)
            .AndTertiaryButton("Later", DialogResult.Cancel)
            .AndCloseButton(DialogResult.Cancel))),
        new GalleryPage("dialog/toast", root =>
        {
            Page(root);
            Dialog.Toast("Your user id was copied");
        }),
        Screen<NotificationView>("notification", banner =>
        {
            banner.SetData("First win!", "You earned 50 coins.", Sunset());
            banner.Show(hideOnPress: true);
        }),
        Screen<LoaderView>("loader", loader => loader.Show()),
    ];

    private static GalleryPage Message(string name, DialogData data) => Screen<DialogView>(name, dialog =>
    {
        dialog.SetData(data);
        dialog.SetData(TimeSpan.FromSeconds(12));
    });

    private static GalleryPage Screen<T>(string name, Action<T> fill)
        where T : IView => new($"dialog/{name}", root =>
        {
            Page(root);
            fill(ViewController.Instance!.OpenView<T>());
        });

    private static void Page(SceneObject root)
    {
        var page = new SceneObject("page", root);
        page.Add(new Canvas());
        page.Add(new Box { Fill = Theme.Night });
        ViewController.Create();
    }

    private static Picture Sunset() => Picture.Draw(800, 400, canvas =>
    {
        using var sky = SKShader.CreateLinearGradient(
            new(0, 0), new(0, 400), [new(0x2B2E63FF), new(0xFFE36A5C), new(0xFFF2B84B)], SKShaderTileMode.Clamp);
        using var paint = new SKPaint { Shader = sky, IsAntialias = true };
        canvas.DrawPaint(paint);
        paint.Shader = null;
        paint.Color = new SKColor(0xFFFDFBF6);
        canvas.DrawCircle(400, 300, 60, paint);
    });
}
