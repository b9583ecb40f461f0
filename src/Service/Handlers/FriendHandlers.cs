/*
 * Binds the friend operations of the user API to the methods of Friends. No entry names an access,
 * so Access.Owner holds throughout: the sender must be signed in, and a "{userId}" in the path
 * must be their own.
 */
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Service.Social;

namespace Tavorin.Zorvik.Service.Handlers;

internal static class FriendHandlers
{
    public static void AddTo(HandlerTable table)
    {
        table.Add(UserApi.GetFriends, Friends.Of);
        table.Add(UserApi.GetFriendRequestsInbox, Friends.RequestsTo);
        table.Add(UserApi.GetFriendRequestsOutbox, Friends.RequestsFrom);
        table.Add(UserApi.SendFriendRequest, Friends.Ask);
        table.Add(UserApi.CancelFriendRequest, Friends.Cancel);
        table.Add(UserApi.RespondFriendRequest, (call, userId, friendId, answer) => Friends.Answer(call, userId, friendId, answer.Rsvp));
        table.Add(UserApi.AddFriendImmediate, Friends.Add);
        table.Add(UserApi.RemoveFriend, Friends.Part);
    }
}
