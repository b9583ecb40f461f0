namespace Tavorin.Zorvik.Backend.Client;

/// <summary>Decides whether a reply counts as a failure.</summary>
/// <param name="methodName">The name of the operation, such as "CreateRoom".</param>
/// <param name="response">The backend's reply.</param>
/// <returns>The exception with which the call fails; null if the reply is an answer.</returns>
public delegate Exception? ExceptionFactory(string methodName, ZorvikRestResponse response);
