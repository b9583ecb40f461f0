using System.Globalization;
using System.Text;
using System.Text.Json;

namespace Tavorin.Zorvik.Backend;

/// <summary>The passwords and tokens of an account. They are stored on the device as an encrypted text.</summary>
public sealed class UserCredentialsData(string? userName, string? password, string? accessToken = null, string? refreshToken = null)
{
    public string? UserName { get; set; } = userName;

    public string? Password { get; set; } = password;

    public string? AccessToken { get; set; } = accessToken;

    public string? RefreshToken { get; set; } = refreshToken;

    /// <summary>The credentials of this device's other guests, which are stored together with those of the last one.</summary>
    public IReadOnlyList<UserCredentialsData> Others { get; init; } = [];

    /// <exception cref="JsonException">The text holds no credentials.</exception>
    public static UserCredentialsData FromJson(string json)
    {
        using var text = JsonDocument.Parse(json);
        return Read(text.RootElement);
    }

    /// <summary>The others' own <see cref="Others"/> are left out: with them, the text would double with each guest.</summary>
    public string ToJson() =>
        ToJson(Others.Count == 0 ? "" : $",\"others\":[{string.Join(',', Others.Select(other => other.ToJson(others: "")))}]");

    private string ToJson(string others)
    {
        (string Name, string? Value)[] members =
            [("username", UserName), ("password", Password), ("accessToken", AccessToken), ("refreshToken", RefreshToken)];
        return $"{{{string.Join(',', members.Select(member => $"\"{member.Name}\":\"{Escape(member.Value)}\""))}{others}}}";
    }

    private static UserCredentialsData Read(JsonElement json)
    {
        return new(Value("username"), Value("password"), Value("accessToken"), Value("refreshToken"))
        {
            Others = json.TryGetProperty("others", out var others) ? [.. others.EnumerateArray().Select(Read)] : [],
        };

        string? Value(string name) => json.TryGetProperty(name, out var value) ? value.GetString() : null;
    }

    /// <summary>Escapes only what JSON requires. All other letters stay as they are.</summary>
    private static string Escape(string? text)
    {
        var escaped = new StringBuilder();
        foreach (var letter in text ?? "")
        {
            if (letter is '"' or '\\')
                escaped.Append('\\').Append(letter);
            else if (char.IsControl(letter))
                escaped.Append(CultureInfo.InvariantCulture, $"\\u{(int)letter:x4}");
            else
                escaped.Append(letter);
        }
        return escaped.ToString();
    }
}
