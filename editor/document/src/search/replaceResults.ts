import { command } from "../editing/command.ts";
import { editorSelection } from "../positions/EditorSelection.ts";
import { replacePlainText } from "../typing/replaceRangeText.ts";
import type { SearchResult } from "./SearchResult.ts";

/** Returns the replacement for a match. */
type Replacement = (match: SearchResult) => string;

/** Replaces a match, and moves the caret after the new text. */
export const replaceResult = command(
  { actionName: "replace", ignoresSelection: true },
  (result: SearchResult, textFor: Replacement) => {
    const { source, start, end } = result;
    editorSelection.setCaret(replacePlainText(source.rangesOf(start, end), textFor(result)));
  },
);

/** Replaces all matches except those in notes and text boxes. Returns the number of replaced ones. */
export const replaceResults = command(
  { actionName: "replaceAll", ignoresSelection: true },
  (results: readonly SearchResult[], textFor: Replacement) => {
    const places = results
      .filter(({ holder }) => !holder)
      .map((result) => [result.source.rangesOf(result.start, result.end), textFor(result)] as const);
    // In reverse order, so that a replacement doesn't change the positions of the remaining matches.
    for (const [ranges, text] of places.reverse()) replacePlainText(ranges, text);
    return places.length;
  },
);
