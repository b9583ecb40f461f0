using System.Text.Json;
using System.Text.Json.Serialization.Metadata;
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Game.Tests.Core.Online;

/// <summary>Tells what a state holds, to compare what was sent with what has arrived.</summary>
internal static class WholeState
{
    /// <summary>The fields that don't travel, because the other end knows them or doesn't need them.</summary>
    private static readonly string[] NotSent =
    [
        "EuchreData.Config", "EuchreData.UpCard",
        "SolitaireData.Config", "SolitaireData.DealerId", "SolitaireData.InTurnId", "SolitaireData.PlayedRounds",
        "SolitaireData.PlayerTimeLimits", "SolitaireData.PlayerMoveDuration",
    ];

    private static readonly JsonSerializerOptions Options = new() { TypeInfoResolver = new DefaultJsonTypeInfoResolver { Modifiers = { KeepFields } } };

    /// <summary>All fields that travel, each with its name and everything in it.</summary>
    public static IEnumerable<string> Fields(GameData state) =>
        JsonSerializer.SerializeToNode(state, state.GetType(), Options)!.AsObject().Select(field => $"{field.Key}: {field.Value!.ToJsonString()}");

    /// <summary>Leaves out what a state works out from its fields.</summary>
    private static void KeepFields(JsonTypeInfo type)
    {
        if (!type.Type.IsAssignableTo(typeof(GameData)))
            return;
        foreach (var property in type.Properties.ToList())
        {
            if (property.Set is null || NotSent.Contains($"{type.Type.Name}.{property.Name}"))
                type.Properties.Remove(property);
        }
    }
}
