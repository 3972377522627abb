import { sum } from "@zorvy/utils";
import type { SectionColumn, SectionNode } from "@zorvy/zizove";
import { command } from "../editing/command.ts";
import { edit, trackingSwitch } from "../editing/TrackingSwitch.ts";
import { toWholeTwips } from "../editing/toWholeTwips.ts";
import { fitTablesToSection } from "./fitTablesToSection.ts";
import {
  contentWidthOf,
  findGeometryFault,
  type GeometryChange,
  type GeometryFault,
  geometryOf,
  type PageGeometry,
  totalGapOf,
} from "./geometry.ts";

/** Returns the change for a section. */
export type GeometryChangeOf = (section: SectionNode) => GeometryChange;

/**
 * Changes page size, margins and columns of all given sections. If one of the changes is invalid, changes nothing and
 * returns the reason.
 */
export const changeGeometry = command(
  { actionName: "changeGeometry", ignoresSelection: true },
  (sections: readonly SectionNode[], changeOf: GeometryChangeOf): GeometryFault | undefined => {
    const fault = findChangeFault(sections, changeOf);
    if (!fault) for (const section of sections) write(section, completeChange(section, changeOf(section)));
    return fault;
  },
);

/** Returns why `changeGeometry` would reject a change, or `undefined`. */
export function findChangeFault(
  sections: readonly SectionNode[],
  changeOf: GeometryChangeOf,
): GeometryFault | undefined {
  return sections
    .map((section) => findGeometryFault(section, completeChange(section, changeOf(section))))
    .find(Boolean);
}

export function setSectionMargins(section: SectionNode, pgMar: GeometryChange["pgMar"]): GeometryFault | undefined {
  return changeGeometry([section], () => ({ pgMar }));
}

/** Rounds a change to what files can store, and adds the resulting widths of unequal columns. */
function completeChange(section: SectionNode, { pgSz, pgMar, cols }: GeometryChange): GeometryChange {
  const change = { pgSz: pgSz && inWholeTwips(pgSz), pgMar: pgMar && inWholeTwips(pgMar), cols };
  if (cols?.num !== undefined || cols?.space !== undefined) {
    const { num, space } = geometryOf(section, change).cols;
    return { ...change, cols: { ...cols, num, space: toWholeTwips(space), equalWidth: true, col: [] } };
  }
  const [before, after] = [geometryOf(section), geometryOf(section, change)];
  return before.cols.equalWidth ? change : { ...change, cols: { ...cols, col: resizeColumnsToFit(before, after) } };
}

/** A changed margin resizes the adjacent column; a different page width resizes all columns proportionally. */
function resizeColumnsToFit(before: PageGeometry, after: PageGeometry): SectionColumn[] {
  const { col } = before.cols;
  const widths = col.map(({ w = 0 }) => w);
  if (after.pgSz.w !== before.pgSz.w) {
    const scale = (contentWidthOf(after) - totalGapOf(col)) / (sum(widths) || 1);
    return col.map((column, index) => ({ ...column, w: toWholeTwips(widths[index]! * scale) }));
  }
  widths[0]! -= after.pgMar.left - before.pgMar.left;
  widths[col.length - 1]! -= after.pgMar.right - before.pgMar.right;
  return col.map((column, index) => ({ ...column, w: toWholeTwips(widths[index]!) }));
}

function inWholeTwips<Lengths extends Record<string, number>>(lengths: Lengths): Lengths {
  return Object.fromEntries(Object.entries(lengths).map(([key, pixels]) => [key, toWholeTwips(pixels)])) as Lengths;
}

function write(section: SectionNode, change: GeometryChange): void {
  const [before, after] = [geometryOf(section), geometryOf(section, change)];
  if (JSON.stringify(before) === JSON.stringify(after)) return;
  const { w, h } = after.pgSz;
  const isTurned = w === before.pgSz.h && h === before.pgSz.w;
  const isOtherPaper = w !== before.pgSz.w || h !== before.pgSz.h;
  // The printer's paper code would select the old page size.
  const pgSz = isOtherPaper && {
    w,
    h,
    orient: w > h ? "landscape" : "portrait",
    ...(!isTurned && { code: undefined }),
  };
  const records = Object.entries({ ...change, pgSz }).filter(([, record]) => record);
  // A file that contains one margin must contain all of them, because the defaults of other applications differ.
  for (const [name] of records) trackingSwitch.plain.setNodeAsProperty(section, undefined, [name, ...IMPLIED_PATH]);
  edit().updateSectionProperties(section, Object.fromEntries(records));
  fitTablesToSection(section);
}

const IMPLIED_PATH = ["unsupported", "__implied"];
