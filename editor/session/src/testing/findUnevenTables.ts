import { type DocumentNode, firstColumnOf, nodesBetween, TableIdentity, type TableNode } from "@zorvy/zizove";

/** Returns the tables of which some rows have more columns than others, or none, by their texts. */
export function findUnevenTables(document: DocumentNode): string[] {
  const tables = [...nodesBetween(document.head!, document.tail!)].filter(TableIdentity.is) as TableNode[];
  return tables
    .map(({ meta }) =>
      Array.from(meta.rowIndexByRow, ([row, index]) => {
        const cells = meta.matrix[index]!.length;
        return cells && firstColumnOf(row) + cells + (row.styles.getTableRowStyle("gridAfter") ?? 0);
      }),
    )
    .filter((widths) => widths.includes(0) || new Set(widths).size > 1)
    .map((widths) => `A table's rows have ${widths.join(", ")} columns`);
}
