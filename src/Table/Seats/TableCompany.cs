using Tavorin.Zorvik.Cards.Content;

namespace Tavorin.Zorvik.Table.Seats;

/// <summary>What the app knows of the people at an online table. A table on this device does without.</summary>
/// <param name="Friends">Knows the friends of the local player.</param>
/// <param name="Voice">Lets the players hear each other.</param>
/// <param name="Profiles">Lets them look at each other. Without it nobody can.</param>
public sealed record TableCompany(ISeatFriends Friends, ISeatVoice Voice, (IPublicProfiles People, ITableLoader Tables)? Profiles)
{
    /// <summary>Of a device that knows nobody.</summary>
    public static readonly TableCompany None = new(new NobodyKnown(), new NobodyKnown(), Profiles: null);
}
