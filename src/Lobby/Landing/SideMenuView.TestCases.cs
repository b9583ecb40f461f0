using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Backend;
using static Tavorin.Zorvik.Lobby.Gallery.Samples;

namespace Tavorin.Zorvik.Lobby.Landing;

public sealed partial class SideMenuView : ITestCases
{
    public static IReadOnlyList<TestCase> TestCases =>
    [
        new TestCase<UserProfileData>("account", Me),
        new TestCase<UserProfileData>("guest", Me with { IsGuest = true, DisplayName = "Guest-4TXB" }),
    ];
}
