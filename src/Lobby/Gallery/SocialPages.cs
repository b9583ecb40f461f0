/*
 * Opens the friends page with seven sample persons in one gallery page, then puts the pointer on
 * the fifth friend control.
 */
using Tavorin.Nimbrel.Engine.Gallery;
using Tavorin.Zorvik.Lobby.People;
using Tavorin.Zorvik.Lobby.Social;

namespace Tavorin.Zorvik.Lobby.Gallery;

/// <summary>The friends page below its header, with the pointer on a friend.</summary>
internal sealed class SocialPages : IGalleryPages
{
    public IEnumerable<GalleryPage> Pages =>
    [
        new("friends/pointed-at", async root =>
        {
            var (screens, _) = LobbyStage.OpenHeader("view.landing.label.social");
            screens.OpenBackground();
            screens.Open(() => new FriendsView(), default, page => page.SetData(new(Samples.Me, Samples.Persons(7), [], [], 0, 0))).Forget();
            // The opening above isn't awaited, so this gives the friend controls time to appear;
            // with fewer than five of them, ElementAt(4) throws.
            await Clock.FrameDelay(0.5);
            GameLoop.Current.Pointer.Move(root.FindAll<FriendControl>().ElementAt(4).Object.WorldPosition);
        })
        { Seconds = 2 },
    ];
}
