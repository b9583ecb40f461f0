/*
 * Shows one of three legal texts below a row of tabs. Tabs and links inside the texts both end in
 * Open, which tells by the address whether to change the text or to leave for the web.
 */
using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.UI.RichText;
using Tavorin.Zorvik.App.Managers;
using Tavorin.Zorvik.App.Services;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Client.Development;

/// <summary>The legal texts, to be read. Their links lead from one to the other, and out to the web.</summary>
internal sealed class LegalPage() : DevelopmentPage("Legal texts", "As everybody reads them who makes an account.")
{
    private const float LineLength = 760;

    /// <summary>
    /// An address has to be written exactly as in the links of the texts, since Open compares the
    /// whole string.
    /// </summary>
    private static readonly (string Address, string Title, Func<ILegalProvider, string> Read)[] Documents =
    [
        ("./eula", "Terms of use", texts => texts.GetEula()),
        ("./privacy_policy", "Privacy policy", texts => texts.GetPrivacy()),
        ("./caoo", "Playing together", texts => texts.GetCaoo()),
    ];

    private readonly ILegalProvider texts = DI.Get<ILegalProvider>();
    private readonly Label label = Label(TextStyle.Body with { LineHeight = 1.25f }).Width(LineLength);
    private readonly SceneObject tabs = Row(spacing: 8);
    private ScrollArea page = null!;

    protected override SceneObject BuildContent()
    {
        label.Object.Add(new ClickableRichText()).OnClicked += Open;
        // Has to exist before the first Open below, which sets its position.
        page = Scroll(Column(padding: new Insets(0, 28), align: Align.Upper).With(label)).GrowWidth().GrowHeight();
        Open(Documents[0].Address);
        return Column(spacing: 16, align: Align.Upper).GrowWidth().GrowHeight().With(
            tabs, Panel(padding: new Insets(8, 0)).GrowWidth().GrowHeight().With(page));
    }

    protected override void Destroyed() => texts.Release();

    private void Open(string address)
    {
        // If nothing fits, Array.Find gives back an empty tuple whose Read is null, and the
        // pattern fails: “./eula” opens here, any other address goes to OpenUrl.
        if (Array.Find(Documents, document => document.Address == address) is not { Read: { } read })
        {
            AppManager.OpenUrl(address);
            return;
        }
        label.Text = read(texts);
        // Otherwise a new text would begin wherever the last one had been scrolled to.
        page.Position = Align.UpperLeft;
        // The tabs are made anew each time, so that just the open one has the accent.
        tabs.DestroyChildren();
        foreach (var document in Documents)
        {
            var tab = Button(document.Title, document.Address == address ? ButtonStyle.Accent : ButtonStyle.Quiet);
            tab.Clicked += () => Open(document.Address);
            tabs.With(tab);
        }
    }
}
