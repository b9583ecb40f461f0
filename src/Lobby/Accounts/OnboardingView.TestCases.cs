/*
 * Supplies two samples of the first page's data: the standard one offers guest play, the invited
 * one offers quitting instead and puts a friend's name into the texts.
 */
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Backend;
using static Tavorin.Zorvik.Lobby.Gallery.Samples;

namespace Tavorin.Zorvik.Lobby.Accounts;

public sealed partial class OnboardingView
{
    public static IReadOnlyList<TestCase> TestCases =>
    [
        new TextTestCase<OnboardingController.Data>("standard", OnboardingController.Data.CreateStandard),
        new TextTestCase<OnboardingController.Data>(
            "invited", () => OnboardingController.Data.CreateFriendReferral(new UserProfilePublicData(Person(11)))),
    ];
}
