/*
 * Checks what the user is told or asked at the start: messages from the server, the memory of
 * those already seen, the dialogs that show them, and the legal texts. MessageFlow shows messages
 * one after another and notes them in a persistence, which keeps one file per sign-in and one per
 * install. Tests reopen that persistence from the same folder to see what is really on the disk.
 * Time is that of the test clock, so messages expire when Loop is stepped.
 */
using System.Net;
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Engine.Drawing;
using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Accounts;
using Tavorin.Zorvik.App.Content;
using Tavorin.Zorvik.App.Links;
using Tavorin.Zorvik.App.Messages;
using Tavorin.Zorvik.Backend.Tests;
using static Tavorin.Zorvik.App.Messages.MessageFlow.Result.ResponseType;

namespace Tavorin.Zorvik.App.Tests;

public sealed class NoticeTests : LoopTest
{
    private readonly string folder = Directory.CreateTempSubdirectory("notices-").FullName;

    private static DateTime Now => Clock.UtcNow.UtcDateTime;

    [Fact]
    public void Messages_arrive_as_they_were_published()
    {
        var backend = new Network();
        var messages = new ServerMessages(
            backend.App(), new MediaAssetManager(Directory.CreateTempSubdirectory("media-").FullName, new Web(backend)));
        backend.Tell("""
            {"startupMessages": [
              {"id": 1, "type": "none", "title": "One", "imageUrl": "hearts-title.jpg", "start": "2020-01-01T02:00:00+02:00"},
              {"id": 2, "type": "link", "title": "Two", "imageUrl": "nothing.jpg", "secondaryButtonLink": "app:store"}
            ]}
            """);

        var all = Loop.Await(messages.Get(_ => true, default));
        // A message of the type "none" only has to be accepted.
        Assert.Equal([Message.Type.Accept, Message.Type.Link], all.Select(message => message.MessageType));
        // Times are turned into UTC: two o'clock at an offset of two hours is midnight.
        Assert.Equal(new DateTime(2020, 1, 1), all[0].Start);
        // A picture that can't be loaded is left out and logged, but its message still arrives.
        Assert.Equal((480, null), (all[0].Image?.Width, all[1].Image));
        // Without a button in the reply there is still a main one, with no text of its own, but no
        // second one.
        Assert.Equal((null, null), (all[0].MainButton!.ButtonText, all[0].SecondaryButton));
        Assert.Equal(new Link.Store(), all[1].SecondaryButton!.Link);
        Assert.Contains("ServerMessages: Exception when loading imageUrl http", Assert.Single(Logged, line => line.Contains("nothing.jpg")));

        // Cancelling costs only the picture; the messages are returned all the same.
        Assert.Null(Loop.Await(messages.Get(_ => true, new(canceled: true)))[0].Image);
        backend.Lost = "/startupmessage";
        // If the server can't be reached, there are no messages, and no exception reaches the
        // start.
        Assert.Empty(Loop.Await(messages.Get(_ => true, default)));
    }

    [Fact]
    public void Messages_that_were_seen_stay_away_until_the_next_sign_in_or_for_good()
    {
        var (often, once) = (Make(1), Make(2) with { IsOncePerInstall = true });
        // This message ends right now, so saving it must not make it count as seen.
        var late = Make(3) with { End = Now };
        // Each round opens the files anew, and one message is saved twice, but the file below must
        // list it only once.
        foreach (var message in new[] { often, once, once, late })
            Open(user: 7).Save(message);
        Assert.Equal((true, true, false), Confirmed(user: 7));
        // What was seen since the sign-in counts for any user; what was seen once per install
        // counts only for the user who saw it.
        Assert.Equal((true, false, false), Confirmed(user: 8));
        Assert.Equal(
            """{"Version":"1","Json":"[{\"MessageId\":2,\"UserId\":7,\"ExpirationDate\":\"2026-01-02T00:00:00Z\"}]"}""",
            File.ReadAllText(Path.Combine(folder, "install")));

        Open(user: 7).ClearPerLoginSave();
        Assert.Equal((false, true, false), Confirmed(user: 7));

        // When a message has expired for one user, it is forgotten for all.
        Open(user: 8).Save(once with { End = Now.AddDays(9) });
        // Two days in 48 steps of an hour. The entry of user 7 ended after one day, that of user 8
        // would last nine, yet both are gone.
        Loop.Step(TimeSpan.FromDays(2).TotalSeconds, frame: 3600);
        Assert.Equal((false, false, false), Confirmed(user: 8));

        (bool, bool, bool) Confirmed(long user)
        {
            var seen = Open(user);
            return (seen.IsConfirmed(often), seen.IsConfirmed(once), seen.IsConfirmed(late));
        }
    }

