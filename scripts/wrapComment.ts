export const COMMENT_WIDTH = 120;
/** Comments that are instructions to a tool must stay on one line. */
const TOOL_COMMENT = /^\s*(biome-|@ts-|@vitest|\/ <)/;
/** Matches code samples, which are indented, list items, tags and empty lines. */
const PARAGRAPH_START = /^( {2,}|- |\d+\. |@|$)/;

/**
 * Wraps the paragraphs of a comment that have a line beyond `COMMENT_WIDTH`. `indent` is the space before the comment.
 */
export function wrapComment(comment: string, indent: string): string {
  const lines = comment.split("\n");
  if (lines.every((line, index) => (index ? line : indent + line).length <= COMMENT_WIDTH)) return comment;
  if (comment.startsWith("//")) {
    return wrapParagraphs(
      lines.map((line) => line.trimStart().slice(2).replace(/^ /, "")),
      `${indent}// `,
    ).trimStart();
  }
  const [, opening, inside] = /^(\/\*\*?)\s*([\s\S]*?)\s*\*\/$/.exec(comment)!;
  const texts = inside!.split("\n").map((line) => line.replace(/^\s*\* ?/, ""));
  return `${opening}\n${wrapParagraphs(texts, `${indent} * `)}\n${indent} */`;
}

function wrapParagraphs(lines: readonly string[], prefix: string): string {
  const paragraphs: string[][] = [];
  for (const line of lines) {
    const last = paragraphs.at(-1);
    if (last?.[0] && (!PARAGRAPH_START.test(line) || continuesItem(last[0], line))) last.push(line);
    else paragraphs.push([line]);
  }
  return paragraphs
    .flatMap((paragraph) => {
      const fits = paragraph.every((line) => prefix.length + line.length <= COMMENT_WIDTH);
      const isFixed = TOOL_COMMENT.test(paragraph[0]!) || paragraph[0]!.startsWith("  ");
      return fits || isFixed ? paragraph : fillLines(paragraph, COMMENT_WIDTH - prefix.length);
    })
    .map((line) => (prefix + line).trimEnd())
    .join("\n");
}

/** Whether a line is indented like the text of the list item above it. */
function continuesItem(item: string, line: string): boolean {
  const indent = itemIndentOf(item);
  return indent !== "" && line.startsWith(indent) && line[indent.length] !== " ";
}

/** Returns spaces in the width of a list item's marker, or an empty string for other paragraphs. */
function itemIndentOf(paragraph: string): string {
  return /^(- |\d+\. )/.exec(paragraph)?.[0].replace(/./g, " ") ?? "";
}

function fillLines(paragraph: readonly string[], width: number): string[] {
  const indent = itemIndentOf(paragraph[0]!);
  const filled: string[] = [];
  for (const word of paragraph.join(" ").split(/ +/)) {
    const last = filled.at(-1);
    if (last !== undefined && last.length + 1 + word.length <= width) filled[filled.length - 1] = `${last} ${word}`;
    else filled.push(filled.length ? indent + word : word);
  }
  return filled;
}
