import { getLocale } from "@zorvy/i18n";
import { cellsOf, type EditInstruction, type Reason, SheetOp, type UnconfirmedEdit } from "@zorvy/instructions";
import { intersectRanges, limitRangeToGrid, type RangePath, rangeOf } from "@zorvy/ranges";
import { getCellEditText, mergeIndexOf } from "@zorvy/sheet-operations";
import { cellsAfterSteps } from "@zorvy/spreadsheet-editor/shared";
import { CellKind, type SpreadsheetModel } from "@zorvy/workbook";

type Made = ReturnType<UnconfirmedEdit["makeBehind"]>;
type Unseen = NonNullable<NonNullable<EditInstruction["mark"]>["unseen"]>;

/**
 * Finds what one user types into cells while another one merges them, so that neither sees what the other does. Whoever hears of it
 * first depends on the network: the merge covers the text, or has taken it.
 */
export class TextsUnderMerges {
  readonly #covered = new WeakMap<UnconfirmedEdit, readonly string[]>();
  readonly #unseen = new WeakMap<UnconfirmedEdit, Unseen>();
  /** The ids of all edits that this page has sent. */
  readonly #sent = new Set<string>();

  /** Is told of an own edit that is made again on a workbook. Returns what it has written below merged cells and wasn't there before. */
  follow(old: UnconfirmedEdit, { edit, applied }: Made, before: SpreadsheetModel, others: readonly Reason[]): string[] {
    if (!edit || !applied) return [];
    const { model } = applied;
    const known = this.#covered.get(old) ?? [];
    const covered = edit.bundle.flatMap((step) => textsBelow(step, step.path as RangePath, model));
    this.#covered.set(edit, covered);
    const unseen = model.worksheet.some((sheet, at) => sheet?.mergeCells !== before.worksheet[at]?.mergeCells)
      ? writtenBy(others).flatMap(({ by, step, place }) => {
          const text = textsBelow(step, place, model, before).join("\n");
          return text ? { by, text } : [];
        })
      : [];
    this.#unseen.set(edit, [...(this.#unseen.get(old) ?? []), ...unseen]);
    return covered.filter((text) => !known.includes(text));
  }

  /** An edit as the others get it. It tells them what it has taken from them. */
  toSend(edit: UnconfirmedEdit): readonly EditInstruction[] {
    const [first, ...rest] = edit.bundle;
    if (!first?.mark) return edit.bundle;
    this.#sent.add(first.mark.id);
    const unseen = this.#unseen.get(edit);
    return unseen?.length ? [{ ...first, mark: { ...first.mark, unseen } }, ...rest] : edit.bundle;
  }

  /** What others have taken of the texts that this page has sent, with the id of each merge. */
  takenBy(others: readonly EditInstruction[]): { merge: string; text: string }[] {
    return others.flatMap(({ mark }) =>
      (mark?.unseen ?? []).flatMap(({ by, text }) => (this.#sent.has(by) ? { merge: mark!.id, text } : [])),
    );
  }
}

/** The cells that others have written, with the place that these have behind all of their edits. */
function writtenBy(others: readonly Reason[]) {
  const steps = others.flatMap(({ bundle, mark }) => bundle.map((step) => ({ by: mark?.id, step })));
  return steps.flatMap(({ by, step }, at) => {
    // Who has coloured a cell has not written what stands in it.
    const isWritten =
      step.t === SheetOp.UpdateCells && !("changed" in step && /formats|nothing/.test(`${step.changed}`));
    if (!by || !isWritten) return [];
    const later = steps.slice(at + 1).map((other) => other.step);
    const place = cellsAfterSteps(step.path, later);
    return place ? { by, step, place } : [];
  });
}

/** What stands in those cells of a step that merged ranges cover. The first cell of a range isn't covered. */
function textsBelow(step: EditInstruction, place: RangePath, merged: SpreadsheetModel, written = merged): string[] {
  const worksheet = step.t === SheetOp.UpdateCells && !step.sideEffect && merged.worksheet[place[0]];
  if (!worksheet) return [];
  const [range, [top, left]] = [limitRangeToGrid(rangeOf(place)), limitRangeToGrid(rangeOf(step.path))];
  const [down, right] = [range[0] - top, range[1] - left];
  return mergeIndexOf(worksheet)
    .search(range)
    .flatMap((merge) => {
      const [cells, common] = [cellsOf(step.rows), intersectRanges(merge.range, range)!];
      const texts: string[] = [];
      cells.walk([common[0] - down, common[1] - right, common[2] - down, common[3] - right], (row, col) => {
        const [nowRow, nowCol] = [row + down, col + right];
        const isFirst = nowRow === merge.range[0] && nowCol === merge.range[1];
        if (isFirst || (cells.kindAt(row, col) === CellKind.Blank && !cells.formulaAt(row, col))) return;
        texts.push(getCellEditText(written, [place[0], nowRow, nowCol], getLocale()));
      });
      return texts.filter(Boolean);
    });
}
