import { ParagraphIdentity, type ParagraphNode, RevisionNode, TableCellNode, TableRowNode } from "@zorvy/zizove";
import { emptyParagraphLike } from "../../editing/emptyParagraphLike.ts";
import { copyOf, toData, withOwnStyles } from "../../instructions/snapshots.ts";

/**
 * Returns an empty cell that looks like another one and is merged with none. If `model` is part of a merged cell,
 * `last` is the part that has the lower border.
 */
export function emptyCellLike(model: TableCellNode, last: TableCellNode = model): TableCellNode {
  // The rest of what a file says of a cell is about its place, or about tracked changes.
  // Pages of the web let cells without text vanish, but this one is to be typed in.
  const { unsupported: { tcW, gridSpan } = {}, hideMark, ...look } = copyOf(model.styles.ownStyles.displayed("tcPr"));
  const { bottom } = copyOf(last.styles.ownStyles.displayed("tcPr")).tcBorders ?? {};
  const cell = TableCellNode.new(
    withOwnStyles({ tcPr: { ...look, tcBorders: { ...look.tcBorders, bottom }, unsupported: { tcW, gridSpan } } }),
  );
  return cell.append(emptyParagraphLike(firstParagraphOf(model)));
}

/**
 * A column whose insertion or deletion is tracked comes or goes whole: a new cell takes over what says that of another
 * one in its column.
 */
export function shareColumnMarks(cell: TableCellNode, other: TableCellNode): void {
  for (const kind of ["ins", "del"] as const) {
    if (other[kind]) cell.update({ [kind]: { ...toData(other[kind]), id: RevisionNode.newId() } });
  }
}

/**
 * Returns a row without cells that looks like another one, and is repeated on each page if it belongs to the heading.
 */
export function emptyRowLike(model: TableRowNode, isHeading: boolean): TableRowNode {
  const { unsupported, tblHeader, ...trPr } = copyOf(model.styles.ownStyles.displayed("trPr"));
  const { tblPrExChange, ...exceptions } = model.unsupported.tblPrEx ?? {};
  return TableRowNode.new({
    ...withOwnStyles({ trPr: isHeading ? { ...trPr, tblHeader: true } : trPr }),
    ...(model.tblPrEx && { tblPrEx: toData(model.tblPrEx), unsupported: { tblPrEx: toData(exceptions) } }),
  });
}

export function firstParagraphOf(cell: TableCellNode): ParagraphNode {
  return [...cell.stableChildren].find(ParagraphIdentity.is)!;
}
