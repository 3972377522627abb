import { Range, type SpellingErrorEntry, SpellingErrorIgnoreRange } from "@zorvy/zizove";
import { command } from "../editing/command.ts";
import { splitTextAtRangeEdges } from "../editing/splitText.ts";
import { edit } from "../editing/TrackingSwitch.ts";
import { editorSelection } from "../positions/EditorSelection.ts";
import { PlainText } from "../positions/PlainText.ts";
import { paragraphOf } from "../positions/positions.ts";
import { replacePlainText } from "../typing/replaceRangeText.ts";

/** Whether the word of an error is still unchanged in the document. */
export function isSpellingErrorCurrent(entry: SpellingErrorEntry): boolean {
  const { from, to, word } = entry;
  if ([from, to].some(({ node }) => node.destroyed || !node.hasRoot)) return false;
  if (paragraphOf(from) !== paragraphOf(to)) return false;
  const { source, start, end } = locateError(entry);
  return source.text.slice(start, end) === word;
}

/** Returns the position of a current error in the text of its paragraph. */
export function locateError({ from, to }: SpellingErrorEntry): { source: PlainText; start: number; end: number } {
  const source = PlainText.of(paragraphOf(from));
  return { source, start: source.offsetOf(from), end: source.offsetOf(to) };
}

/** Replaces a misspelt word, and keeps its formatting. */
export const correctSpelling = command(
  { actionName: "correctSpelling", ignoresSelection: true },
  (entry: SpellingErrorEntry, text: string) => {
    if (!isSpellingErrorCurrent(entry)) return;
    const { source, start, end } = locateError(entry);
    editorSelection.setCaret(replacePlainText(source.rangesOf(start, end), text));
  },
);

/** Ignores an error in this place only. This is stored in the file. */
export const ignoreSpelling = command(
  { actionName: "ignoreSpelling", revisionsDisabled: true },
  (entry: SpellingErrorEntry) => {
    if (!isSpellingErrorCurrent(entry)) return;
    const { from, to } = splitTextAtRangeEdges(new Range(entry.from, entry.to));
    const range = edit().addToElement(from.node, SpellingErrorIgnoreRange.fromError(entry), "prev");
    edit().addToElement(to.node, range.end);
  },
);
