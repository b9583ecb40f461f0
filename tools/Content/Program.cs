using System.Text.Json;
using System.Text.RegularExpressions;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Cards.Art;
using Tavorin.Zorvik.Cards.Content;
using Tavorin.Zorvik.Content;
using static Tavorin.Zorvik.Cards.Content.CardContentConstants;

// Writes the app's own art as catalogs, as an example and as a start for others.
if (args is not [var folder] || folder.StartsWith('-'))
{
    Console.Error.WriteLine("""
        Usage: dotnet run --project tools/Content -- FOLDER
          Writes three catalogs with the art of the app, the lists of them, and items that people can buy. Show them with
            dotnet run --project src/Client -- --content FOLDER
            dotnet run --project src/Server -- --content FOLDER
        """);
    return 2;
}

// The app always uses its own art for its own ids, so the catalogs need others.
const string Mark = "Print";
var (cards, places, talk) = (New("cards"), New("places"), New("talk"));

foreach (var (id, back) in PackagedContent.Backs.Keys.Zip(CardBacks.All))
    cards.AddPicture(Marked(id), 300, 420, (canvas, box) => CardBacks.Draw(canvas, box, back), BackTag);
foreach (var (id, set) in PackagedContent.Fronts.Keys.Zip(CardFaceSet.All))
{
    foreach (var key in AllFrontsOfId(Marked(id)))
    {
        var card = GetCardSuitFace(key);
        cards.AddPicture(key, 300, 420, (canvas, box) => CardFaces.Draw(canvas, box, card.Suit, card.Face, set));
    }
}
foreach (var (id, cloth) in PackagedContent.Tables.Keys.Zip(TableCloths.All))
    places.AddPhoto(Marked(id), 1920, 1080, (canvas, box) => TableCloths.Draw(canvas, box, cloth));
foreach (var (id, avatar) in PackagedContent.Avatars.Keys.Zip(Avatars.All))
    places.AddPicture(Marked(id), 256, 256, (canvas, box) => Avatars.Draw(canvas, box, avatar));
foreach (var emote in Emotes.All)
{
    // The small picture is for the emote's button.
    talk.AddPicture($"emote_print_{emote.Name}", 256, 256, (canvas, box) => Emotes.Draw(canvas, box, emote));
    talk.AddPicture($"emote_print_{emote.Name}_S", 96, 96, (canvas, box) => Emotes.Draw(canvas, box, emote));
}
var phrases = ChatContentConstants.PhraseFileId;
talk.Add(phrases, ".json", File.ReadAllBytes(Path.Combine(AppContext.BaseDirectory, $"{phrases}.json")));

foreach (var catalog in new[] { cards, places, talk })
    catalog.WriteIndex();
var list = new RemoteContentCatalogList
{
    Catalogs = [.. new[] { "cards", "places", "talk" }.Select(name => new RemoteContentCatalog
    {
        Active = true, Path = $"{name}/{CatalogWriter.IndexName}",
    })],
};
foreach (var platform in MainRemoteContentCatalogPaths.Platforms)
{
    var path = Path.Combine(folder, MainRemoteContentCatalogPaths.FileFor(platform));
    File.WriteAllBytes(path, JsonSerializer.SerializeToUtf8Bytes(list, CatalogJson.Default.RemoteContentCatalogList));
}

// The items that a server with this art sells. The ids below these belong to the program.
var things = new (string Type, IEnumerable<string> Ids)[]
{
    ("card_back", PackagedContent.Backs.Keys),
    ("card_deck", PackagedContent.Fronts.Keys),
    ("table", PackagedContent.Tables.Keys),
    ("avatar", PackagedContent.Avatars.Keys),
};
var lines = things.SelectMany(kind => kind.Ids.Select(id => (kind.Type, Id: id))).Select((thing, i) => JsonSerializer.Serialize(new
{
    id = 100_000 + i,
    type = thing.Type,
    name = $"{Regex.Replace(thing.Id[(thing.Id.IndexOf(TagDivider, StringComparison.Ordinal) + 1)..], "(?<!^)[A-Z]", " $0")} Print",
    description = "Fresh from the press.",
    contentKey = Marked(thing.Id),
    price = 50,
}));
File.WriteAllText(Path.Combine(folder, "items.json"), $"[\n  {string.Join(",\n  ", lines)}\n]\n");
Console.WriteLine($"{cards.Count + places.Count + talk.Count} files written to {folder}");
return 0;

CatalogWriter New(string name) => new(Path.Combine(folder, name));

// "Back_Ruby" becomes "Back_PrintRuby".
static string Marked(string id) => id.Insert(id.IndexOf(TagDivider, StringComparison.Ordinal) + 1, Mark);
