import type { BlockLayout, FlowLayout, PageLayout, RowLayout } from "@zorvy/mapper";
import { isEqual } from "@zorvy/utils";

/** A stripe across a page. It is empty where its top is not above its bottom. */
export interface Band {
  readonly top: number;
  readonly bottom: number;
}

const NOTHING: Band = { top: Infinity, bottom: -Infinity };
const ALL: Band = { top: -Infinity, bottom: Infinity };

/** How far the widest border reaches beyond what it is around, in pixels. */
const BORDER_REACH = 24;

/** The stripe outside which two pages are painted alike. A key changes a line or two, and no more has to be painted. */
export function findChangedBand(before: PageLayout, after: PageLayout): Band {
  const around = ({ columns, ...page }: PageLayout) => [
    page,
    // The line between two columns is as long as they are.
    columns.map(({ blocks, height, ...column }) => [column, columns.length > 1 && height]),
  ];
  if (!isEqual(around(before), around(after))) return ALL;
  return joined(before.columns.map((column, index) => changedInFlow(column, after.columns[index]!)));
}

/** A page without the paragraphs and rows that paint nothing in a stripe. */
export function withinBand(page: PageLayout, { top, bottom }: Band): PageLayout {
  // The line between two columns is only painted if they have text.
  if (page.columns.some(({ hasSeparator }) => hasSeparator)) return page;
  const reaches = (band: Band, y: number) => band.top + y < bottom && band.bottom + y > top;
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

function changedInFlow(before: FlowLayout, after: FlowLayout): Band {
  const band = changedAmong(before.blocks, after.blocks, bandOfBlock, (old, fresh) => {
    if (old.kind !== "table" || fresh.kind !== "table") return undefined;
    const hasSameFrame = !old.borders && isEqual({ ...old, rows: 0, height: 0 }, { ...fresh, rows: 0, height: 0 });
    return hasSameFrame ? lowered(changedAmong(old.rows, fresh.rows, bandOfRow), old.y) : undefined;
  });
  return lowered(band, after.y);
}

/** `narrow` may know better than that all of two things has changed. */
function changedAmong<Thing>(
  before: readonly Thing[],
  after: readonly Thing[],
  bandOf: (thing: Thing) => Band,
  narrow?: (old: Thing, fresh: Thing) => Band | undefined,
): Band {
  return joined(
    Array.from({ length: Math.max(before.length, after.length) }, (_, index) => {
      const [old, fresh] = [before[index], after[index]];
      if (!old || !fresh) return bandOf((old ?? fresh)!);
      return narrow?.(old, fresh) ?? (isEqual(old, fresh) ? NOTHING : joined([bandOf(old), bandOf(fresh)]));
    }),
  );
}

/** All that a block can paint on. Letters reach beyond lines of a fixed height, and a turned picture anywhere. */
function bandOfBlock(block: BlockLayout): Band {
  if (block.kind === "table") return lowered(joined(block.rows.map(bandOfRow)), block.y);
  let reach = 0;
  for (const { pieces } of block.lines) {
    for (const piece of pieces) {
      if (piece.kind === "picture" || piece.kind === "equation") return ALL;
      reach = Math.max(reach, piece.look.fontSize * 2 + Math.abs(piece.look.position));
    }
  }
  const { y = 0, height = 0 } = block.decoration ?? {};
  const decorated = { top: y - BORDER_REACH, bottom: y + height + BORDER_REACH };
  return lowered(joined([{ top: -reach, bottom: block.height + reach }, decorated]), block.y);
}

function bandOfRow({ y, height, cells }: RowLayout): Band {
  const bands = cells.flatMap((cell) => [
    { top: cell.y - BORDER_REACH, bottom: cell.y + Math.max(height, cell.height) + BORDER_REACH },
    ...cell.content.blocks.map((block) => lowered(bandOfBlock(block), cell.y + cell.content.y)),
  ]);
  return lowered(joined(bands), y);
}

function lowered({ top, bottom }: Band, by: number): Band {
  return { top: top + by, bottom: bottom + by };
}

function joined(bands: readonly Band[]): Band {
  return bands.reduce((a, b) => ({ top: Math.min(a.top, b.top), bottom: Math.max(a.bottom, b.bottom) }), NOTHING);
}
