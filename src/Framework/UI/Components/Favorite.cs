using System.Globalization;
using Tavorin.Nimbrel.Analytics;
using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Nimbrel.Services;

namespace Tavorin.Nimbrel.UI.Components;

/// <summary>Stores the favourite games of each user on this device.</summary>
/// <param name="preferences">Where the favourites are stored.</param>
/// <param name="games">The names of the games for the statistics; null if there are no statistics.</param>
public sealed class Favorite(Preferences preferences, IGameCodes? games)
{
    public void SetFavorite(long userID, long gameID, bool favorite)
    {
        preferences.Set(Key(userID, gameID), favorite ? 1 : 0);
        if (games?.CodeOf(gameID) is not { } game)
            return;
        if (favorite)
            ZORAnalytics.AddFavoriteGame(game);
        else
            ZORAnalytics.RemoveFavoriteGame(game);
    }

    public bool GetFavorite(long userID, long gameID) =>
        userID >= 0 && gameID >= 0 && preferences.Get(Key(userID, gameID), 0) != 0;

    private static string Key(long userID, long gameID) => string.Create(CultureInfo.InvariantCulture, $"{userID}-{gameID}");
}

/// <summary>A star that marks a game as a favourite.</summary>
public sealed class FavoriteButton(Favorite favorites, ExtendedToggle toggle) : Component
{
    private (long User, long Game)? shown;

    public ExtendedToggle Toggle => toggle;

    public static FavoriteButton Make(Favorite favorites)
    {
        var star = ExtendedToggle.Make(Icons.Star, Icons.Star);
        ((IconPicture)star.EnabledGraphic).Filled = true;
        // It also stands on the bright colours of the games.
        star.DisabledGraphic.Color = Theme.Text.Fade(0.8f);
        return star.Object.Add(new FavoriteButton(favorites, star));
    }

    /// <summary>Sets the user and the game that the star is for. Ids below 0 are invalid, and change nothing.</summary>
    public void SetData(long userID, long gameID)
    {
        if (userID < 0 || gameID < 0)
            return;
        shown = (userID, gameID);
        Toggle.SetIsOnWithoutNotify(favorites.GetFavorite(userID, gameID));
    }

    protected override void Created() => toggle.Toggle.Changed += on =>
    {
        if (shown is var (user, game))
            favorites.SetFavorite(user, game, on);
    };
}
