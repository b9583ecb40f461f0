/*
 * Keeps the chosen flag names as one JSON list in the app's preferences, where a later save
 * replaces the earlier one. Both methods look the preferences up in the container, so these must
 * be registered there first.
 */
using System.Text.Json;
using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Engine.Storage;

namespace Tavorin.Zorvik.App.Updates;

/// <summary>Saves the feature flags that a developer has chosen, for the next start.</summary>
public static class FeatureFlagOverridePersistence
{
    private const string Key = "previous_feature_flags";

    public static List<string> LoadPreviousPreset(List<string> defaultValue)
    {
        var stored = DI.Get<Preferences>().Get(Key, "");
        if (stored.Length == 0)
            return defaultValue;
        try
        {
            // The JSON text "null" parses without an error but gives no list, so it is sent the
            // same way as malformed text.
            return JsonSerializer.Deserialize<List<string>>(stored) ?? throw new JsonException("There is no list.");
        }
        catch (JsonException error)
        {
            Log.Warning($"Failed to load previous selected feature flags.\n{error}");
            return defaultValue;
        }
    }

    public static void SavePreset(List<string> selectedFlags) => DI.Get<Preferences>().Set(Key, JsonSerializer.Serialize(selectedFlags));
}
