using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Lobby.People;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Accounts;

/// <summary>Lets the user pick a photo, or go on without one.</summary>
public sealed class SetProfilePictureView : StepScreen, IDataView<Picture?>, ITestCases
{
    private const float PictureSize = 176;

    private readonly PictureSlot photo = new();
    private readonly IconPicture placeholder = Icon(Icons.Person, Theme.TextQuiet, PictureSize / 2).Centred();
    private readonly PickImageControl pick;
    private readonly PickImageControl pickOther;
    private readonly SceneObject frame = new("photo") { Size = new(PictureSize) };
    private readonly Button confirm = Button("view.set_profile_picture.confirm", ButtonStyle.Primary);
    private Picture? current;

    public SetProfilePictureView()
    {
        pick = PickImageControl.Make("view.set_profile_picture.pick", ButtonStyle.Primary);
        pickOther = PickImageControl.Make("view.set_profile_picture.pick_other", ButtonStyle.Plain);
    }

    public static IReadOnlyList<TestCase> TestCases =>
    [
        new TestCase<Picture?>("empty", null),
        new TestCase<Picture?>("picked", Picture.Draw(400, 300, canvas => canvas.Clear(new(0x3E, 0x8E, 0xF7)))),
    ];

    public override string DisplayName => "SetProfilePicture";

    public Button Back { get; } = Button("btn.back", ButtonStyle.Quiet);

    /// <summary>Shown until the user has picked a photo.</summary>
    public Button Skip { get; } = Button("view.set_profile_picture.skip", ButtonStyle.Quiet);

    protected override Button? WayBack => Back;

    /// <summary>Answers with the photo that the user has confirmed.</summary>
    public async Task<Picture> SelectConfirmed(CancellationToken ct)
    {
        await confirm.Select(ct);
        return current!;
    }

    /// <summary>Shows the picked photo, which can be confirmed. Without one, the page asks for it.</summary>
    public void SetData(Picture? data)
    {
        var isFirst = current is null;
        current = data;
        if (isFirst)
            Change(Show, frame, pick, Skip, pickOther, confirm);
        else
            Show();
    }

    protected override IEnumerable<SceneObject> BuildForm()
    {
        pick.ImagePicked += SetData;
        pickOther.ImagePicked += SetData;
        SetData(null);
        frame.Add(new Box { Fill = Theme.Panel, Radius = PictureSize / 2 });
        return
        [
            Label(TextStyle.Page, "view.set_profile_picture.title").Centred().GrowWidth(),
            Row(align: Align.Centre).GrowWidth().With(frame.With(placeholder, Layer().Add(photo))),
            Label(TextStyle.Small, "view.set_profile_picture.body").Centred().GrowWidth(),
            Ways(Back, Space(), Skip, pick, pickOther, confirm),
        ];
    }

    private void Show()
    {
        // The photo isn't disposed of with this screen, because its upload may still run.
        photo.Show(current is null ? null : FoundPicture.Of(current) with { Owned = null });
        foreach (var part in new[] { placeholder.Object, pick.Object, Skip.Object })
            part.ShownIf(current is null);
        foreach (var part in new[] { pickOther.Object, confirm.Object })
            part.ShownIf(current is not null);
    }
}
