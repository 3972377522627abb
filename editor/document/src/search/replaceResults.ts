import { command } from "../editing/command.ts";
import { editorSelection } from "../places/EditorSelection.ts";
import { replacePlainText } from "../typing/replaceRangeText.ts";
import type { SearchResult } from "./SearchResult.ts";

/** What takes the place of a match. */
type Replacement = (match: SearchResult) => string;

/** Replaces one match, and puts the caret behind the new text. */
export const replaceResult = command(
  { actionName: "replace", ignoresSelection: true },
  (result: SearchResult, textFor: Replacement) => {
    const { source, start, end } = result;
    editorSelection.setCaret(replacePlainText(source.rangesOf(start, end), textFor(result)));
  },
);

/** Replaces the matches of one search, but for those in notes and text boxes. Returns how many it has replaced. */
export const replaceResults = command(
  { actionName: "replaceAll", ignoresSelection: true },
  (results: readonly SearchResult[], textFor: Replacement) => {
    const places = results
      .filter(({ holder }) => !holder)
      .map((result) => [result.source.rangesOf(result.start, result.end), textFor(result)] as const);
    // From the end, so that each change leaves the places before it as they are.
    for (const [ranges, text] of places.reverse()) replacePlainText(ranges, text);
    return places.length;
  },
);
