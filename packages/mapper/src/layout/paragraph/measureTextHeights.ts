import { type TextMeasure, textMeasurer } from "@zorvy/graphics";
import type { FontString } from "@zorvy/zizove";

let heights = new WeakMap<FontString, TextMeasure>();
let generation = 0;

/** Returns the heights of text with this formatting. Each formatting is measured only once. */
export function measureTextHeights(formatting: FontString): TextMeasure {
  if (generation !== textMeasurer.generation) {
    generation = textMeasurer.generation;
    heights = new WeakMap();
  }
  let measured = heights.get(formatting);
  if (!measured) heights.set(formatting, (measured = textMeasurer.measure("", formatting)));
  return measured;
}
