import type { Snapshot } from "../../common/SnapshotOptions.ts";
import { ParagraphNode } from "../paragraphs/ParagraphNode.ts";
import { setInitialOwnStyles } from "../styles/setInitialOwnStyles.ts";
import { TableCellNode } from "./TableCellNode.ts";

/** The further columns that a cell covers: their number, and the properties of the cell as data. */
export interface GridSpan {
  readonly template: Snapshot;
  readonly count: number;
}

/** Creates an empty cell for each further column that a cell covers. */
export function createContinuationCells({
  template: { unsupported, ...formatting },
  count,
}: GridSpan): TableCellNode[] {
  return Array.from({ length: count }, () => {
    const cell = new TableCellNode();
    cell.colSpan = 0;
    setInitialOwnStyles(cell, { tcPr: formatting });
    cell.append(new ParagraphNode());
    return cell;
  });
}
