using Tavorin.Nimbrel.Events;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Nimbrel.UI.Components;

public enum ContentType
{
    Standard,
    Password,
}

/// <summary>
/// A text field for forms. It can hide a password and show it again. After a failed check, a screen marks it red with a text below that says what
/// is wrong, until the next keystroke.
/// </summary>
public sealed class TextInput(TextField entry) : Component
{
    private readonly Button showPasswordButton = Button(Icons.Eye);
    private readonly LocalisableText placeholder = new("", text => entry.Placeholder = text);
    private readonly Label problem = Label(TextStyle.Small with { Color = Theme.TextWarn }).GrowWidth();
    private bool showPassword;

    /// <summary>Raised each time the user has finished writing.</summary>
    public event Action? EndEdit;

    /// <summary>The field itself, for its length, its look and its keystrokes.</summary>
    public TextField Field => entry;

    public string Text
    {
        get => Field.Text;
        set => Field.Text = value;
    }

    public ContentType ContentType
    {
        get;
        set
        {
            field = value;
            Refresh();
        }
    }

    public bool ErrorMode
    {
        get;
        set
        {
            field = value;
            Refresh();
        }
    }

    /// <summary>The key of the text below the field in <see cref="ErrorMode"/>. Empty if there is none.</summary>
    public string ErrorKey
    {
        get;
        set
        {
            field = value;
            Refresh();
        }
    } = "";

    public string PlaceholderKey
    {
        get => placeholder.Key;
        set => placeholder.Key = value;
    }

    public static TextInput Make(string placeholderKey, ContentType contentType = ContentType.Standard)
    {
        var entry = Field();
        var input = Column(spacing: 6).Add(new TextInput(entry));
        (input.PlaceholderKey, input.ContentType) = (placeholderKey, contentType);
        return input;
    }

    public void GiveFocus(bool focus) => Field.HasFocus = focus;

    /// <summary>Waits until the user has finished writing, and answers the text.</summary>
    public Task<string> SelectEndEdit(CancellationToken ct) =>
        NextEvent.Value<string>(this, handler => Field.EditEnded += handler, handler => Field.EditEnded -= handler, ct);

    protected override void Created()
    {
        Object.Add(placeholder);
        Object.With(entry.GrowWidth().With(showPasswordButton.At(Align.Right)), problem);
        Field.Changed += _ => ErrorMode = false;
        Field.EditEnded += _ => EndEdit?.Invoke();
        showPasswordButton.Clicked += () =>
        {
            showPassword = !showPassword;
            Refresh();
        };
        // Else a password typed after Tab would press this button in place of filling the next field.
        showPasswordButton.TakesFocus = false;
        Refresh();
    }

    private void Refresh()
    {
        var secret = ContentType == ContentType.Password;
        showPasswordButton.ShownIf(secret);
        showPasswordButton.Object.Find<IconPicture>()!.Icon = showPassword ? Icons.Eye : Icons.EyeOff;
        Field.RoomAtEnd = secret ? ButtonHeight : 0;
        Field.Masked = secret && !showPassword;
        Field.Look = ErrorMode ? FieldLook.Error : FieldLook.Default;
        problem.ShownIf(ErrorMode && ErrorKey.Length > 0).Text = ErrorKey.Localise();
    }
}
