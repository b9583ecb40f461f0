using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Nimbrel.Logging;
using Tavorin.Nimbrel.Services;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Access;
using Tavorin.Zorvik.App.Friends;
using Tavorin.Zorvik.App.Links;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Lobby.Accounts;

namespace Tavorin.Zorvik.Lobby.Social;

/// <summary>Follows a friend's link: makes the two users friends, if need be after a sign-in or with a new account.</summary>
public sealed class FriendReferralFlow(AppPass app)
{
    private const string Texts = "friend_referral.";

    private static readonly IZorvikLogger Logger = IZorvikLogger.Create<FriendReferralFlow>();

    private enum Outcome
    {
        Added,

        /// <summary>The user has made an account, and if the referrer has room, the backend has made the two users friends with it.</summary>
        Registered,

        /// <summary>The user didn't want to, or there was nothing to do.</summary>
        Declined,

        /// <summary>The two users aren't friends, and a dialog has said why.</summary>
        Failed,
    }

    /// <summary>Answers with the friends page if the user wants to invite others; null if not.</summary>
    public async Task<Link?> Execute(Link.Referral link, CancellationToken ct)
    {
        if (await FindReferrer(link, ct) is not { } referrer)
            return null;
        var name = Label.Escape(referrer.DisplayName ?? "");
        // Whether the user has to confirm the address may have changed since the sign-in: the host can add letters at any time.
        if (app.Users.LoggedIn)
            await Busy.Cover(app.Users.UpdateProfile, ct);
        while (true)
        {
            var outcome = app.Users.UserProfile is { IsGuest: false, UserFlags.Activated: true }
                ? await AddFriend(referrer, name, mustAsk: true, ct)
                : await SignIn(referrer, name, ct);
            switch (outcome)
            {
                case Outcome.Added:
                    return await TellAdded(name, ct);
                case Outcome.Registered:
                    return await Welcome(referrer, name, ct);
                case Outcome.Failed when await AskRetry(name, ct):
                    break;
                default:
                    return null;
            }
        }
    }

    private static Task Tell(string title, string body, string argument, CancellationToken ct) =>
        Dialog.ShowMessage($"{Texts}{title}.title".Localise(), $"{Texts}{body}".LocaliseAndFormat(argument), ct);

    private static async Task<bool> AskRetry(string name, CancellationToken ct)
    {
        var answer = await Dialog.ShowYesNoMessage(
            $"{Texts}error.title".Localise(),
            $"{Texts}error.body".LocaliseAndFormat(name),
            $"{Texts}button.retry".Localise(),
            $"{Texts}button.skip".Localise(),
            ct);
        return answer.Yes;
    }

    /// <summary>Shows a message with a button for inviting friends. Answers with the friends page if it was pressed.</summary>
    private static async Task<Link?> OfferToInvite(string title, string body, CancellationToken ct)
    {
        var answer = await Dialog.ShowMessageWithCloseButton(
            $"{Texts}{title}.title".Localise(), body, $"{Texts}button.invite_friends".Localise(), ct, DialogOrientation.Landscape);
        return answer == DialogResult.Cancel ? null : new Link.Social(ShareUserId: true, SocialState.Friends);
    }

    /// <summary>Finds the user whom the link names. Null if there is none, or if that user is a guest.</summary>
    private async Task<UserProfilePublicData?> FindReferrer(Link.Referral link, CancellationToken ct)
    {
        if (link.UserHash is not { } named)
        {
            Logger.Warning("UserHash was empty, skipping.");
            return null;
        }
        var search = app.Friends.FindOtherUser(named);
        var referrer = await Patience.Cover(search, ct) ? (await search).User : null;
        if (referrer is { IsGuest: false })
            return referrer;
        // The part behind the dash is the other user's secret, so it isn't logged or shown.
        var hash = named.Split('-')[0];
        Logger.Warning($"User with hash {hash} {(referrer is null ? "could not be found" : "is a guest")}, skipping.");
        if (referrer is null && link.Server is { } server && !IsOwn(server))
            await OfferServer(link, server, ct);
        else
            await Tell("invalid", referrer is null ? "invalid.non_existent" : "invalid.guest", Label.Escape(hash), ct);
        return null;
    }

    private bool IsOwn(string server) =>
        Web.IsAddress(server, out var address) && Web.IsAddress(app.Backend.Server, out var own) && address == own;

    /// <summary>Offers to follow the link on its own server. An app that was started with a server's address stays there.</summary>
    private async Task OfferServer(Link.Referral link, string address, CancellationToken ct)
    {
        var name = Label.Escape(address);
        if (!app.Servers.IsFree || ServerChoice.Read(address) is not { Count: > 0 } servers)
            await Tell("invalid", "invalid.other_server", name, ct);
        else if (await Dialog.Confirm($"{Texts}move", ct, name))
        {
            var outcome = await Busy.Cover(end => app.Servers.Join(servers, end, link.Text), ct);
            if (outcome != JoinOutcome.Joined)
                await Tell("invalid", $"invalid.{$"{outcome}".ToLowerInvariant()}_server", name, ct);
        }
    }

