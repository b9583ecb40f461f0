namespace Tavorin.Nimbrel.Engine.Input;

/// <summary>The shape of the mouse pointer, which tells what a press would do.</summary>
public enum Cursor
{
    Arrow,
    Hand,
    Text,
}
