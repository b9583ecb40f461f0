using System.Text.Json;
using System.Text.Json.Serialization;
using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Zorvik.Service.Play;

namespace Tavorin.Zorvik.Service.Data;

/// <summary>Reads what the service brings along, and what people will see: its games, its items and its goals.</summary>
[JsonSourceGenerationOptions(
    PropertyNamingPolicy = JsonKnownNamingPolicy.CamelCase, UseStringEnumConverter = true,
    ReadCommentHandling = JsonCommentHandling.Skip, AllowTrailingCommas = true,
    UnmappedMemberHandling = JsonUnmappedMemberHandling.Disallow, RespectRequiredConstructorParameters = true, RespectNullableAnnotations = true)]
[JsonSerializable(typeof(List<Game>))]
[JsonSerializable(typeof(List<Goal>))]
[JsonSerializable(typeof(List<Item>))]
internal sealed partial class DataFile : JsonSerializerContext
{
    public static List<T> Read<T>(string name) => Read<T>(Packaged.Bytes($"service/{name}"));

    /// <exception cref="JsonException">It has a mistake, such as a word that means nothing.</exception>
    public static List<T> Read<T>(byte[] file) => (List<T>)JsonSerializer.Deserialize(file, typeof(List<T>), Default)!;
}
