import type { Collaborator } from "@zorvy/grid";
import { cellsAfterStep, type EditInstruction, isSheetChange, movesCells, sheetIndexAfter } from "@zorvy/instructions";
import type { RangePath } from "@zorvy/ranges";
import { AtomMap, action, Initable, service } from "@zorvy/signals";
import { type CommittedChange, commandManager } from "../editing/CommandManager.ts";

type Place = NonNullable<Collaborator["path"]>;

/** The other users who have this workbook open. Empty for a local file. */
export class CollaboratorsStore extends Initable {
  readonly users = new AtomMap<string, Collaborator>();

  override init(): void {
    super.init();
    commandManager.emitter.subscribe("afterModelChange", (change) => {
      if (this.users.size) this.#follow(change);
    });
  }

  @action setUsers(users: readonly Collaborator[]): void {
    this.users.clear();
    for (const user of users) this.users.set(user.id, user);
  }

  /** Adjusts the selections of the users to an edit that moves cells. */
  @action #follow(change: CommittedChange): void {
    const steps = change.steps.filter(movesCells);
    if (!steps.length) return;
    for (const [id, user] of [...this.users]) {
      this.users.set(id, { ...user, path: steps.reduce(placeAfter, user.path) });
    }
  }
}

export const collaboratorsStore = service(CollaboratorsStore);

/**
 * Returns the selection of another user after an edit. If its cells were deleted, it covers those that take their
 * place; if its sheet was deleted, the result is `undefined`.
 */
function placeAfter(place: Place | undefined, step: EditInstruction): Place | undefined {
  if (!place || (isSheetChange(step) && sheetIndexAfter(place.path[0], step) === undefined)) return undefined;
  const follow = (range: RangePath) => cellsAfterStep(range, step) ?? range;
  const [sheet, row, column, bottom = row, right = column] = place.path;
  return {
    ...place,
    path: follow([sheet, row, column, bottom, right]),
    selection: place.selection && follow(place.selection),
    multiselection: place.multiselection?.map(follow),
  };
}
