import { logger } from "@zorvy/signals";
import type { AutofitOptions } from "@zorvy/zizove";
import type { FlowPosition } from "../flow/FlowPosition.ts";
import type { FilledFlow, FlowTools } from "../flow/FlowTools.ts";
import type { BlockLayout } from "../PageLayout.ts";
import { type ColumnsRegion, fillColumns } from "../page/fillColumns.ts";
import type { Line } from "../paragraph/Line.ts";
import { findNextLineBreak } from "../paragraph/lineBreaks.ts";
import { scaleText } from "./scaleText.ts";

/** Smaller differences between scales aren't visible. */
const PRECISION = 0.005;
/** The fraction of the height that text must fill. If it fills more, no larger scale is tried. */
const AUTOFIT_HEIGHT_SATURATION = 0.98;

/** The options of sections for which the warning about tables has been logged. */
const warned = new WeakSet<AutofitOptions>();

/** The columns at a certain scale. */
interface Attempt {
  readonly scale: number;
  readonly columns: FilledFlow[];
  /** Whether all text fits, up to the end of the section or a page break. */
  readonly fits: boolean;
  readonly isSaturated: boolean;
  /** Whether a word is longer than its line. */
  readonly isTruncated: boolean;
}

/**
 * Fills the columns of a section at the largest scale at which all text fits on the page and no word is cut off, within
 * the limits of `options`. Returns `undefined` if no scaling is requested. The result doesn't depend on the previous
 * scale, so text is enlarged again after some of it is deleted.
 */
export function fillColumnsToFit(
  tools: FlowTools,
  from: FlowPosition | undefined,
  region: ColumnsRegion,
  options: AutofitOptions,
): FilledFlow[] | undefined {
  const limits = normalizeAutofitOptions(options);
  if (!limits) return undefined;
  const { minFontScale, minWidthFontScale, maxFontScale } = limits;
  const attempt = (scale: number) => fillAt(scale, tools, from, region);
  let best = attempt(maxFontScale);
  if (!best.fits && minFontScale < maxFontScale) {
    best = bisectMaxScale(attempt, minFontScale, best.scale, ({ fits }) => fits, true);
  }
  if (best.isTruncated && minWidthFontScale < best.scale) {
    const whole = bisectMaxScale(attempt, minWidthFontScale, best.scale, ({ isTruncated }) => !isTruncated, false);
    if (!whole.isTruncated) best = whole;
  }
  if (!warned.has(options) && best.columns.some(({ blocks }) => blocks.some(({ kind }) => kind === "table"))) {
    warned.add(options);
    logger.error("autofit does not support nested TablePage in section", "SectionPage");
  }
  return best.columns;
}

function normalizeAutofitOptions({
  mode,
  minFontScale = 0.1,
  minWidthFontScale = 0.5,
  maxFontScale = 5,
}: AutofitOptions) {
  if (mode === "none" || mode === "resize") return undefined;
  return {
    minFontScale,
    minWidthFontScale: Math.max(minWidthFontScale, minFontScale),
    maxFontScale: mode === "shrink" ? 1 : maxFontScale,
  };
}

/**
 * Returns the attempt with the highest scale below `high` for which `holds` is true, or the one with the lowest scale
 * if there is none.
 */
function bisectMaxScale(
  attempt: (scale: number) => Attempt,
  low: number,
  high: number,
  holds: (attempt: Attempt) => boolean,
  stopsWhenSaturated: boolean,
): Attempt {
  let best = attempt(low);
  while (holds(best) && high - best.scale > PRECISION && !(stopsWhenSaturated && best.isSaturated)) {
    const middle = attempt((best.scale + high) / 2);
    if (holds(middle)) best = middle;
    else high = middle.scale;
  }
  return best;
}

function fillAt(scale: number, tools: FlowTools, from: FlowPosition | undefined, region: ColumnsRegion): Attempt {
  const { paragraphs } = tools;
  const cutsWord = (block: BlockLayout) =>
    block.kind === "paragraph" &&
    (block.lines as Line[]).some(
      ({ from, to }) => from < to && findNextLineBreak(paragraphs.read(block.node).text, from) > to,
    );
  paragraphs.rescale = (text) => scaleText(text, scale);
  try {
    const columns = fillColumns(tools, from, region);
    const blocks = columns.flatMap((column) => column.blocks);
    const { rest, endedBy, height } = columns.at(-1)!;
    return {
      scale,
      columns,
      // The first line of a column is accepted regardless of its height.
      fits: (!rest || endedBy !== undefined) && blocks.every(({ y, height }) => y + height <= region.height),
      isSaturated: columns.length === region.columns.length && height >= region.height * AUTOFIT_HEIGHT_SATURATION,
      isTruncated: blocks.some(cutsWord),
    };
  } finally {
    paragraphs.rescale = undefined;
  }
}
