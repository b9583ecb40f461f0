/*
 * Tests how legal documents are shown, agreed to and refused. LegalFlow and LegalController start
 * tasks that open screens; a test keeps the task, steps the loop so that screens can appear,
 * presses buttons, and then looks at the task, the screens and the requests that reached the
 * network. The texts come from Documents, which are short enough to tell at a glance which one is
 * open.
 */
using Tavorin.Nimbrel.UI.RichText;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Accounts;
using Tavorin.Zorvik.Lobby.Accounts;
using LegalChoice = Tavorin.Zorvik.Lobby.Accounts.LegalFlow.LegalChoice;

namespace Tavorin.Zorvik.Lobby.Tests.Accounts;

public sealed class LegalTests : LobbyTest
{
    /// <summary>
    /// Ten characters, so with its line break a line takes eleven.
    /// </summary>
    private const string Line = "0123456789";

    public LegalTests()
    {
        Start("Rowan");
        DI.Register<ILegalProvider>(new Documents(), DI.StartScope("documents"));
    }

    /// <summary>
    /// Upper and lower case count as the same. The document is looked up only behind "legal", so
    /// "store/caoo" gives the terms of use, as do a missing or unknown name and null.
    /// </summary>
    [Theory]
    [InlineData("legal/PP", LegalChoice.PrivacyPolicy)]
    [InlineData("LEGAL/privacy_policy", LegalChoice.PrivacyPolicy)]
    [InlineData("legal/tou", LegalChoice.TermsOfUse)]
    [InlineData("legal/eula", LegalChoice.TermsOfUse)]
    [InlineData("legal/caoo", LegalChoice.CAOO)]
    [InlineData("legal/other", LegalChoice.TermsOfUse)]
    [InlineData("legal", LegalChoice.TermsOfUse)]
    [InlineData("store/caoo", LegalChoice.TermsOfUse)]
    [InlineData(null, LegalChoice.TermsOfUse)]
    public void A_link_names_a_document(string? link, LegalChoice document) => Assert.Equal(document, LegalFlow.GetLegalStartData(link));

