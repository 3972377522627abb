import { CellStore } from "./CellStore.ts";
import type { Cells } from "./Cells.ts";
import type { Column } from "./Column.ts";
import { kindOfTag } from "./cellEntry.ts";

/** Visits the cells whose value or formula isn't as it was before, column by column. It takes no time for what both share. */
export function walkChanges(before: Cells, after: Cells, visit: (row: number, col: number) => void): void {
  const { columns: former } = CellStore.partsOf(before);
  const { columns } = CellStore.partsOf(after);
  for (let col = 0; col < Math.max(former.length, columns.length); col++) {
    const [old, own] = [former[col], columns[col]];
    if (old === own) continue;
    walkDifferences(own, old, (row) => visit(row, col));
    walkDifferences(old, own, (row) => !own?.tagAt(row) && visit(row, col));
  }
}

/** Whether the rows have the same properties as before, such as being hidden. */
export function hasSameRows(before: Cells, after: Cells): boolean {
  return CellStore.partsOf(before).rows === CellStore.partsOf(after).rows;
}

/** The same for the cells of a column beside those of another. */
function walkDifferences(column: Column | undefined, other: Column | undefined, visit: (row: number) => void): void {
  column?.blocks.forEach((block, index) => {
    const start = column.starts[index]!;
    const twin = other?.indexAt(start) ?? -1;
    if (other?.blocks[twin] === block && other.starts[twin] === start) return;
    for (let at = 0; at < block.length; at++) {
      const tag = block.tags[at]!;
      if (tag === 0) continue;
      const entry = other?.entryAt(start + at);
      const isSame =
        entry !== undefined &&
        kindOfTag(tag) === kindOfTag(entry.tag) &&
        (block.numbers?.[at] ?? 0) === entry.number &&
        block.texts?.[at] === entry.text &&
        block.formulas?.[at] === entry.formula;
      if (!isSame) visit(start + at);
    }
  });
}
