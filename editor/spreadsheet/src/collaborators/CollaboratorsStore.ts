import type { Collaborator } from "@zorvy/grid";
import { cellsAfterStep, type EditInstruction, isSheetChange, movesCells, sheetIndexAfter } from "@zorvy/instructions";
import type { RangePath } from "@zorvy/ranges";
import { AtomMap, action, Initable, service } from "@zorvy/signals";
import { type CommittedChange, commandManager } from "../editing/CommandManager.ts";

type Place = NonNullable<Collaborator["path"]>;

/** The other users who have this workbook open. A local file has none. */
export class CollaboratorsStore extends Initable {
  readonly users = new AtomMap<string, Collaborator>();

  override init(): void {
    super.init();
    commandManager.emitter.subscribe("afterModelChange", (change) => {
      if (this.users.size) this.#follow(change);
    });
  }

  /** Takes the users as they are now, in place of those before. */
  @action setUsers(users: readonly Collaborator[]): void {
    this.users.clear();
    for (const user of users) this.users.set(user.id, user);
  }

  /** What they have selected goes with its cells, whoever moves these. */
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
 * Where another user is after an edit. When his cells are deleted, he is at those that take their place; when his sheet
 * is, nowhere.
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