    [Fact]
    public void What_one_server_has_told_is_no_news_of_another()
    {
        var (often, once) = (Make(1), Make(2) with { IsOncePerInstall = true });
        string?[] servers = ["http://192.168.1.5:8080", "http://192.168.1.6:8080", null];
        foreach (var server in servers)
        {
            // Checked before saving, so anything that a server earlier in the list had left behind
            // would show up here.
            Assert.False(Open(server).IsConfirmed(often) || Open(server).IsConfirmed(once));
            Open(server).Save(often);
            Open(server).Save(once);
        }
        Assert.All(servers, server => Assert.True(Open(server).IsConfirmed(often) && Open(server).IsConfirmed(once)));

        LocalMessagePersistence Open(string? server) => LocalMessagePersistence.Open(folder, server, userId: 7);
    }

    [Fact]
    public void Without_a_writable_disk_messages_stay_away_until_the_app_ends()
    {
        // A folder is where the file should be, so writing fails as on a full disk.
        Directory.CreateDirectory(Path.Combine(folder, "login"));
        Directory.CreateDirectory(Path.Combine(folder, "install"));
        // This object remembers in memory what it can't write, so it must be kept while the app
        // runs. A new one finds nothing, as the last line shows.
        var seen = Open(user: 7);
        seen.ClearPerLoginSave();
        seen.Save(Make(1));
        seen.Save(Make(2) with { IsOncePerInstall = true });
        Assert.True(seen.IsConfirmed(Make(1)) && seen.IsConfirmed(Make(2) with { IsOncePerInstall = true }));
        Assert.False(Open(user: 7).IsConfirmed(Make(1)));
    }

    /// <summary>
    /// Only a link message hands on the link of its button, although the main button has one in
    /// every row. Escape declines only a link message; for the others it counts as their one
    /// answer.
    /// </summary>
    [Theory]
    [InlineData(Message.Type.Accept, "Yes", Accept, false)]
    [InlineData(Message.Type.Accept, "Escape", Accept, false)]
    [InlineData(Message.Type.Retry, "Escape", Retry, false)]
    [InlineData(Message.Type.Link, "Yes", Accept, true)]
    [InlineData(Message.Type.Link, "Later", Accept, false)]
    [InlineData(Message.Type.Link, "Escape", Decline, false)]
    public void Message_and_button_decide_the_answer(Message.Type type, string button, MessageFlow.Result.ResponseType response, bool leadsToStore)
    {
        ViewController.Create();
        var message = Make(1) with { MessageType = type, MainButton = new("Yes", new Link.Store()), HasCloseButton = true };
        if (type == Message.Type.Link)
            message = message with { SecondaryButton = new("Later") };
        var flow = new MessageFlow(Open(user: 7));
        var unseen = Picture.Draw(2, 1, _ => { });
        // The first message starts tomorrow, so it is passed over without a dialog, and the flow
        // disposes of its picture.
        var answer = flow.Execute([message with { Start = Now.AddDays(1), Image = unseen }, message], default);
        Loop.Step(1);
        if (button == "Escape")
            BackHandler.KeyReleased();
        else
            Press(button);
        Loop.Step(1);
        Assert.Equal(new MessageFlow.Result(response, leadsToStore ? new Link.Store() : null), answer.Result);
        // A message counts as seen whatever the answer was, even after Escape.
        Assert.True(Open(user: 7).IsConfirmed(message));
        Assert.Equal(IntPtr.Zero, unseen.Image.Handle);
        // The message is known by now, so the flow ends with Accept and needs no button.
        Assert.Equal(Accept, Loop.RunUntilEnd(flow.Execute([message], default)).Response);
    }

    [Fact]
    public void A_message_of_an_unknown_kind_is_skipped()
    {
        ViewController.Create();
        // No kind has the number 4 here. The flow goes on to the next message and doesn't note
        // this one as seen.
        var answer = new MessageFlow(Open(user: 7)).Execute([Make(1) with { MessageType = (Message.Type)4 }, Make(2)], default);
        Loop.Step(1);
        Press("btn.ok");
        Assert.True(Loop.RunUntilEnd(answer).Accepted);
        Assert.Equal((false, true), (Open(user: 7).IsConfirmed(Make(1)), Open(user: 7).IsConfirmed(Make(2))));
    }

