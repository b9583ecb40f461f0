/*
 * Holds made-up users whose values are the same on each run, for pages and tests to share. Me is
 * the signed-in user, from whom Guest and MeAsOthersSee are derived. Person works out another user
 * from a number, and Persons wraps a row of them for code that takes the converted type.
 */
using Tavorin.Zorvik.App.Access;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Cards.Content;
using Tavorin.Zorvik.Lobby.Wardrobe;

namespace Tavorin.Zorvik.Lobby.Gallery;

/// <summary>Sample users for the gallery and for tests.</summary>
public static class Samples
{
    /// <summary>
    /// One name looks like a text key and one like markup, so a screen that doesn't show names
    /// literally gives itself away.
    /// </summary>
    private static readonly string[] Names =
        ["Odette", "Marlowe", "Ingrid", "Tariq", "Agnes", "Fergus", "Priya", "Bartholomew.92", "btn.ok", "Wei", "Yusuf", "<b>Bold</b>"];

    /// <summary>
    /// The order is that of the dictionary's keys, so a change to the packaged avatars can change
    /// which face a number gets.
    /// </summary>
    private static readonly string[] Faces = [.. PackagedContent.Avatars.Keys];

    /// <summary>The signed-in user.</summary>
    public static UserProfileData Me { get; } = new UserProfileDTO
    {
        UserId = 1,
        UserHash = "7KQ2M9",
        DisplayName = "Rowan",
        Email = "rowan@example.org",
        UserStatus = UserStatusEnumDTO.Online,
        ProfileImageVerifiedStatus = ProfileImageStatusEnumDTO.None,
        UserFlags = new(),
        UserCurrencies = new() { HardCoins = 1250 },
    }.Convert();

    /// <summary>
    /// Static initialisers run from top to bottom, so this must stay below Me, which it copies.
    /// </summary>
    public static UserProfileData Guest { get; } = Me with { IsGuest = true, DisplayName = "Guest-4TXB" };

    /// <summary>A host that offers letters, news, a contact and links.</summary>
    public static Host GenerousHost { get; } = new()
    {
        Contact = "help@example.org",
        SendsNews = true,
        SendsLetters = true,
        Links = new[] { "facebook", "twitter", "instagram", "youtube", "website" }.ToDictionary(name => name, name => $"https://example.org/{name}"),
    };

    /// <summary>Another user than <see cref="Me"/>. A number from 0 always gives the same one.</summary>
    public static UserProfilePublicDTO Person(int number) => new()
    {
        UserId = number + 2,
        UserHash = $"4TB{number:00}XCM",
        DisplayName = Names[number % Names.Length],
        UserStatus = UserStatusEnumDTO.Online + (number % 5),
        UserInventoryItems =
        [
            new()
            {
                Active = true,
                InventoryItem = new() { Id = number, Type = InventoryItemTypeDTO.Avatar, RemoteContentUrl = Faces[number % Faces.Length] },
            },
        ],
    };

    /// <summary>
    /// Persons(3) gives the ids 2, 3 and 4; id 1 belongs to Me. The twelve names repeat, so
    /// Person(12) is called Odette again but has id 14. A count of 0 gives an empty list.
    /// </summary>
    public static IReadOnlyList<UserProfilePublicData> Persons(int count) =>
        [.. Enumerable.Range(0, count).Select(number => new UserProfilePublicData(Person(number)))];

    /// <summary>Avatars to choose from.</summary>
    public static IReadOnlyList<InventoryItemUi.Data> Avatars(int count) =>
    [
        .. Enumerable.Range(0, count).Select(number => Faces[number % Faces.Length]).Select((face, number) => new InventoryItemUi.Data(
            number, face["Avatar_".Length..], [PackagedContent.Avatars[face]], InventoryItemType.Avatar)),
    ];

    /// <summary>
    /// Has the same id as Me, so that a room can recognise the user among its players. It sets no
    /// inventory items, unlike Person, and must also stay below Me.
    /// </summary>
    public static UserProfilePublicDTO MeAsOthersSee { get; } = new()
    {
        UserId = Me.UserId,
        UserHash = Me.UserHash,
        DisplayName = Me.DisplayName,
        UserStatus = UserStatusEnumDTO.Online,
    };
}
