import { firstColumnOf, type ModelTreeNode, nodesBetween, TableIdentity, type TableNode } from "@zorvy/zizove";

/**
 * Returns what is wrong with tables: some rows have more columns than others, or none, a merged cell hides words, or no paragraph
 * follows.
 */
export function findTableFaults({ head, tail }: ModelTreeNode): string[] {
  const tables = [...nodesBetween(head!, tail!)].filter(TableIdentity.is) as TableNode[];
  const uneven = tables
    .map(({ meta }) =>
      Array.from(meta.rowIndexByRow, ([row, index]) => {
        const cells = meta.matrix[index]!.length;
        return cells && firstColumnOf(row) + cells + (row.styles.getTableRowStyle("gridAfter") ?? 0);
      }),
    )
    .filter((widths) => widths.includes(0) || new Set(widths).size > 1)
    .map((widths) => `A table's rows have ${widths.join(", ")} columns`);
  const last = tables.filter(({ isLastInParent }) => isLastInParent);
  const hidden = tables
    .flatMap(({ meta }) => [...meta.metaByCell.values()])
    .filter(({ isVisible, positionNode }) => !isVisible && positionNode.hasContent)
    .map(({ rowIndex, colIndex }) => `The content of cell ${colIndex + 1} in row ${rowIndex + 1} is hidden`);
  return [...uneven, ...hidden, ...last.map(() => "A text ends with a table")];
}