    [Fact]
    public void A_user_agrees_to_the_documents_only_once()
    {
        var signing = LegalFlow.ExecuteSign(App, default);
        Loop.Step(1);
        Assert.Null(FindButton("close"));
        Press("Go on");
        // Two taps switch the consent on and off again, so "Go on" must still be without effect.
        Loop.Pointer.Tap(Seen<Toggle>().Single());
        Loop.Pointer.Tap(Seen<Toggle>().Single());
        Press("Go on");
        Loop.Step(1);
        Assert.False(signing.IsCompleted);

        Loop.Pointer.Tap(Seen<Toggle>().Single());
        Press("Go on");
        Loop.Step(1);
        Assert.True(signing.IsCompletedSuccessfully);
        Assert.Empty(Seen<LegalView>());
        Assert.Equal(2, Network.Requests.Count(line => line.Contains("/sign")));

        // The second call ends within a tenth of a second and without a press, because the consent
        // is already known.
        signing = LegalFlow.ExecuteSign(App, default);
        Loop.Step(0.1);
        Assert.True(signing.IsCompletedSuccessfully);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_user_who_does_not_agree_can_sign_out_or_erase_the_account(bool forGood)
    {
        var signing = LegalFlow.ExecuteSign(App, default);
        Loop.Step(1);
        Press("I don’t agree");
        Loop.Step(1);
        Press("close");
        Loop.Step(1);
        // The documents are open again.
        Press("I don’t agree");
        Loop.Step(1);
        Press(forGood ? "To the settings" : "Sign out");
        Loop.Step(1);
        if (forGood)
        {
            Press("view.settings.account.guest.button.deactivate");
            Loop.Step(1);
            Press("Yes");
            Loop.Step(1);
            Press("Goodbye");
            Loop.Step(1);
            Assert.Null(Users.GuestUserCredentials);
        }
        // The task ends successfully although the user has refused. A caller can't take its end
        // for consent and has to look at whether somebody is still signed in.
        Assert.Equal((true, false), (signing.IsCompletedSuccessfully, Users.LoggedIn));
        Assert.DoesNotContain(Network.Requests, line => line.Contains("/sign") && line.StartsWith("PUT"));
    }

    [Fact]
    public void Without_an_answer_of_the_backend_signing_fails()
    {
        Network.Lost = "/check";
        Assert.Equal("Signing failed", Assert.Throws<InvalidOperationException>(() => Run(LegalFlow.ExecuteSign(App, default))).Message);

        // If the backend doesn't answer within a few seconds, signing fails, too.
        Network.Lost = null;
        Network.Held = "/check";
        var signing = LegalFlow.ExecuteSign(App, default);
        // Seven seconds are longer than the flow waits for the held answer. The task then fails
        // instead of hanging.
        Loop.Step(7);
        Assert.True(signing.IsFaulted);
    }

    [Fact]
    public void Changes_can_be_agreed_to_at_once_or_after_reading_and_a_cancelled_question_goes()
    {
        var update = LegalController.Update(App, default);
        Loop.Step(1);
        Press("I agree");
        Loop.Step(1);
        Assert.True(update.IsCompletedSuccessfully);

        using var end = new CancellationTokenSource();
        update = LegalController.Update(App, end.Token);
        Loop.Step(1);
        Press("Read the terms first");
        Loop.Step(1);
        Assert.Single(Seen<LegalView>());
        // Cancelling has to take away whatever is open at that moment: here the documents, further
        // down the question itself.
        end.Cancel();
        Loop.Step(1);
        Assert.True(update.IsCanceled);

        using var endOfQuestion = new CancellationTokenSource();
        update = LegalController.Update(App, endOfQuestion.Token);
        Loop.Step(1);
        endOfQuestion.Cancel();
        Loop.Step(1);
        Assert.True(update.IsCanceled);
        Assert.Empty(Seen<DialogView>());
        Assert.Empty(Seen<LegalView>());
    }

    [Fact]
    public void Two_requests_for_a_document_open_only_one_screen()
    {
        LegalFlow.ExecuteShow(App, LegalChoice.TermsOfUse, default).Forget();
        var reading = LegalFlow.ExecuteShow(App, "legal/pp", default);
        Loop.Step(1);
        Assert.Single(Seen<LegalView>());
        // The later request decides what the one screen shows.
        Assert.Contains(Texts, text => text.StartsWith("privacy"));

        Click("./CAOO");
        Assert.Contains("caoo", Texts);
        Press("Terms of use");
        // This press follows the other too quickly to bring its text: "eula" is still there. After
        // a second the same press works, as the web link clicked next stands only in the privacy
        // text.
        Press("Privacy policy");
        Assert.Contains("eula", Texts);
        Loop.Step(1);
        Press("Privacy policy");
        Click("https://example.org/");
        // The link to the other document was opened inside the app, so the machine has been given
        // the web link alone.
        Assert.Equal(["https://example.org/"], ((ManualMachine)Loop.Machine).OpenedLinks);

        Press("close");
        Loop.Step(1);
        Assert.True(reading.IsCompletedSuccessfully);
        Assert.Empty(Seen<LegalView>());
    }

    [Theory]
    [InlineData(10_000, 1)]
    [InlineData(10_011, 2)]
    [InlineData(25_000, 3)]
    public void Long_texts_are_cut_between_two_lines(int length, int parts)
    {
        var text = string.Join('\n', Enumerable.Repeat(Line, 3000))[..length];
        var cut = LegalView.Cut(text).ToList();
        // The line break at a cut belongs to neither piece, so joining the pieces with line breaks
        // restores the text. 10,011 characters are 910 whole lines and one character more, which
        // takes a second piece.
        Assert.Equal(text, string.Join('\n', cut));
        Assert.Equal(parts, cut.Count);
        // Without a line break there is no place to cut, so even 30,000 characters stay in one
        // piece.
        Assert.Equal([new string('x', 30_000)], LegalView.Cut(new string('x', 30_000)));
    }

    /// <summary>
    /// Taps the middle of the place where the link is drawn. It needs exactly one rich text on the
    /// screen and one link with this ID in it.
    /// </summary>
    private void Click(string link)
    {
        var text = Seen<ClickableRichText>().Single().Object.Get<Label>()!;
        Loop.Pointer.Tap(text.Object.ToWorld(text.Links.Single(one => one.Id == link).Place.Centre));
        Loop.Step(1);
    }

    private sealed class Documents : ILegalProvider
    {
        public string GetEula() => "eula";

        public string GetPrivacy() => "privacy <link=./CAOO>more</link> <link=https://example.org/>web</link>";

        public string GetCaoo() => "caoo";

        public void Release()
        {
        }
    }
}
