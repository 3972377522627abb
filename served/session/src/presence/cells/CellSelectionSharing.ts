/*
 * Connects the shared selections with the stores of the spreadsheet editor. The getter builds the
 * outgoing selection from the active sheet and its ranges, while a reaction to the other users'
 * names and paths hands the incoming ones to the grid.
 */
import type { RangePath } from "@zorvy/ranges";
import type { SharedSelection } from "@zorvy/session-client";
import { reaction } from "@zorvy/signals";
import {
  collaboratorsOverlayStore,
  collaboratorsStore,
  formulaBarStore,
  selectionStore,
  sheetsStore,
} from "@zorvy/spreadsheet-editor/shared";
import type { Collaborator } from "../Collaborator.ts";
import { collaborators } from "../Collaborators.ts";
import { SelectionSharing } from "../SelectionSharing.ts";
import { parseCellSelection } from "./parseCellSelection.ts";

/** Shares the selection in a workbook, and shows the selections of other users on the grid. */
export class CellSelectionSharing extends SelectionSharing {
  /**
   * The path last handled for each user, compared by identity. A user without a path gives
   * `undefined` on both sides, and so is listed without a position.
   */
  readonly #shown = new Map<string, SharedSelection | undefined>();

  protected override get selection(): SharedSelection {
    const { activeSheetIndex: sheet } = sheetsStore;
    const { ranges, active, activeCell } = selectionStore.current;
    // The sheet index comes first, which gives the 3 and 5 numbers that `parseCellSelection`
    // expects.
    return {
      path: [sheet, ...activeCell],
      selection: [sheet, ...ranges[active]!],
      ...(ranges.length > 1 && { multiselection: ranges.map((range) => [sheet, ...range]) }),
      editing: formulaBarStore.isEditing,
    };
  }

  override init(): void {
    super.init();
    reaction(
      () => collaborators.others.map((other) => ({ other, name: other.name, path: other.path })),
      () => this.#show(),
      { fireImmediately: true },
    );
  }

  override reveal({ id }: Collaborator): void {
    collaboratorsOverlayStore.showCollaborator(String(id));
  }

  #show(): void {
    const come: { id: string; path: RangePath }[] = [];
    const users = collaborators.others.map(({ id: userId, name, color, path }) => {
      const id = String(userId);
      // Keep the position on the grid, which has been adjusted to edits since then.
      if (this.#shown.get(id) === path) return { ...collaboratorsStore.users.get(id), id, name, color };
      this.#shown.set(id, path);
      const place = parseCellSelection(path);
      // True for a first position or another sheet: going from sheet 0 to sheet 1 counts, moving
      // within sheet 0 doesn't.
      const isNewHere = place?.path[0] !== collaboratorsStore.users.get(id)?.path?.path[0];
      if (place && isNewHere) come.push({ id, path: place.selection });
      return { id, name, color, isEditing: path?.editing === true, path: place };
    });
    // Replaces the users only now, because the loop above still needs their previous positions.
    collaboratorsStore.setUsers(users);
    collaboratorsOverlayStore.forceShowUsersInViewport(come);
  }
}
