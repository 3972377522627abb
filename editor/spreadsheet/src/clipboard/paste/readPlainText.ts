import type { PastedTable } from "@zorvy/sheet-operations";
import Papa from "papaparse";

/** Lines of texts with tabs between them. What stands in quotes may have both in it, unless the quotes don't add up. */
export function readPlainText(text: string): PastedTable {
  const lines = text.replace(/\r\n?/g, "\n").replace(/\n$/, "");
  const { data, errors } = Papa.parse<string[]>(lines, { delimiter: "\t", newline: "\n" });
  const rows = errors.some(({ type }) => type === "Quotes") ? lines.split("\n").map((line) => line.split("\t")) : data;
  return { rows: rows.map((row) => row.map((text) => ({ text }))) };
}
