/*
 * Reads the list mode of each paragraph in the formatted ranges of the selection and yields one
 * state per paragraph to its base class.
 */
import { service } from "@zorvy/signals";
import type { ParagraphNode } from "@zorvy/zizove";
import { editorSelection } from "../positions/EditorSelection.ts";
import { paragraphsIn } from "../positions/selectedNodes.ts";
import { SelectionSummary } from "../selection/SelectionSummary.ts";
import { type ListMode, listModeOf } from "./listDefinitions.ts";

interface ListState {
  readonly mode: ListMode | undefined;
}

/** The kind of list that the selected paragraphs are in, for the buttons. */
export class ListModeStore extends SelectionSummary<ListState> {
  protected *read(): Generator<ListState> {
    for (const { effectiveStyles } of paragraphsIn(editorSelection.formattedRanges)) {
      // A paragraph without a list mode isn't skipped but yields `undefined`, so a mixed selection
      // differs from one that is entirely a list.
      yield { mode: listModeOf(effectiveStyles.base as ParagraphNode) };
    }
  }
}

export const listModeStore = service(ListModeStore);
