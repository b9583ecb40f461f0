using System.Text.Json;
using System.Text.Json.Serialization;

namespace Tavorin.Nimbrel.Localisation;

/// <summary>Reads and writes the value of a key: a single text as a string, several texts as a list.</summary>
internal sealed class LocalisationConverter : JsonConverter<ILocalisationValue>
{
    public override ILocalisationValue Read(ref Utf8JsonReader reader, Type type, JsonSerializerOptions options) =>
        reader.TokenType == JsonTokenType.StartArray
            ? new MultipleValue(JsonSerializer.Deserialize<string?[]>(ref reader, options)!)
            : new SingleValue(reader.GetString());

    public override void Write(Utf8JsonWriter writer, ILocalisationValue value, JsonSerializerOptions options) =>
        JsonSerializer.Serialize(writer, value is MultipleValue several ? several.Values : (object?)value.Get, options);
}
