using System.Text.Json;
using System.Text.Json.Serialization;

namespace Tavorin.Nimbrel.Localisation;

/// <summary>In a locale file a text stands as it is, and several variants as a list.</summary>
internal sealed class LocalisationConverter : JsonConverter<ILocalisationValue>
{
    public override ILocalisationValue Read(ref Utf8JsonReader reader, Type type, JsonSerializerOptions options) =>
        reader.TokenType == JsonTokenType.StartArray
            ? new MultipleValue(JsonSerializer.Deserialize<string?[]>(ref reader, options)!)
            : new SingleValue(reader.GetString());

    public override void Write(Utf8JsonWriter writer, ILocalisationValue value, JsonSerializerOptions options) =>
        JsonSerializer.Serialize(writer, value is MultipleValue several ? several.Values : (object?)value.Get, options);
}
