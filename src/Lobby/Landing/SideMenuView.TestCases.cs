/*
 * Pairs sample users with hosts for SetData, which decides from both of them what the menu shows
 * and which it hides.
 */
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.App.Access;
using static Tavorin.Zorvik.Lobby.Gallery.Samples;

namespace Tavorin.Zorvik.Lobby.Landing;

public sealed partial class SideMenuView : ITestCases
{
    public static IReadOnlyList<TestCase> TestCases =>
    [
        new TestCase<Data>("account", new(Me, GenerousHost)),
        new TestCase<Data>("guest", new(Guest, new())),
        new TestCase<Data>("alone", new(Me, Host.Alone)),
    ];
}
