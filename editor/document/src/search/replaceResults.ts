import { command } from "../editing/command.ts";
import { editorSelection } from "../places/EditorSelection.ts";
import { replacePlainText } from "../typing/replaceRangeText.ts";
import type { SearchResult } from "./SearchResult.ts";

/** Replaces one match, and puts the caret behind the new text. */
export const replaceResult = command(
  { actionName: "replace", ignoresSelection: true },
  ({ source, start, end }: SearchResult, text: string) => {
    editorSelection.setCaret(replacePlainText(source.rangesOf(start, end), text));
  },
);

/** Replaces the matches of one search, but for those in notes and text boxes. Returns how many it has replaced. */
export const replaceResults = command(
  { actionName: "replaceAll", ignoresSelection: true },
  (results: readonly SearchResult[], text: string) => {
    const places = results.filter(({ holder }) => !holder).map(({ source, start, end }) => source.rangesOf(start, end));
    // From the end, so that each change leaves the places before it as they are.
    for (const ranges of places.reverse()) replacePlainText(ranges, text);
    return places.length;
  },
);
