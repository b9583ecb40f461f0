using System.Text.Json;
using System.Text.Json.Serialization;
using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Zorvik.Service.Play;
using Tavorin.Zorvik.Service.Shop;

namespace Tavorin.Zorvik.Service.Data;

/// <summary>Reads what the service brings along, and what people will see: its games, its items and its goals.</summary>
[JsonSourceGenerationOptions(PropertyNamingPolicy = JsonKnownNamingPolicy.CamelCase, UseStringEnumConverter = true)]
[JsonSerializable(typeof(List<Game>))]
[JsonSerializable(typeof(List<Goal>))]
[JsonSerializable(typeof(List<Item>))]
internal sealed partial class DataFile : JsonSerializerContext
{
    public static List<T> Read<T>(string name) =>
        (List<T>)JsonSerializer.Deserialize(Packaged.Bytes($"service/{name}"), typeof(List<T>), Default)!;
}
