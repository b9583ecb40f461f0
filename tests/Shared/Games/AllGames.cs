using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.Game.Tests;

/// <summary>The cases of a test that every game has to pass, also one that is added later.</summary>
public sealed class AllGames() : TheoryData<GameMode>(Games.All.Select(game => game.Mode));
