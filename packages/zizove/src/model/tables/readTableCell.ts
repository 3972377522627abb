import type { Task } from "@zorvy/utils";
import type { Typed } from "@zorvy/xsd-types";
import type { TaggedElement } from "../../elements/structuredTags.ts";
import type { ImportContext } from "../../transforms/contexts/ImportContext.ts";
import { endWithParagraph } from "../paragraphs/endWithParagraph.ts";
import { importTableCellProperties } from "../properties/tableProperties.ts";
import { splitRevision } from "../revisions/revisionElements.ts";
import { tableRevisionsEnabled } from "../revisions/revisionSwitches.ts";
import { giveOwnStyles } from "../styles/giveOwnStyles.ts";
import { TableCellStyles } from "../styles/TableCellStyles.ts";
import { makeContinuations } from "./makeContinuations.ts";
import { soundSpan } from "./soundColumns.ts";
import { TableCellNode } from "./TableCellNode.ts";
import type { TableRowNode } from "./TableRowNode.ts";

/**
 * Reads a cell, and inserts it at the start of its row. Creates a cell for each column that it covers, and returns
 * their number.
 */
export function* readTableCell(
  { element, tags }: TaggedElement,
  row: TableRowNode,
  context: ImportContext,
): Task<number> {
  const { tcPr, children, _id, __type, __tag, __prefix, ...unsupported } = element as Typed<"w:CT_Tc">;
  const { revision: change, properties: withMarks } = splitRevision(tcPr ?? ({} as Typed<"w:CT_TcPr">), "tcPrChange");
  const { revision: ins, properties: withDeletion } = splitRevision(withMarks, "cellIns", tableRevisionsEnabled);
  const { revision: del, properties } = splitRevision(withDeletion, "cellDel", tableRevisionsEnabled);
  const current = importTableCellProperties(properties);
  const columnCount = soundSpan(properties.gridSpan?.val);
  const cell = new TableCellNode(_id);
  const place = (node: TableCellNode) => context.revisionsBuilder.markWithRevisions(node.prependTo(row), { ins, del });
  if (columnCount > 1) {
    const span = { template: current, count: columnCount - 1 };
    if (context.options.compactGridSpans && !change && !ins && !del) row.registerCompactGridSpan(cell, span);
    else makeContinuations(span).forEach(place);
  }
  place(cell);
  cell.unsupported = tags ? { ...unsupported, __tags: tags } : unsupported;
  if (isContinuation(properties.hMerge)) cell.colSpan = 0;
  if (isContinuation(properties.vMerge)) cell.rowSpan = 0;
  if (change) {
    const previous = importTableCellProperties(change.tcPr ?? {});
    const styles = (cell.styles.ownStyles = TableCellStyles.new({ tcPr: previous }));
    const options = { equalValuesDiff: {} };
    context.revisionsBuilder.markWithChangeRevision(styles, change, { tcPr: previous }, { tcPr: current }, options);
  } else if (tcPr) giveOwnStyles(cell, { tcPr: current });

  yield* context.readBlocks(children, cell);
  endWithParagraph(cell);
  return columnCount;
}

/** Whether a cell continues a merged area. This is the default if the value is missing. */
function isContinuation(merge: { val?: string } | undefined): boolean {
  return merge !== undefined && (merge.val ?? "continue") === "continue";
}
