import { sum } from "@zorvy/utils";
import type { SectionColumn, SectionNode } from "@zorvy/zizove";

/** Minimum width of a column and minimum height of the text area: half an inch. */
export const MIN_CONTENT_SIZE = 48;
/** The maximum that other applications accept. */
export const MAX_PAGE_COLUMNS = 45;
const TOLERANCE = 0.001;

/** Page size, margins and columns. All lengths are in pixels. */
export interface PageGeometry {
  readonly pgSz: { readonly w: number; readonly h: number };
  readonly pgMar: Readonly<Record<"left" | "top" | "right" | "bottom" | "header" | "footer" | "gutter", number>>;
  readonly cols: {
    readonly num: number;
    readonly space: number;
    readonly sep: boolean;
    readonly equalWidth: boolean;
    readonly col: readonly SectionColumn[];
  };
}

export type GeometryChange = { readonly [Part in keyof PageGeometry]?: Partial<PageGeometry[Part]> };

/** What there isn't enough space for. */
export type GeometryFault = "no_width" | "no_height" | "no_columns" | "no_header_room";

/** Returns the page size, margins and columns that a section would have after a change. */
export function geometryOf(section: SectionNode, change: GeometryChange = {}): PageGeometry {
  const { w, h } = section.getPgSz();
  const { left, top, right, bottom, header, footer, gutter } = section.getPgMar();
  const { num = 1, space, sep, equalWidth, col } = section.getCols();
  const isListed = !equalWidth && col.length > 1;
  return {
    pgSz: { w, h, ...change.pgSz },
    pgMar: { left, top, right, bottom, header, footer, gutter, ...change.pgMar },
    cols: { num: isListed ? col.length : num, space, sep, equalWidth: !isListed, col, ...change.cols },
  };
}

/** Returns why a change is invalid for a section, or `undefined` if it is valid. */
export function findGeometryFault(section: SectionNode, change: GeometryChange): GeometryFault | undefined {
  const geometry = geometryOf(section, change);
  const { pgSz, pgMar, cols } = geometry;
  const width = contentWidthOf(geometry) + TOLERANCE;
  if (width < MIN_CONTENT_SIZE) return "no_width";
  // The sign of a margin doesn't matter here. A negative one only means that a long header can't push the text down.
  if (pgSz.h - Math.abs(pgMar.top) - Math.abs(pgMar.bottom) + TOLERANCE < MIN_CONTENT_SIZE) return "no_height";
  if (Math.max(pgMar.header, pgMar.footer) > (pgSz.h - MIN_CONTENT_SIZE) / 2) return "no_header_room";
  return minWidthOf(cols) > width || !fitUnequalColumns(cols, width) ? "no_columns" : undefined;
}

export function contentWidthOf({ pgSz, pgMar }: PageGeometry): number {
  return pgSz.w - pgMar.left - pgMar.right - pgMar.gutter;
}

/** Returns the minimum total width of the columns. */
export function minWidthOf({ num, space, equalWidth, col }: PageGeometry["cols"]): number {
  return num * MIN_CONTENT_SIZE + (equalWidth ? (num - 1) * space : totalGapOf(col));
}

export function totalGapOf(columns: readonly SectionColumn[]): number {
  return sum(columns.slice(0, -1).map(({ space = 0 }) => space));
}

/** Files round each width separately, so the sum may slightly exceed the available width. */
function fitUnequalColumns({ equalWidth, col }: PageGeometry["cols"], width: number): boolean {
  const widths = col.map(({ w = 0 }) => w);
  return (
    equalWidth || (Math.min(...widths) + TOLERANCE >= MIN_CONTENT_SIZE && sum(widths) + totalGapOf(col) <= width + 1)
  );
}
