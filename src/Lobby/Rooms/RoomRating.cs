using Tavorin.Zorvik.Backend.Model;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Rooms;

/// <summary>How good somebody is at the game of a room. It stays until somebody else is asked for.</summary>
public sealed class RoomRating : Component
{
    private readonly Label text = Label(TextStyle.Note).OnOneLine().Centred().GrowWidth();
    private long? shown;

    /// <summary>There was no answer. The next time there may be one.</summary>
    private bool isMissing;

    public static RoomRating Make() => Column(spacing: 0).GrowWidth().Add(new RoomRating());

    /// <summary>The same words wherever people choose whom to play with.</summary>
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

    /// <param name="userId">Whose it is; null is nobody's.</param>
    /// <param name="find">Asks the backend. Whoever it knows nothing of plays for the first time.</param>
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
