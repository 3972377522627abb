import { sum } from "@zorvy/utils";
import { AnchorDrawingNode, type ParagraphNode, type Snapshot } from "@zorvy/zizove";
import { commandManager } from "../../editing/CommandManager.ts";
import { toWholeTwips } from "../../editing/toWholeTwips.ts";
import { normalizeData, toData } from "../../instructions/snapshots.ts";
import { nextPictureRelativeHeight } from "../../pictures/nextPictureRelativeHeight.ts";
import { availableWidth } from "../../positions/availableWidth.ts";
import { cellOf } from "../../positions/TableRect.ts";
import { importStyle } from "../../styles/importStyle.ts";
import { CELL_MARGIN, MIN_COLUMN_WIDTH } from "../../tables/structure/grid.ts";
import { newTableProperties } from "../../tables/structure/insertTable.ts";
import { typingProps } from "../../typing/insertion.ts";
import { copySourceIdOf, ensureOwnProps, type Fragment, isParagraph, isTable, withDescendants } from "../Fragment.ts";

/** Gives a fragment without formatting that of the position where it is pasted. */
export function applyDestinationFormatting(fragment: Fragment, target: ParagraphNode): Fragment {
  const pPr = normalizeData(toData(target.styles.ownStyles.getPPr()));
  const text = { styles: { ownStyles: { rPr: typingProps() } } };
  const blocks = fragment.blocks.map((paragraph) => ({
    ...paragraph,
    styles: { ownStyles: { pPr } },
    tail: text,
    children: paragraph.children.map((leaf: Snapshot) => ({ ...leaf, ...text })),
  }));
  const home = { copySourceId: copySourceIdOf(commandManager.document), story: target.closestRoot._id };
  const source = {
    ...home,
    ignorable: [],
    looks: [],
    styles: {},
    styleDefinitions: {},
    relationships: {},
    threads: {},
  };
  return { ...fragment, blocks, source };
}

/**
 * Adds formatting from the document to content that was read from HTML, within a command: styles, the font at the
 * caret, and table widths.
 */
export function completeForeignContent(blocks: readonly Snapshot[], target: ParagraphNode): void {
  const { rFonts, sz } = typingProps();
  const { styles } = commandManager.document;
  for (const paragraph of withDescendants(blocks).filter(isParagraph)) {
    const pPr = ensureOwnProps(paragraph, "pPr");
    const named = styles.find(pPr.styleName, "paragraph");
    delete pPr.styleName;
    pPr.styleId = (named ?? (pPr.styleId && importStyle("paragraph", pPr.styleId)))?.styleId;
    const base = pPr.styleId ? {} : { rFonts, sz };
    for (const { ownNote } of paragraph.children)
      if (ownNote) completeForeignContent(ownNote.children[0].children, target);
    for (const leaf of paragraph.children.filter(({ _id }: Snapshot) => !_id)) {
      const rPr = ensureOwnProps(leaf, "rPr");
      Object.assign(rPr, { ...base, ...rPr, styleId: rPr.styleId && importStyle("character", rPr.styleId)?.styleId });
    }
  }
  fitTables(blocks, availableWidth(target));
}

/** Minimum cell margin for a table that is too wide, as it is in spreadsheets. */
const MIN_CELL_MARGIN = 2;

/**
 * Limits tables to the available width, which is also the default width. First reduces the cell margins, then the
 * columns.
 */
function fitTables(blocks: readonly Snapshot[], space: number): void {
  for (const table of blocks.filter(isTable)) {
    const count = table.children[0].children.length;
    const wanted: number[] = table.grid ?? Array(count).fill(space / count);
    const lack = Math.max(0, sum(wanted) - space);
    const margin = toWholeTwips(Math.max(MIN_CELL_MARGIN, CELL_MARGIN - lack / count / 2));
    const tightened = wanted.map((width) => width - 2 * (CELL_MARGIN - margin));
    const scale = Math.min(1, space / sum(tightened));
    const grid = tightened.map((width) => Math.max(MIN_COLUMN_WIDTH, width * scale));
    table.grid = grid;
    Object.assign(ensureOwnProps(table, "tblPr"), newTableProperties(sum(grid), margin));
    for (const { children: cells } of table.children) {
      for (const [column, cell] of cells.entries()) {
        let end = column + 1;
        while (cells[end]?.colSpan === 0) end++;
        fitTables(cell.children, Math.max(MIN_COLUMN_WIDTH, sum(grid.slice(column, end)) - 2 * margin));
      }
    }
  }
}

/** Removes the rotation of pictures in a cell. Puts pictures in front of or behind the text above all existing ones. */
export function normalizePastedPictures(leaves: readonly Snapshot[], target: ParagraphNode): void {
  const pictures = leaves.filter(({ drawing }) => drawing);
  for (const picture of cellOf(target) ? pictures.filter(({ rot }) => rot) : []) {
    picture.rot = 0;
    picture.drawing.effectExtent = { l: 0, t: 0, r: 0, b: 0 };
  }
  const layered = pictures
    .map(({ drawing }) => drawing)
    .filter(({ _typeName, wrap }) => _typeName === AnchorDrawingNode._typeName && /None/.test(wrap?._typeName))
    .sort((a, b) => (a.relativeHeight ?? 0) - (b.relativeHeight ?? 0));
  const lowest = layered.length ? nextPictureRelativeHeight() : 0;
  for (const [index, drawing] of layered.entries()) drawing.relativeHeight = lowest + index;
}
