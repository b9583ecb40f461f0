namespace Tavorin.Zorvik.Service.Play;

/// <summary>A line of games.json.</summary>
/// <param name="Id">Stands in the database, so it never changes.</param>
/// <param name="Code">What the app calls it.</param>
/// <param name="Title">What people call it.</param>
/// <param name="Players">How many it takes.</param>
/// <param name="Teams">Whether the first two seats play against the others.</param>
internal sealed record Game(long Id, string Code, string Title, int Players, bool Teams = false)
{
    public static readonly IReadOnlyList<Game> All = DataFile.Read<Game>("games.json");

    public static Game Get(long id) => All.FirstOrDefault(game => game.Id == id) ?? throw Refusal.NotFound;

    /// <summary>As apps list it. What there is to read and to see about it lies in "service/games".</summary>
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
