using Tavorin.Zorvik.Cards.Content;

namespace Tavorin.Zorvik.Table.Seats;

/// <summary>The app's services for the other players at an online table. An offline table doesn't need them.</summary>
/// <param name="Friends">Knows the friends of the local player.</param>
/// <param name="Voice">The voice chat.</param>
/// <param name="Profiles">The data for the players' profiles. If it is null, there are no profiles.</param>
public sealed record TableCompany(ISeatFriends Friends, ISeatVoice Voice, (IPublicProfiles People, ITableLoader Tables)? Profiles)
{
    /// <summary>For a table without friends, voice chat and profiles.</summary>
    public static readonly TableCompany None = new(new NoCompany(), new NoCompany(), Profiles: null);
}
