/*
 * Expands short lists of colours into complete sets of three stops. A scale of two colours still
 * gets a middle stop of type "none", with the text "50" and the high colour ready in case the user
 * gives it a type.
 */
import type { RuleForm } from "./RuleForm.ts";

const [RED, ORANGE, YELLOW, GREEN, BLUE, WHITE] = ["#FF6367", "#FFAE80", "#FFEF9C", "#63BE7B", "#70AEFF", "#FFFFFF"];

/** Predefined colour scales for low, middle and high values. */
export const scalePresets: readonly RuleForm["stops"][] = [
  [GREEN, YELLOW, RED],
  [RED, YELLOW, GREEN],
  [BLUE, WHITE, RED],
  [RED, WHITE, BLUE],
  [WHITE, undefined, GREEN],
  [WHITE, undefined, BLUE],
  [WHITE, undefined, ORANGE],
  [WHITE, undefined, RED],
].map(([low = "", middle, high = ""]) => [
  { type: "min", text: "", color: low },
  middle ? { type: "percentile", text: "50", color: middle } : { type: "none", text: "50", color: high },
  { type: "max", text: "", color: high },
]);
