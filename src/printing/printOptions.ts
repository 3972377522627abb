import type { PrintChoice } from "@zorvy/desktop-ipc";
import type { PageSize } from "./readPageSizes.ts";

/** The paper sizes that printers know by name, with their short and long sides in millimetres. */
const PAPERS: Readonly<Record<string, readonly [number, number]>> = {
  A3: [297, 420],
  A4: [210, 297],
  A5: [148, 210],
  A6: [105, 148],
  Letter: [215.9, 279.4],
  Legal: [215.9, 355.6],
  Executive: [184.2, 266.7],
  Tabloid: [279.4, 431.8],
};
/** Programs round page sizes differently. */
const TOLERANCE_MM = 2;
const MM_PER_POINT = 25.4 / 72;

/**
 * Converts the user's choice to options of the printing system. A job can only have one paper size, so that of most
 * pages is used.
 */
export function printOptions({ ranges, sides, sizing }: PrintChoice, pages: readonly PageSize[]) {
  const papers = ranges.flatMap(([first, last]) => pages.slice(first - 1, last)).map(paperOf);
  const counts = new Map<string, number>();
  for (const paper of papers) counts.set(paper, (counts.get(paper) ?? 0) + 1);
  const [media] = [...counts].reduce((most, other) => (other[1] > most[1] ? other : most));
  return {
    media,
    "page-ranges": ranges.map(([first, last]) => `${first}-${last}`).join(","),
    sides,
    "print-scaling": sizing === "shrinkToFit" ? "auto-fit" : "none",
    collate: "true",
  };
}

/** A page in landscape format is rotated to fit the same paper. */
function paperOf({ width, height }: PageSize): string {
  const sides = [Math.min(width, height), Math.max(width, height)].map((side) => side * MM_PER_POINT);
  const fits = (paper: readonly number[]) =>
    paper.every((side, index) => Math.abs(side - sides[index]!) <= TOLERANCE_MM);
  return Object.keys(PAPERS).find((name) => fits(PAPERS[name]!)) ?? `Custom.${sides.map(Math.round).join("x")}mm`;
}