    [Fact]
    public void A_dialog_that_takes_the_place_of_the_last_message_stays()
    {
        ViewController.Create();
        var messages = new MessageFlow(new EmptyMessagePersistence()).Execute([Make(1)], default);
        Loop.Step(1);
        // The new dialog takes the place of the message, which ends the flow. As the flow ends, it
        // must not close a dialog that isn't its own.
        var question = Dialog.ShowYesNoMessage("Wrong password", "", default);
        Loop.Step(1);
        Assert.True(messages.IsCompleted);
        Assert.False(question.IsCompleted);
        Assert.Contains("Wrong password", Texts);
    }

    [Fact]
    public void A_blocking_message_stays_until_it_is_cancelled()
    {
        ViewController.Create();
        using var end = new CancellationTokenSource();
        var answer = new MessageFlow(new EmptyMessagePersistence()).Execute([Make(1) with { MessageType = Message.Type.Blocking }], end.Token);
        Loop.Step(5);
        Assert.Contains("Title", Texts);
        Assert.False(answer.IsCompleted);
        // Cancelling is the only way out tried here. It closes the dialog and counts as accepted
        // rather than throwing.
        end.Cancel();
        Loop.Step(1);
        Assert.True(answer.Result.Accepted);
        Assert.Empty(Texts);
    }

    /// <summary>
    /// A document that needs agreement has to be signed if no version was signed before, and
    /// updated if one was. If either document is missing from the reply, the state is Invalid.
    /// </summary>
    [Theory]
    [InlineData("""{"eula":{"requiresUserAgreement":false},"privacy":{"requiresUserAgreement":false}}""", LegalState.Signed)]
    [InlineData("""{"eula":{"signedVersionNumber":1},"privacy":{"requiresUserAgreement":true}}""", LegalState.MustSign)]
    [InlineData("""{"eula":{"requiresUserAgreement":true,"signedVersionNumber":1},"privacy":{"signedVersionNumber":0.5}}""", LegalState.MustUpdate)]
    [InlineData("""{"eula":{"requiresUserAgreement":true}}""", LegalState.Invalid)]
    [InlineData("", LegalState.Invalid)]
    public void An_answer_tells_what_the_user_has_to_sign_and_a_broken_one_is_reported(string reply, LegalState state)
    {
        var legal = new LegalServices(new Recorder { Reply = _ => (HttpStatusCode.OK, reply) }.Client());
        Assert.Equal(state, Loop.RunUntilEnd(legal.GetLegalState(7)));
        // Only a broken reply leaves an exception in the log.
        Assert.Equal(state == LegalState.Invalid, Logged.Exists(line => line.Contains("Exception")));
    }

    /// <summary>
    /// If the first signature fails, the second isn't sent, and SignLegal still ends without
    /// throwing.
    /// </summary>
    [Theory]
    [InlineData(HttpStatusCode.OK, "PUT /legal/7/signEula PUT /legal/7/signPrivacy")]
    [InlineData(HttpStatusCode.BadGateway, "PUT /legal/7/signEula")]
    public void The_second_document_is_signed_after_the_first(HttpStatusCode status, string requests)
    {
        var backend = new Recorder { Reply = _ => (status, "") };
        Loop.RunUntilEnd(new LegalServices(backend.Client()).SignLegal(7));
        // Keeps only the method and the path of each recorded request.
        Assert.Equal(requests, string.Join(' ', backend.Requests.Select(line => string.Join(' ', line.Split(' ')[..2]))));
    }

    [Fact]
    public void The_legal_texts_stay_in_memory_until_they_are_released()
    {
        var loads = 0;
        var texts = new LocalLegalProvider(() =>
        {
            loads++;
            return new LegalStore("**Eula**", "Privacy", "Caoo");
        });
        Assert.Equal("<b>Eula</b>", texts.GetEula().Trim());
        texts.GetCaoo();
        texts.Release();
        // The first two texts share one load. After Release the next text needs another, which
        // makes two.
        Assert.Equal(("Privacy", 2), (texts.GetPrivacy().Trim(), loads));
    }

    /// <summary>
    /// Valid from now for one day, with no buttons, picture or close button; tests change what they
    /// need.
    /// </summary>
    private static Message Make(long id) => new(Message.Type.Accept, id, "Title", "Body", Now, Now.AddDays(1));

    /// <summary>
    /// Reads both files again, as a new start would. Only the install file is told the user.
    /// </summary>
    private LocalMessagePersistence Open(long user) => new(new(Path.Combine(folder, "login")), new(Path.Combine(folder, "install"), user));
}
