import type { CellPath } from "@zorvy/ranges";
import type { CopiedTable } from "./CopiedTable.ts";

/** The texts that cells show, with tabs between them. One that would be taken for several cells stands in quotes. */
export function toPlainText(table: CopiedTable, textAt: (cell: CellPath) => string, sheet: number): string {
  const textOf = (row: number, col: number) => {
    const cell = table.cellAt(row, col);
    const text = cell ? textAt([sheet, cell.row, cell.col]) : "";
    return /^"|[\t\r\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text;
  };
  return table.rows.map((row) => table.columns.map((col) => textOf(row, col)).join("\t")).join("\n");
}
