namespace Tavorin.Zorvik.Service.Play;

/// <summary>A line of games.json.</summary>
/// <param name="Id">Stored in the database, so it must never change.</param>
/// <param name="Code">The app's code for the game.</param>
/// <param name="Title">The name that users see.</param>
/// <param name="Players">The number of players.</param>
/// <param name="Teams">Whether the first two seats play against the others.</param>
internal sealed record Game(long Id, string Code, string Title, int Players, bool Teams = false)
{
    public static readonly IReadOnlyList<Game> All = DataFile.Read<Game>("games.json");

    /// <summary>The number of players who win or lose together; 1 if each plays alone.</summary>
    public int TeamSize => Teams ? Players / 2 : 1;

    public static Game Get(long id) => All.FirstOrDefault(game => game.Id == id) ?? throw Refusal.NotFound;

    /// <summary>The game as apps list it. Its texts and pictures are in the folder "service/games".</summary>
    public GameDTO Record(Call call) => new()
    {
        GameId = Id,
        Playable = true,
        Title = Title,
        GameCode = Code,
        NumberOfPlayers = $"{Players}",
        PlayersMin = Players,
        PlayersMax = Players,
        CatalogImage = Files.Asset(call, $"{Name}-catalog.jpg"),
        GameInfoText = Files.Asset(call, $"{Name}.md"),
        GameInfoBannerImage = Files.Asset(call, $"{Name}-banner.jpg"),
        GameInfoTitleImage = Files.Asset(call, $"{Name}-title.jpg"),
        GameInfoVideoPreviewImage = Files.Asset(call, $"{Name}-video.jpg"),
    };

    private string Name => Code.ToLowerInvariant();
}