    /// <summary>
    /// Signs in a user who is a guest or has no account yet. The device keeps the guest's credentials. A user who is signed in already
    /// confirms the address first: without that, nobody can follow a friend's link.
    /// </summary>
    private async Task<Outcome> SignIn(UserProfilePublicData referrer, string name, CancellationToken ct)
    {
        var isKnown = app.Users.UserProfile is { IsGuest: false };
        if (!isKnown)
            await app.Users.TryLogout();
        var outcome = await new OnboardingController(app).Execute(OnboardingController.Data.CreateFriendReferral(referrer), ct) switch
        {
            OnboardingController.Result.Registered => Outcome.Registered,
            OnboardingController.Result.LoggedIn => await AddFriend(referrer, name, mustAsk: isKnown, ct),
            OnboardingController.Result.Quit => Outcome.Declined,
            _ => Outcome.Failed,
        };
        // If the documents can't be shown now, the user is asked to agree when this journey has ended.
        if (outcome is not (Outcome.Added or Outcome.Registered))
            return outcome;
        await AppManager.Try(() => LegalFlow.ExecuteSign(app, ct));
        return app.Users.LoggedIn ? outcome : Outcome.Declined;
    }

    private async Task<Outcome> AddFriend(UserProfilePublicData referrer, string name, bool mustAsk, CancellationToken ct)
    {
        if (referrer.UserId == app.Users.UserProfile?.UserId)
        {
            await Tell("invalid", "invalid.own", name, ct);
            return Outcome.Declined;
        }
        // The referrer may have ended the friendship, which this app doesn't know yet.
        if (app.Friends.IsFriend(referrer))
            await Busy.Cover(app.Friends.UpdateAll, ct);
        if (app.Friends.IsFriend(referrer))
        {
            await Tell("invalid", "invalid.already_friends", name, ct);
            return Outcome.Declined;
        }
        if (mustAsk && !(await Dialog.ShowYesNoMessage(
            $"{Texts}confirm_add.title".Localise(), $"{Texts}confirm_add.body".LocaliseAndFormat(name), ct)).Yes)
            return Outcome.Declined;
        switch (await Busy.Cover(AppManager.Try(() => app.Friends.AddFriendImmediate(referrer, ct)).WaitAsync, ct))
        {
            case null:
                return Outcome.Added;
            case ApiException { Error: "NOT_INVITED" }:
                return await OfferToAsk(referrer, name, ct);
            case var error:
                await Dialog.ShowException(error, ct);
                return Outcome.Failed;
        }
    }

    /// <summary>Offers to send a request. After the referrer has removed the user, the link alone doesn't make them friends.</summary>
    private async Task<Outcome> OfferToAsk(UserProfilePublicData referrer, string name, CancellationToken ct)
    {
        var answer = await Dialog.ShowYesNoMessage(
            $"{Texts}ask.title".Localise(), $"{Texts}ask.body".LocaliseAndFormat(name),
            $"{Texts}button.ask".Localise(), $"{Texts}button.skip".Localise(), ct);
        if (!answer.Yes)
            return Outcome.Declined;
        var (asked, error) = await Busy.Cover(app.Friends.Invite(referrer.UserHash!).WaitAsync, ct);
        if (error is not null)
        {
            await Dialog.ShowException(error, ct);
            return Outcome.Failed;
        }
        if (asked == InviteOutcome.Sent)
            await Tell("asked", "asked.body", name, ct);
        else
            await asked.Tell(ct);
        return Outcome.Declined;
    }

    private async Task<Link?> TellAdded(string name, CancellationToken ct)
    {
        var goals = await Busy.Cover(app.Events.TryGetAchievements, ct);
        var next = goals.Where(goal => goal is { Goal.EventType: EventTypes.ReferredAFriend, IsAchieved: false }).MaxBy(goal => goal.Goal.Limit);
        if (next is null)
        {
            await Tell("friend_added", "friend_added.body", name, ct);
            return null;
        }
        const string Title = "friend_added_invite_new_friend";
        return await OfferToInvite(Title, $"{Texts}{Title}.body".LocaliseAndFormat(name, next.RemainingTillAchieved), ct);
    }

    private async Task<Link?> Welcome(UserProfilePublicData referrer, string name, CancellationToken ct)
    {
        const string Title = "welcome_new_user";
        var (referral, welcome) = await Busy.Cover(CollectRewards, ct);
        // The referrer may have no room for one more friend.
        var areFriends = await Busy.Cover(app.Friends.UpdateAll, ct) is not null || app.Friends.IsFriend(referrer);
        var which = !areFriends ? "body_not_friends" : referral == 0 ? "body_alt" : welcome == 0 ? "body_referral" : "body";
        return await OfferToInvite(Title, $"{Texts}{Title}.{which}".LocaliseAndFormat(name, referral, welcome), ct);
    }

    /// <summary>Collects the coins for joining by a link and for a new account. A former guest has had the latter already.</summary>
    private async Task<(int Referral, int Welcome)> CollectRewards(CancellationToken ct)
    {
        var goals = await app.Events.TryGetAchievements(ct);
        return (await Collect(EventTypes.ReferredByFriend), await Collect(EventTypes.CreateAccount));

        async Task<int> Collect(int type)
        {
            var goal = goals.FirstOrDefault(goal => goal.Goal.EventType == type);
            if (goal is not { IsAchieved: true, Reward: { RewardState: RewardState.Unclaimed } reward })
                return 0;
            await AppManager.Try(() => app.Events.ClaimReward(reward, ct));
            return reward.Diamonds;
        }
    }
}
