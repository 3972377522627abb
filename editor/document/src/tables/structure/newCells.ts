import {
  ownRunProps,
  ParagraphIdentity,
  ParagraphNode,
  type Snapshot,
  TableCellNode,
  TableRowNode,
} from "@zorvy/zizove";
import { essenceOf, toData } from "../../instructions/snapshots.ts";

/** An empty paragraph that is formatted like the first one in a cell. */
export function emptyParagraphLike(cell: TableCellNode): ParagraphNode {
  const model = [...cell.stableChildren].find(ParagraphIdentity.is)!;
  const { unsupported, pageBreakBefore, ...pPr } = copyOf(model.styles.ownStyles.getPPr());
  return ParagraphNode.new({
    ...withOwnStyles({ pPr }),
    tail: withOwnStyles({ rPr: copyOf(ownRunProps(model.glyphNode)) }),
  });
}

/** An empty cell that looks like another one and is merged with none. */
export function emptyCellLike(model: TableCellNode): TableCellNode {
  // The rest of what a file says of a cell is about its place, or about tracked changes.
  // Pages of the web let cells without text vanish, but this one is to be typed in.
  const { unsupported: { tcW, gridSpan } = {}, hideMark, ...look } = copyOf(model.styles.ownStyles.displayed("tcPr"));
  const cell = TableCellNode.new(withOwnStyles({ tcPr: { ...look, unsupported: { tcW, gridSpan } } }));
  return cell.append(emptyParagraphLike(model));
}

/** A row without cells that looks like another one, but doesn't head the table's pages. */
export function emptyRowLike(model: TableRowNode): TableRowNode {
  const { unsupported, tblHeader, ...trPr } = copyOf(model.styles.ownStyles.displayed("trPr"));
  const { tblPrExChange, ...exceptions } = model.unsupported.tblPrEx ?? {};
  return TableRowNode.new({
    ...withOwnStyles({ trPr }),
    ...(model.tblPrEx && { tblPrEx: toData(model.tblPrEx), unsupported: { tblPrEx: toData(exceptions) } }),
  });
}

function copyOf(properties: unknown): Snapshot {
  return (toData(properties) ?? {}) as Snapshot;
}

/** What a new node gets that has these properties of its own, if there are any. */
export function withOwnStyles(groups: Snapshot): Snapshot {
  const ownStyles = essenceOf(groups);
  return ownStyles ? { styles: { ownStyles } } : {};
}
