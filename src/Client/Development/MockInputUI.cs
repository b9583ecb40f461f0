/*
 * Lets a developer fill in one seat; a press on the face moves on to the next. The placeholders
 * are real defaults, which the getters return for empty fields.
 */
using System.Globalization;
using Tavorin.Zorvik.Cards.Content;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Client.Development;

/// <summary>Who sits on one seat: a face, a name and a user id. What is left empty is as the field suggests.</summary>
internal sealed class MockInputUI(int seat) : Component
{
    private static readonly string[] Faces = [.. PackagedContent.Avatars.Keys];

    /// <summary>
    /// Seat 0 is “You” with the id 1, seat 2 is “Player 3” with the id 3, so untouched seats never
    /// share an id.
    /// </summary>
    private readonly TextField inputUserName = Field(seat == 0 ? "You" : $"Player {seat + 1}");
    private readonly TextField inputUserID = Field((seat + 1).ToString(CultureInfo.InvariantCulture));
    private Sprite picture = null!;
    /// <summary>
    /// Each seat starts with another face, so there have to be at least as many faces as seats.
    /// </summary>
    private int face = seat;

    /// <summary>The content id of the chosen face.</summary>
    public string SelectedImage => Faces[face];

    public string GetUserName() => Written(inputUserName);

    public string GetUserID() => Written(inputUserID);

    public static MockInputUI Make(int seat) => Panel(spacing: 14).Width(244).Add(new MockInputUI(seat));

    protected override void Created()
    {
        picture = new SceneObject("face") { Size = new(84) }.Add(new Sprite());
        // After the last face comes the first: with five, (4 + 1) % 5 = 0.
        picture.Object.AsButton(() => Show((face + 1) % Faces.Length));
        Object.Get<Column>()!.Alignment = Align.Upper;
        Object.With(picture, Labelled("Name", inputUserName), Labelled("User id", inputUserID));
        Show(face);
    }

    private static SceneObject Labelled(string name, TextField field) =>
        Column(spacing: 6).GrowWidth().With(Label(TextStyle.Note, name), field.GrowWidth());

    /// <summary>
    /// Spaces alone count as empty.
    /// </summary>
    private static string Written(TextField field) => field.Text.Trim() is { Length: > 0 } text ? text : field.Placeholder;

    private void Show(int chosen)
    {
        // Set first, since SelectedImage reads it in the next line.
        face = chosen;
        picture.Artwork = PackagedContent.Avatars[SelectedImage];
    }
}
