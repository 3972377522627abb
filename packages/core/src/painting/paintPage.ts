import {
  type BlockLayout,
  type DrawingContext,
  type FlowLayout,
  type PageLayout,
  paintText,
  textMeasurer,
} from "@zorvy/mapper";

/** Draws the text of a page and the outlines of what else stands on it: enough to compare with other programs. */
export function paintPage(context: DrawingContext, page: PageLayout): void {
  for (const flow of [page.header, ...page.columns, page.notes, page.footer]) if (flow) paintFlow(context, flow, 0, 0);
  for (const { x, y, width, height, content } of page.floats) {
    if (content) paintFlow(context, content, x, y);
    else outline(context, x, y, width, height);
  }
}

function paintFlow(context: DrawingContext, flow: FlowLayout, x: number, y: number): void {
  for (const block of flow.blocks) paintBlock(context, block, x + flow.x, y + flow.y);
}

function paintBlock(context: DrawingContext, block: BlockLayout, left: number, top: number): void {
  const x = left + block.x;
  let y = top + block.y;
  if (block.kind === "table") {
    for (const row of block.rows) {
      for (const cell of row.cells) {
        outline(context, x + cell.x, y + row.y, cell.width, cell.height);
        paintFlow(context, cell.content, x + cell.x, y + row.y);
      }
    }
    return;
  }
  for (const { x: lineX, baseline, height, pieces } of block.lines) {
    for (const piece of pieces) {
      const start = x + lineX + piece.x;
      if (piece.kind === "picture") outline(context, start, y + baseline - piece.height, piece.width, piece.height);
      if (piece.kind !== "text") continue;
      context.fillStyle = "#000000";
      let at = start;
      for (const word of piece.wordSpacing ? piece.text.split(/(?<= )/) : [piece.text]) {
        paintText(context, word, at, y + baseline - piece.rise, piece.look);
        at += textMeasurer.widthOf(word, piece.look) + (word.endsWith(" ") ? piece.wordSpacing : 0);
      }
    }
    y += height;
  }
}

function outline(context: DrawingContext, x: number, y: number, width: number, height: number): void {
  context.strokeStyle = "#999999";
  context.lineWidth = 0.5;
  context.strokeRect(x, y, width, height);
}
