using Tavorin.Zorvik.Backend.Model;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Rooms;

/// <summary>A player's rating in the game of a room. It is read once for each player.</summary>
public sealed class RoomRating : Component
{
    private readonly Label text = Label(TextStyle.Note).OnOneLine().Centred().GrowWidth();
    private long? shown;

    /// <summary>Whether the rating couldn't be read. It is read again then at the next call.</summary>
    private bool isMissing;

    public static RoomRating Make() => Column(spacing: 0).GrowWidth().Add(new RoomRating());

    /// <summary>Puts a rating into words.</summary>
    public static string TextOf(GameRatingDTO? rating)
    {
        const string Texts = "view.room.";
        return rating switch
        {
            null => $"{Texts}first_time_playing".Localise(),
            { ShowRating: false } => $"{Texts}score_hidden".Localise(),
            { Ranking: < 1 } => $"{Texts}score_no_rank".LocaliseAndFormat(rating.Rating),
            _ => $"{Texts}score_with_rank".LocaliseAndFormat(rating.Ranking, rating.Rating),
        };
    }

    /// <param name="userId">The player's id; null for none.</param>
    /// <param name="find">Reads the rating from the backend; null if the player has none yet.</param>
    public async Task Show(long? userId, Func<long, Task<GameRatingDTO?>> find)
    {
        if (userId == shown && !isMissing)
            return;
        (shown, isMissing) = (userId, false);
        text.Text = "";
        if (userId is not { } user)
            return;
        GameRatingDTO? rating = null;
        try
        {
            rating = await find(user);
        }
        catch (Exception error)
        {
            Log.Warning($"Points could not be displayed in roomView: {error}");
            isMissing |= shown == userId;
        }
        if (IsAlive && shown == userId)
            text.Text = TextOf(rating);
    }

    protected override void Created() => Object.With(text);
}
