import { type AppliedBundle, KeptCommand } from "@zorvy/instructions";
import type { HistoryEntry } from "@zorvy/signals";
import { ok, type Result, sum } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";

/** An undo step, or a redo step once it has been undone. */
export interface UndoStep extends HistoryEntry<unknown> {
  /** Reverts the workbook to its state before the step. */
  revert(model: SpreadsheetModel): Result<AppliedBundle, Error>;
}

/** An undo step that stores the inverse of its changes. Reverting it returns the inverse of that, for redo. */
export class WorkbookUndoStep implements UndoStep {
  /** The inverse commands, latest change first. */
  #waysBack: readonly KeptCommand[];
  size = 0;

  constructor(applied: AppliedBundle) {
    this.#waysBack = this.#keep([wayBackOf(applied)]);
  }

  absorb(next: this): void {
    this.#waysBack = this.#keep([...next.#waysBack, ...this.#waysBack]);
  }

  revert(model: SpreadsheetModel): Result<AppliedBundle, Error> {
    const taken: AppliedBundle[] = [];
    for (const way of this.#waysBack) {
      const applied = way.apply(taken.at(-1)?.model ?? model);
      if (!applied.ok) return applied;
      taken.push(applied.payload);
    }
    const changes = taken.toReversed();
    this.#waysBack = this.#keep(changes.map(wayBackOf));
    return ok({
      model: changes[0]!.model,
      cmd: { bundle: taken.flatMap(({ cmd }) => cmd.bundle) },
      rollback: { bundle: changes.flatMap(({ rollback }) => rollback.bundle) },
    });
  }

  #keep(waysBack: readonly KeptCommand[]): readonly KeptCommand[] {
    this.size = sum(waysBack.map(({ size }) => size));
    return waysBack;
  }
}

function wayBackOf({ rollback, model }: AppliedBundle): KeptCommand {
  return KeptCommand.of(rollback, model);
}
