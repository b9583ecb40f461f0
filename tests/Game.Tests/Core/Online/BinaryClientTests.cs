using Tavorin.Zorvik.Game.Core.Binary;
using Tavorin.Zorvik.Game.Core.Online;
using Tavorin.Zorvik.Game.Euchre;

namespace Tavorin.Zorvik.Game.Tests.Core.Online;

public class BinaryClientTests : LoopTest, IMessengerServer
{
    private static readonly EuchreSerializer Serializer = new(new EuchreGameConfig());

    public event Action<uint, byte[]>? OnBinaryMessage;

    public event Action<uint, string>? OnActionMessage
    {
        add { }
        remove { }
    }

    /// <summary>The next question may go to the same player, who then is the only one with a new move time.</summary>
    [Theory]
    [InlineData(0.6f)]
    [InlineData(0)]
    public void An_answer_to_a_settled_question_is_no_answer_to_the_next(float otherTime)
    {
        var person = new BinaryClient<EuchreData>(11, this, new StateFormat<EuchreData>(Serializer));
        var first = EuchreTable.With(EuchrePhase.PickUpCardTrump).WithUpCard("9H") with { InTurnId = 11 };
        var next = first with { Phase = EuchrePhase.PickAnyTrump, PlayerMoveDuration = first.PlayerMoveDuration.With(11, 35).With(12, otherTime) };
        using var settled = new CancellationTokenSource();
        person.Ask(first, 11, settled.Token).Forget();
        settled.Cancel();
        var asked = person.Ask(next, 11, default);

        // The player passed while the connection was lost. By then, a computer player had passed in his place.
        Answer(first);
        Loop.Step(0.1);
        Assert.False(asked.IsCompleted);

        // An older app sends how long the player took.
        Answer(next with { PlayerMoveDuration = next.PlayerMoveDuration.With(11, 2) });
        Loop.Step(0.1);
        Assert.Equal(TrumpData.Passed, asked.Result.Trump);

        void Answer(EuchreData question) => OnBinaryMessage!(11, Serializer.Serialize(question with { Trump = TrumpData.Passed }));
    }

    void IMessengerServer.Send(uint receiver, byte[] data) => throw new NotSupportedException();

    void IMessengerServer.Send(uint receiver, string action) => throw new NotSupportedException();

    void IDisposable.Dispose() => Dispose();
}
