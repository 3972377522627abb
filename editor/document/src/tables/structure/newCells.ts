import { ParagraphIdentity, type ParagraphNode, RevisionNode, TableCellNode, TableRowNode } from "@zorvy/zizove";
import { emptyParagraphLike } from "../../editing/emptyParagraphLike.ts";
import { copyProperties, createOwnStyles, toData } from "../../instructions/snapshots.ts";

/**
 * Returns an empty, unmerged cell with the formatting of another one. If `model` is part of a merged cell, `last` is
 * the part with the bottom border.
 */
export function emptyCellLike(model: TableCellNode, last: TableCellNode = model): TableCellNode {
  // Excludes data about the cell's position or its revisions, and the option that hides cells without text.
  const {
    unsupported: { tcW, gridSpan } = {},
    hideMark,
    ...look
  } = copyProperties(model.styles.ownStyles.displayed("tcPr"));
  const { bottom } = copyProperties(last.styles.ownStyles.displayed("tcPr")).tcBorders ?? {};
  const cell = TableCellNode.new(
    createOwnStyles({ tcPr: { ...look, tcBorders: { ...look.tcBorders, bottom }, unsupported: { tcW, gridSpan } } }),
  );
  return cell.append(emptyParagraphLike(firstParagraphOf(model)));
}

/** In a column with a tracked insertion or deletion, new cells must have the same revision as the others. */
export function copyColumnRevisions(cell: TableCellNode, other: TableCellNode): void {
  for (const kind of ["ins", "del"] as const) {
    if (other[kind]) cell.update({ [kind]: { ...toData(other[kind]), id: RevisionNode.newId() } });
  }
}

/**
 * Returns a row without cells with the formatting of another one. It is repeated on each page if `isHeading` is true.
 */
export function emptyRowLike(model: TableRowNode, isHeading: boolean): TableRowNode {
  const { unsupported, tblHeader, ...trPr } = copyProperties(model.styles.ownStyles.displayed("trPr"));
  const { tblPrExChange, ...exceptions } = model.unsupported.tblPrEx ?? {};
  return TableRowNode.new({
    ...createOwnStyles({ trPr: isHeading ? { ...trPr, tblHeader: true } : trPr }),
    ...(model.tblPrEx && { tblPrEx: toData(model.tblPrEx), unsupported: { tblPrEx: toData(exceptions) } }),
  });
}

export function firstParagraphOf(cell: TableCellNode): ParagraphNode {
  return [...cell.stableChildren].find(ParagraphIdentity.is)!;
}
