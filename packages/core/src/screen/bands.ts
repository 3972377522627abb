import type { BlockLayout, FlowLayout, PageLayout, RowLayout } from "@zorvy/mapper";
import { isEqual } from "@zorvy/utils";

/** A horizontal band of a page. It is empty if `top` is greater than or equal to `bottom`. */
export interface PaintBand {
  readonly top: number;
  readonly bottom: number;
}

const EMPTY_BAND: PaintBand = { top: Infinity, bottom: -Infinity };
const WHOLE_PAGE: PaintBand = { top: -Infinity, bottom: Infinity };

/** The maximum distance that a border extends beyond its box, in pixels. */
const BORDER_REACH = 24;

/**
 * Returns the band that contains all differences between two pages. Typing usually changes only one or two lines, so
 * the rest of the page isn't painted again.
 */
export function findChangedBand(before: PageLayout, after: PageLayout): PaintBand {
  const around = ({ columns, ...page }: PageLayout) => [
    page,
    // The length of the line between two columns depends on their heights.
    columns.map(({ blocks, height, ...column }) => [column, columns.length > 1 && height]),
  ];
  if (!isEqual(around(before), around(after))) return WHOLE_PAGE;
  return joined(before.columns.map((column, index) => changedInFlow(column, after.columns[index]!)));
}

/** Returns a page without the paragraphs and rows that are completely outside the band. */
export function clipPageToBand(page: PageLayout, { top, bottom }: PaintBand): PageLayout {
  // The line between two columns is painted only if they contain text.
  if (page.columns.some(({ hasSeparator }) => hasSeparator)) return page;
  const reaches = (band: PaintBand, y: number) => band.top + y < bottom && band.bottom + y > top;
  const keep = (block: BlockLayout, y: number): BlockLayout[] => {
    if (block.kind === "paragraph") return reaches(bandOfBlock(block), y) ? [block] : [];
    return [{ ...block, rows: block.rows.filter((row) => reaches(bandOfRow(row), y + block.y)) }];
  };
  const columns = page.columns.map((column) => ({
    ...column,
    blocks: column.blocks.flatMap((block) => keep(block, column.y)),
  }));
  return { ...page, columns };
}

function changedInFlow(before: FlowLayout, after: FlowLayout): PaintBand {
  const band = changedAmong(before.blocks, after.blocks, bandOfBlock, (old, fresh) => {
    if (old.kind !== "table" || fresh.kind !== "table") return undefined;
    const hasSameFrame = !old.borders && isEqual({ ...old, rows: 0, height: 0 }, { ...fresh, rows: 0, height: 0 });
    return hasSameFrame ? lowered(changedAmong(old.rows, fresh.rows, bandOfRow), old.y) : undefined;
  });
  return lowered(band, after.y);
}

/**
 * Returns the band that contains all changes between two lists. `narrow` can return a smaller band for a pair of items
 * that changed only partly.
 */
function changedAmong<Thing>(
  before: readonly Thing[],
  after: readonly Thing[],
  bandOf: (thing: Thing) => PaintBand,
  narrow?: (old: Thing, fresh: Thing) => PaintBand | undefined,
): PaintBand {
  return joined(
    Array.from({ length: Math.max(before.length, after.length) }, (_, index) => {
      const [old, fresh] = [before[index], after[index]];
      if (!old || !fresh) return bandOf((old ?? fresh)!);
      return narrow?.(old, fresh) ?? (isEqual(old, fresh) ? EMPTY_BAND : joined([bandOf(old), bandOf(fresh)]));
    }),
  );
}

/**
 * Returns the band that a block may paint on. Text can extend beyond lines with a fixed height, and the extent of a
 * rotated picture is unknown.
 */
function bandOfBlock(block: BlockLayout): PaintBand {
  if (block.kind === "table") return lowered(joined(block.rows.map(bandOfRow)), block.y);
  let reach = 0;
  for (const { pieces } of block.lines) {
    for (const piece of pieces) {
      if (piece.kind === "picture" || piece.kind === "equation") return WHOLE_PAGE;
      reach = Math.max(reach, piece.formatting.fontSize * 2 + Math.abs(piece.formatting.position));
    }
  }
  const { y = 0, height = 0 } = block.decoration ?? {};
  const decorated = { top: y - BORDER_REACH, bottom: y + height + BORDER_REACH };
  return lowered(joined([{ top: -reach, bottom: block.height + reach }, decorated]), block.y);
}

function bandOfRow({ y, height, cells }: RowLayout): PaintBand {
  const bands = cells.flatMap((cell) => [
    { top: cell.y - BORDER_REACH, bottom: cell.y + Math.max(height, cell.height) + BORDER_REACH },
    ...cell.content.blocks.map((block) => lowered(bandOfBlock(block), cell.y + cell.content.y)),
  ]);
  return lowered(joined(bands), y);
}

function lowered({ top, bottom }: PaintBand, by: number): PaintBand {
  return { top: top + by, bottom: bottom + by };
}

function joined(bands: readonly PaintBand[]): PaintBand {
  return bands.reduce((a, b) => ({ top: Math.min(a.top, b.top), bottom: Math.max(a.bottom, b.bottom) }), EMPTY_BAND);
}
