import type { RuleStyle } from "./RuleForm.ts";

const font = (color: string) => ({ font: { color: { rgb: `FF${color}` } } });
const fill = (color: string) => ({ fill: { patternFill: { bgColor: { rgb: `FF${color}` } } } });

/** The names of the templates in the usage statistics, in the same order. */
export const templateNames = ["green_fill", "yellow_fill", "red_fill", "green_font", "orange_font", "red_font"];

/** Predefined styles: three with a fill, and three that only colour the text. */
export const styleTemplates: readonly RuleStyle[] = [
  { ...font("14602F"), ...fill("CFEBD6") },
  { ...font("7A5200"), ...fill("FFEFB8") },
  { ...font("98211A"), ...fill("FBD1CD") },
  font("1B7F4B"),
  font("B25E00"),
  font("C22F27"),
];
