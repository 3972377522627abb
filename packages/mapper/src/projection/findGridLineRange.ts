import type { TableRowNode } from "@zorvy/zizove";
import type { PageLayout, RowLayout } from "../layout/PageLayout.ts";
import { findPagePositions, type PlacedTable } from "./findPagePositions.ts";
import { findPartsNear } from "./projectCursor.ts";

/** The part of a row in one region, and the part of its table there. */
export interface RowPart {
  readonly gridLine: RowLayout;
  readonly tablePage: PlacedTable;
}

/**
 * Returns the first and last parts of a row, which can be on different pages. The search starts at the page with the
 * index `near`.
 */
export function findGridLineRange(
  pages: readonly PageLayout[],
  row: TableRowNode,
  near = 0,
): { first: RowPart; last: RowPart } | undefined {
  const parts = findPartsNear(pages, near, (page) => {
    const own = findPagePositions(page).tables.flatMap((tablePage) =>
      tablePage.layout.rows
        .filter(({ node, isRepeated }) => node === row && !isRepeated)
        .map((gridLine) => ({ gridLine, tablePage })),
    );
    return own.length ? own : undefined;
  });
  return parts[0] && { first: parts[0], last: parts.at(-1)! };
}
