import { roundToStep, unitRatios } from "@zorvy/utils";
import { memo } from "react";
import type { RulerAxis } from "./RulerMark.ts";

const { pixelsPerCentimeter } = unitRatios;

/** Minimum distance between ticks and between numbers, in screen pixels. */
const MIN_TICK_DISTANCE = 6;
const MIN_NUMBER_DISTANCE = 24;

/** The dimensions of a ruler, in pixels at zoom 1. */
export interface ScaleProps {
  axis: RulerAxis;
  length: number;
  /** The text area, which is lighter than the margins. The numbers start at 0 at its beginning, in both directions. */
  origin: number;
  room: number;
  zoom: number;
}

/** Rounds a position to a quarter of a centimetre from an origin. */
export function snapToScale(position: number, origin: number): number {
  return origin + roundToStep((position - origin) / pixelsPerCentimeter, 0.25) * pixelsPerCentimeter;
}

/** The scale in centimetres along one side of a page. */
export const Scale = memo(({ axis, length, origin, room, zoom }: ScaleProps) => {
  const centimeter = pixelsPerCentimeter * zoom;
  const numberStep = [1, 2, 5].find((step) => step * centimeter >= MIN_NUMBER_DISTANCE) ?? 10;
  const step = [0.25, 0.5].find((step) => step * centimeter >= MIN_TICK_DISTANCE) ?? 1;
  const [position, size] = axis === "horizontal" ? (["left", "width"] as const) : (["top", "height"] as const);
  const placeOf = (count: number) => origin * zoom + count * step * centimeter;
  const ticks = [];
  // Omits ticks that the edge of the page would cut off.
  const first = Math.ceil((MIN_TICK_DISTANCE - origin * zoom) / centimeter / step);
  for (let count = first; placeOf(count) < length * zoom - MIN_TICK_DISTANCE; count++) {
    const value = Math.abs(count * step);
    const kind = value % numberStep === 0 ? "number" : value % 0.5 === 0 ? "half" : "quarter";
    const style = { [position]: Math.round(placeOf(count)) };
    if (value)
      ticks.push(
        <i key={count} data-tick={kind} style={style}>
          {kind === "number" && value}
        </i>,
      );
  }
  return (
    <div className="zrv-ruler-scale" style={{ [size]: Math.round(length * zoom) }}>
      <b style={{ [position]: Math.round(origin * zoom), [size]: Math.round(room * zoom) }} />
      {ticks}
    </div>
  );
});
