import { extractFormulaPaths } from "@zorvy/formulas";
import { CopiedReferences } from "@zorvy/instructions";
import { containsRange, type RangePath, rangeOf } from "@zorvy/ranges";
import type { CopiedFormula, PastedCell, PastedTable } from "@zorvy/sheet-operations";
import type { CommittedChange } from "../editing/CommandManager.ts";

/** The formulas that the clipboard has of this window. Their cells may be gone, and what they name may be elsewhere. */
export class CopiedFormulas {
  /** Set where the cells have been cut, and others have changed them before they were pasted. */
  isOfLostCut = false;
  readonly #references = new CopiedReferences();

  constructor(private readonly paths: readonly RangePath[]) {}

  follow({ before, cmd, origin, reasons }: CommittedChange): void {
    this.#references.note(before, cmd, origin === "remote" ? reasons : undefined);
  }

  /** A table from the clipboard with the formulas as they read now. */
  renew(table: PastedTable): PastedTable {
    const renew = (cell: PastedCell): PastedCell =>
      cell.formula ? { ...cell, formula: this.#renewed(cell.formula) } : cell;
    return { ...table, rows: table.rows.map((row) => row.map(renew)) };
  }

  #renewed({ text, from }: CopiedFormula): CopiedFormula | undefined {
    const formula = text.slice(1);
    if (this.isOfLostCut && !this.#readsOnlyCopied(formula)) return undefined;
    const { cell, formula: now } = this.#references.follow({ cell: [this.paths[0]![0], ...from], formula });
    return { text: `=${now}`, from: [cell[1], cell[2]] };
  }

  /** Cut formulas go on naming the cells that stay, but from the clipboard they would name others at their new place. */
  #readsOnlyCopied(formula: string): boolean {
    return extractFormulaPaths(formula).every((reference) => {
      if (reference.kind !== "range" || reference.absMap.every(Boolean)) return true;
      const { path } = reference;
      return reference.reference === undefined && this.paths.some((copied) => containsRange(rangeOf(copied), path));
    });
  }
}
