/*
 * Turns a page layout into plain text by descending from columns through blocks to pieces, with
 * each table cell read as a flow again.
 */
import type { BlockLayout, FlowLayout, LinePiece, PageLayout } from "@zorvy/mapper";

/** Returns the text in the columns of a page, with line feeds between paragraphs. */
export function readPageText(page: PageLayout): string {
  return page.columns.map(readFlow).join("\n");
}

function readFlow({ blocks }: FlowLayout): string {
  return blocks.map(readBlock).join("\n");
}

function readBlock(block: BlockLayout): string {
  // Line wraps add no separator, so a paragraph stays unbroken.
  if (block.kind === "paragraph") return block.lines.flatMap(({ pieces }) => pieces.map(readPiece)).join("");
  return block.rows.map(({ cells }) => cells.map(({ content }) => readFlow(content)).join("\t")).join("\n");
}

function readPiece(piece: LinePiece): string {
  if (piece.kind === "text") return piece.text;
  // Pictures and equations add nothing.
  return piece.kind === "tab" ? "\t" : "";
}
