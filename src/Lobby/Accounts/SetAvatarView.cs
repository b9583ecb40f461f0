using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Lobby.Gallery;
using Tavorin.Zorvik.Lobby.People;
using Tavorin.Zorvik.Lobby.Wardrobe;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Accounts;

/// <summary>Shows the user's avatars, the chosen one large.</summary>
public sealed class SetAvatarView : StepScreen, IDataView<IReadOnlyList<InventoryItemUi.Data>>, ITestCases
{
    private const float LargeSize = 176;

    private readonly Sprite large = new();
    private readonly SceneObject spinner = Spinner.Make(44).Centred();
    private readonly AvatarListControl avatarList = AvatarListControl.Make();
    private readonly Button skip = Button("view.set_avatar.debug_skip", ButtonStyle.Quiet);
    private readonly Button goOn = Button("btn.continue", ButtonStyle.Primary);
    private IReadOnlyList<InventoryItemUi.Data> avatars = [];

    public static IReadOnlyList<TestCase> TestCases =>
    [
        new TestCase<IReadOnlyList<InventoryItemUi.Data>>("loading", []),
        new TestCase<IReadOnlyList<InventoryItemUi.Data>>("first", Samples.Avatars(3)),
        new TestCase<IReadOnlyList<InventoryItemUi.Data>>("many", Samples.Avatars(40)),
    ];

    public override string DisplayName => "SetAvatar";

    /// <summary>An empty list means that the avatars are still being loaded.</summary>
    public void SetData(IReadOnlyList<InventoryItemUi.Data> data) => SetAvatars(data, AvatarButton.NoAvatar);

    /// <summary>Lets the user choose an avatar. Returns at once if the list is empty.</summary>
    /// <param name="newAvatars">The avatars in the order in which they are shown.</param>
    /// <param name="avatarData">The id of the avatar that is selected first. If it isn't in the list, the first one is.</param>
    /// <param name="ct">Ends the choice. The screen stays open.</param>
    public async Task<Result> SelectAvatarImage(IReadOnlyList<InventoryItemUi.Data> newAvatars, long avatarData, CancellationToken ct)
    {
        SetAvatars(newAvatars, avatarData);
        var chosen = AvatarButton.NoAvatar;
        if (newAvatars.Count > 0)
        {
            await AsyncFlow.Branch().AddBranch(goOn.Select, () => chosen = avatarList.Id).AddBranch(skip.Select).Await(ct);
            ct.ThrowIfCancellationRequested();
        }
        return new Result(chosen);
    }

    protected override IEnumerable<SceneObject> BuildForm()
    {
        avatarList.SelectionChanged += id =>
        {
            avatarList.SwapSelected(id);
            ShowLarge();
            // The button has the focus, so that Enter goes on.
            GameLoop.Current.Keys.SetFocus(goOn, GameLoop.Current.Keys.FocusCameByKey);
        };
        goOn.Interactable = false;
        return
        [
            Label(TextStyle.Page, "view.set_avatar.title").Centred().GrowWidth(),
            Row(align: Align.Centre).GrowWidth().With(new SceneObject("chosen") { Size = new(LargeSize) }.Add(large).Object.With(spinner)),
            Scroll(avatarList.Object).GrowWidth().HeightUpTo(206),
            Ways(skip.ShownIf(DebugBuild.IsOn), Space(), goOn),
        ];
    }

    private void SetAvatars(IReadOnlyList<InventoryItemUi.Data> newAvatars, long avatarData)
    {
        avatars = newAvatars;
        avatarList.SetAvatars(newAvatars, avatarData);
        ShowLarge();
    }

    private void ShowLarge()
    {
        large.Artwork = avatars.FirstOrDefault(avatar => avatar.Id == avatarList.Id)?.Sprites[0];
        spinner.ShownIf(large.Artwork is null);
        goOn.Interactable = large.Artwork is not null;
    }

    /// <param name="AvatarItemId">The chosen avatar; <see cref="AvatarButton.NoAvatar"/> for none.</param>
    public readonly record struct Result(long AvatarItemId)
    {
        /// <summary>Whether the step ended without a choice.</summary>
        public bool Back => AvatarItemId == AvatarButton.NoAvatar;
    }
}
