using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.UI.RichText;
using Tavorin.Nimbrel.Util;
using static Tavorin.Nimbrel.UI.Elements;
using LegalChoice = Tavorin.Zorvik.Lobby.Accounts.LegalFlow.LegalChoice;

namespace Tavorin.Zorvik.Lobby.Accounts;

/// <summary>A switch for agreeing to the legal documents. Its text links to them.</summary>
/// <param name="show">Gets the document whose link was pressed.</param>
public sealed class LegalConsent(Choice<LegalChoice> show) : Component
{
    private const string Texts = "view.register.toggle.privacy_policy.label";

    private readonly Label legalText = Label(TextStyle.Small).GrowWidth();

    public Toggle Toggle { get; } = Switch();

    public static LegalConsent Make(Choice<LegalChoice> show) => Row(spacing: 16).GrowWidth().Add(new LegalConsent(show));

    /// <summary>The document behind a link; the terms of use if the link names none.</summary>
    public static LegalChoice Find(string linkId) =>
        Enum.GetNames<LegalChoice>().Contains(linkId) ? Enum.Parse<LegalChoice>(linkId) : LegalChoice.TermsOfUse;

    public static string Text() => FeatureFlags.Enabled(FeatureFlagsConstants.InternationalLegal)
        ? $"{Texts}_international".LocaliseAndFormat(
            Link(LegalChoice.TermsOfUse, "TermsOfUse"), Link(LegalChoice.PrivacyPolicy, "PrivacyPolicy"))
        : Texts.LocaliseAndFormat(Link(LegalChoice.TermsOfUse, "TermsOfServiceAndPrivacyPolicy"));

    protected override void Created()
    {
        legalText.Text = Text();
        legalText.Object.Add(new ClickableRichText()).OnClicked += id => show.Choose(Find(id));
        Object.With(Toggle, legalText).Turning(Toggle);
    }

    private static string Link(LegalChoice document, string text) =>
        $"{Texts}.{text}".Localise().InColor(Theme.Accent).WrapInLinkTags($"{document}");
}
