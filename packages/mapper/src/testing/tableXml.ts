import { paragraph, toTwips } from "./layOut.ts";

/** Returns a table with these column widths in pixels. Without properties, it has neither borders nor margins. */
export function table(widths: readonly number[], rows: string, properties = ""): string {
  const grid = widths.map((width) => `<w:gridCol w:w="${toTwips(width)}"/>`).join("");
  return `<w:tbl><w:tblPr>${properties}</w:tblPr><w:tblGrid>${grid}</w:tblGrid>${rows}</w:tbl>`;
}

/** Returns a row. Strings that aren't cells become the text of a plain cell. */
export function row(cells: readonly string[], properties = ""): string {
  const children = cells.map((content) => (content.startsWith("<w:tc>") ? content : cell(content)));
  return `<w:tr><w:trPr>${properties}</w:trPr>${children.join("")}</w:tr>`;
}

/** Returns a cell with text or blocks. */
export function cell(content = "", properties = ""): string {
  return `<w:tc><w:tcPr>${properties}</w:tcPr>${content.startsWith("<") ? content : paragraph(content)}</w:tc>`;
}
