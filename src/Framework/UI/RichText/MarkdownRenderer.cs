/*
 * Turns Markdown into label markup by walking the syntax tree that Markdig parses from it.
 * RenderToRichText creates a new renderer for each call, and Write picks the output for a node by
 * its type. Containers go through WriteAll, which calls Write again for their children, so nested
 * nodes end up inside the tags of their parents. The output gathers in one builder, while depth
 * tells the block methods whether they are within a list.
 */
using System.Globalization;
using System.Text;
using Markdig;
using Markdig.Syntax;
using Markdig.Syntax.Inlines;

namespace Tavorin.Nimbrel.UI.RichText;

/// <summary>Translates Markdown documents to the markup of labels. A link's id is its address.</summary>
public sealed class MarkdownRenderer
{
    /// <summary>How far each level of a list is indented, in percent of the width.</summary>
    private const int IndentStep = 5;

    private readonly StringBuilder builder = new();
    /// <summary>
    /// The number of lists around the node being written. It sets the indent and silences EndBlock,
    /// so WriteList has to raise and lower it in pairs.
    /// </summary>
    private int depth;

    public static string RenderToRichText(string markdown)
    {
        var renderer = new MarkdownRenderer();
        renderer.Write(Markdown.Parse(markdown));
        return renderer.builder.ToString();
    }

    /// <summary>Writes a part of the document. Code blocks, dividing lines and raw markup are left out.</summary>
    private void Write(MarkdownObject node)
    {
        switch (node)
        {
            case HeadingBlock heading:
                WriteHeading(heading);
                break;
            case ParagraphBlock paragraph:
                WriteAll(paragraph.Inline);
                EndBlock();
                break;
            case ListBlock list:
                WriteList(list);
                break;
            case LinkInline link:
                WriteAll(link, $"<style=\"Link\"><link=\"{link.Url}\">", "</link></style>");
                break;
            case EmphasisInline emphasis:
                var tag = emphasis.DelimiterCount == 2 ? "b" : "i";
                WriteAll(emphasis, $"<{tag}>", $"</{tag}>");
                break;
            case LineBreakInline:
                builder.Append('\n');
                break;
            case LiteralInline text:
                builder.Append(text.Content);
                break;
            case AutolinkInline link:
                builder.Append(link.Url);
                break;
            case CodeInline code:
                builder.Append(code.Content);
                break;
            case HtmlEntityInline character:
                builder.Append(character.Transcoded);
                break;
            // This general case has to come after lists, links and emphasis, which are containers
            // themselves. The document root enters here, too.
            case ContainerBlock or ContainerInline:
                WriteAll((IEnumerable<MarkdownObject>)node);
                break;
        }
    }

    private void WriteAll(IEnumerable<MarkdownObject>? nodes, string before = "", string after = "")
    {
        builder.Append(before);
        foreach (var node in nodes ?? [])
            Write(node);
        builder.Append(after);
    }

    private void WriteHeading(HeadingBlock heading)
    {
        // Lines count from 0, so a heading that opens the text gets no space above it.
        if (heading.Line != 0)
            builder.Append("\n\n");
        WriteAll(heading.Inline, heading.Level == 1 ? "<style=\"Title\">" : "<style=\"Subtitle\">", "</style>");
        if (heading.Level == 1)
            builder.Append('\n');
        EndBlock();
    }

    private void WriteList(ListBlock list)
    {
        builder.Append('\n');
        depth++;
        // An ordered list that starts with 3 is numbered 3, 4, 5, whatever numbers its later items
        // have in the source.
        var first = int.TryParse(list.OrderedStart, CultureInfo.InvariantCulture, out var start) ? start : 1;
        for (var i = 0; i < list.Count; i++)
        {
            var mark = list.IsOrdered ? $"{first + i}." : "•";
            WriteAll([list[i]], $"{mark}<indent={depth * IndentStep}%>", i < list.Count - 1 ? "</indent>\n" : "</indent>");
        }
        depth--;
        // As depth is lowered by now, only the outermost list writes these two breaks: one ends
        // its last item, the other leaves an empty line.
        EndBlock();
        EndBlock();
    }

    /// <summary>Ends a block with a line break. Within a list, the items do that.</summary>
    private void EndBlock()
    {
        if (depth == 0)
            builder.Append('\n');
    }
}
