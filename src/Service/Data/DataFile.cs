using System.Text.Json;
using System.Text.Json.Serialization;
using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Zorvik.Service.Play;

namespace Tavorin.Zorvik.Service.Data;

/// <summary>Reads the files that list the games, the items and the goals.</summary>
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

    /// <exception cref="JsonException">The file has a mistake, such as an unknown word.</exception>
    public static List<T> Read<T>(byte[] file) => (List<T>)JsonSerializer.Deserialize(file, typeof(List<T>), Default)!;
}
