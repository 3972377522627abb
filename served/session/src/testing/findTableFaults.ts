import {
  firstGridColumnOf,
  type ModelTreeNode,
  nodesBetween,
  SectionIdentity,
  TableIdentity,
  type TableNode,
} from "@zorvy/zizove";

/**
 * Returns the faults in tables and sections: rows of different or no width, merged cells with hidden text or without a
 * cell to continue, tables without a paragraph after them, and empty sections.
 */
export function findTableFaults({ head, tail }: ModelTreeNode): string[] {
  const nodes = [...nodesBetween(head!, tail!)];
  const tables = nodes.filter(TableIdentity.is) as TableNode[];
  const empty = nodes.filter((node) => SectionIdentity.is(node) && !node.childrenCount);
  const uneven = tables
    .map(({ meta }) =>
      Array.from(meta.rowIndexByRow, ([row, index]) => {
        const cells = meta.matrix[index]!.length;
        return cells && firstGridColumnOf(row) + cells + (row.styles.getTableRowStyle("gridAfter") ?? 0);
      }),
    )
    .filter((widths) => widths.includes(0) || new Set(widths).size > 1)
    .map((widths) => `A table's rows have ${widths.join(", ")} columns`);
  const last = tables.filter(({ isLastInParent }) => isLastInParent);
  const merged = tables.flatMap(({ meta }) =>
    Array.from(meta.metaByCell.values(), ({ isVisible, positionNode: cell, rowIndex, colIndex }) => {
      const fault = isVisible
        ? (cell.continuesLeft || cell.continuesAbove) && "continues nothing"
        : cell.hasContent && "hides words";
      return fault ? [`Cell ${colIndex + 1} in row ${rowIndex + 1} ${fault}`] : [];
    }).flat(),
  );
  return [
    ...uneven,
    ...merged,
    ...last.map(() => "A text ends with a table"),
    ...empty.map(() => "A section has no paragraph"),
  ];
}
