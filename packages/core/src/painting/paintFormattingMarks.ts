import { buildFontString, type DrawingContext, defaultFontFamily, textMeasurer } from "@zorvy/graphics";
import { createMessages } from "@zorvy/i18n";
import {
  type ColumnLayout,
  charactersOf,
  findPagePositions,
  type LinePiece,
  type PageLayout,
  type PlacedLine,
} from "@zorvy/mapper";
import { BreakNode } from "@zorvy/zizove";

const MARK_COLOR = "#7A8BA6";
const LABEL_FONT = buildFontString(defaultFontFamily, 8);
/** The height of a label's text, the position of its baseline, and its distance from the lines next to it. */
const LABEL_HEIGHT = 12;
const LABEL_BASELINE = 10;
const LABEL_GAP = 5;
/** Includes non-breaking spaces, which have a different mark. */
const SPACE = /[ \u00a0\u202f]/;

const { t } = createMessages({
  page_break: { ru: "Разрыв страницы", en: "Page break", tr: "Sayfa sonu", kk: "Бет үзілімі" },
  column_break: { ru: "Разрыв колонки", en: "Column break", tr: "Sütun sonu", kk: "Баған үзілімі" },
  section_break_next_page: {
    ru: "Разрыв раздела (следующая страница)",
    en: "Section break (next page)",
    tr: "Bölüm sonu (sonraki sayfa)",
    kk: "Бөлім үзілімі (келесі бет)",
  },
  section_break_continuous: {
    ru: "Разрыв раздела (текущая страница)",
    en: "Section break (continuous)",
    tr: "Bölüm sonu (sürekli)",
    kk: "Бөлім үзілімі (үздіксіз)",
  },
});

/** Paints the formatting marks of a page: spaces, tabs, paragraph marks and breaks. */
export function paintFormattingMarks(context: DrawingContext, page: PageLayout): void {
  context.save();
  context.fillStyle = context.strokeStyle = MARK_COLOR;
  for (const lines of findPagePositions(page).lines.values()) for (const line of lines) paintLineMarks(context, line);
  context.lineWidth = 1;
  context.setLineDash([2, 2]);
  for (const column of page.columns) paintSectionBreak(context, column);
  context.restore();
}

function paintLineMarks(context: DrawingContext, { line, x, y }: PlacedLine): void {
  const baseline = y + line.baseline;
  const paintBetween = (mark: string, left: number, right: number, font: string) => {
    const width = textMeasurer.widthInFont(mark, font);
    context.drawText(mark, x + (left + right - width) / 2, baseline, width, font);
  };
  // The width of the marks painted so far. The label of a break has no width in the layout, and the paragraph mark may
  // follow it.
  let taken = 0;
  for (const piece of line.pieces) {
    if (piece.kind === "picture" || piece.kind === "equation" || !piece.node) continue;
    const font = piece.formatting.fontStringWithoutVertAlign;
    if (piece.kind === "tab") paintBetween("→", piece.x, piece.x + piece.width, font);
    else if (piece.kind === "mark") {
      const label = labelOf(piece);
      const mark = label ?? (BreakNode.is(piece.node) ? "↵" : "¶");
      const width = textMeasurer.widthInFont(mark, label ? LABEL_FONT : font);
      context.drawText(mark, x + piece.x + taken, baseline, width, label ? LABEL_FONT : font);
      taken += width;
    } else if (piece.start !== undefined && SPACE.test(piece.text)) {
      for (const { from, left, right } of charactersOf(piece)) {
        const space = piece.text[from - piece.start]!;
        if (SPACE.test(space)) paintBetween(space === " " ? "·" : "°", left, right, font);
      }
    }
  }
}

function labelOf({ node }: LinePiece): string | undefined {
  const type = node instanceof BreakNode ? node.type : undefined;
  return type === "page" || type === "column" ? `--- ${t(`${type}_break`)} ---` : undefined;
}

/** The label of a continuous break is on the lower edge of the column. The label of a next-page break is below it. */
function paintSectionBreak(context: DrawingContext, { sectionBreak, x, y, width, height }: ColumnLayout): void {
  if (sectionBreak !== "nextPage" && sectionBreak !== "continuous") return;
  const isInside = sectionBreak === "continuous";
  const label = t(isInside ? "section_break_continuous" : "section_break_next_page");
  const labelWidth = textMeasurer.widthInFont(label, LABEL_FONT);
  const lineY = y + height + (isInside ? 0 : LABEL_HEIGHT / 2);
  context.beginPath();
  context.moveTo(x, lineY);
  if (labelWidth + 2 * LABEL_GAP < width) {
    const left = x + (width - labelWidth) / 2;
    context.drawText(label, left, lineY - LABEL_HEIGHT / 2 + LABEL_BASELINE, labelWidth, LABEL_FONT);
    context.lineTo(left - LABEL_GAP, lineY);
    context.moveTo(left + labelWidth + LABEL_GAP, lineY);
  }
  context.lineTo(x + width, lineY);
  context.stroke();
}
