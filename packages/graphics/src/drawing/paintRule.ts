import { clamp, sum } from "@zorvy/utils";
import type { DrawingContext } from "./DrawingContext.ts";
import { snapToPixel } from "./devicePixels.ts";
import { dashPatterns, type Rule, stripesOf } from "./Rule.ts";

export type Direction = "horizontal" | "vertical";

/**
 * Maximum length in pixels at which a wavy line is drawn, because each wave takes time and a damaged file may contain
 * any length.
 */
const MAX_WAVE_OFFSET = 20_000;

/** Paints a single rule. `at` is its top or left edge. */
export function paintRule(
  context: DrawingContext,
  rule: Rule,
  direction: Direction,
  at: number,
  from: number,
  to: number,
): void {
  const { pixelSize } = context;
  const [edge, start, end] = [snapToPixel(at, pixelSize), snapToPixel(from, pixelSize), snapToPixel(to, pixelSize)];
  for (const { offset, width } of stripesOf(rule, pixelSize)) {
    paintStripe(context, rule, direction, edge + offset, width, start, end);
  }
}

/**
 * Paints one line of a rule. Dashes and waves are aligned to the origin of the page, so that separately painted parts
 * join seamlessly.
 */
export function paintStripe(
  context: DrawingContext,
  { kind, color }: Rule,
  direction: Direction,
  at: number,
  width: number,
  from: number,
  to: number,
): void {
  if (to <= from) return;
  const isHorizontal = direction === "horizontal";
  const dashes = dashPatterns[kind];
  const isWave = kind === "wave" || kind === "doubleWave";
  if (!dashes && !isWave) {
    context.fillStyle = color;
    if (isHorizontal) context.fillRect(from, at, to - from, width);
    else context.fillRect(at, from, width, to - from);
    return;
  }
  const pointAt = (along: number, aside = 0): [number, number] =>
    isHorizontal ? [along, at + width / 2 + aside] : [at + width / 2 + aside, along];
  const unit = context.pixelSize ? width : Math.max(width, 1);
  context.save();
  context.strokeStyle = color;
  context.lineWidth = width;
  context.beginPath();
  if (dashes) {
    const lengths = dashes.map((dash) => dash * unit);
    context.setLineDash(lengths);
    context.lineDashOffset = from % sum(lengths);
    context.moveTo(...pointAt(from));
    context.lineTo(...pointAt(to));
  } else {
    const step = 1 + 1.5 * unit;
    const waveAt = (along: number) => pointAt(along, (Math.abs(((along / step) % 2) - 1) - 0.5) * (1 + unit));
    const [start, end] = [clamp(from, -MAX_WAVE_OFFSET, MAX_WAVE_OFFSET), clamp(to, -MAX_WAVE_OFFSET, MAX_WAVE_OFFSET)];
    context.moveTo(...waveAt(start));
    for (let turn = Math.ceil(start / step); turn * step < end; turn++) context.lineTo(...waveAt(turn * step));
    context.lineTo(...waveAt(end));
  }
  context.stroke();
  context.restore();
}
