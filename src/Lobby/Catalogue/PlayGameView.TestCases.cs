/*
 * Supplies the data sets with which this window can be shown on its own: the multiplayer modes for
 * an account and for a guest, and solo play with the last of the packaged games.
 */
using Tavorin.Nimbrel.Views;
using static Tavorin.Zorvik.Lobby.Gallery.Samples;

namespace Tavorin.Zorvik.Lobby.Catalogue;

public sealed partial class PlayGameView
{
    public static IReadOnlyList<TestCase> TestCases =>
    [
        new TestCase<Data>("account", new(Me, GamesDataExtensions.Packaged[0], ModeContentData.CreateForMultiplayerGame(isGuest: false))),
        new TestCase<Data>("guest", new(
            Me with { IsGuest = true, DisplayName = "Guest-4TXB" }, GamesDataExtensions.Packaged[0],
            ModeContentData.CreateForMultiplayerGame(isGuest: true))),
        new TestCase<Data>("alone", new(Me, GamesDataExtensions.Packaged[^1], ModeContentData.CreateForSoloGame())),
    ];
}
