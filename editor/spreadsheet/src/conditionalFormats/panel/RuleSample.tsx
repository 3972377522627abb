/*
 * Draws a small preview of a rule's look: a gradient for a colour scale, otherwise the digits
 * "123" in the rule's style. Colours of the workbook are resolved against the current model and
 * turned into CSS on the way.
 */
import { hexOfColor } from "@zorvy/sheet-operations";
import type { CSSProperties } from "react";
import { commandManager } from "../../editing/CommandManager.ts";
import type { RuleForm, RuleStyle } from "./RuleForm.ts";
import { borderSidesOf } from "./ruleBorders.ts";

/** A sample cell with the formatting of a rule. */
export function RuleSample({ form: { type, style, stops } }: { form: Pick<RuleForm, "type" | "style" | "stops"> }) {
  const isScale = type === "colorScale";
  return (
    <span className="zrv-rule-sample" aria-hidden style={isScale ? { background: gradientOf(stops) } : lookOf(style)}>
      {!isScale && "123"}
    </span>
  );
}

/**
 * An omitted middle stop is skipped, leaving two colours. The colours are spaced evenly, whatever
 * values the stops have.
 */
export function gradientOf(stops: RuleForm["stops"]): string {
  const colors = stops.filter(({ type }) => type !== "none").map(({ color }) => color);
  return `linear-gradient(to right, ${colors.join()})`;
}

function lookOf(style: RuleStyle): CSSProperties {
  const { b, i, u, strike } = style.font ?? {};
  const { color, fill } = ruleColorsOf(style);
  // Inner borders are skipped, as a single cell has none. "top" becomes `borderTopColor`, drawn in
  // the text colour.
  const sides = borderSidesOf(style)
    .filter((side) => !side.startsWith("inner"))
    .map((side) => [`border${side[0]!.toUpperCase()}${side.slice(1)}Color`, "currentColor"]);
  return {
    ...Object.fromEntries(sides),
    color,
    background: fill,
    fontWeight: b ? 700 : undefined,
    fontStyle: i ? "italic" : undefined,
    textDecoration: [u && u !== "none" && "underline", strike && "line-through"].filter(Boolean).join(" "),
  };
}

/** Returns the colours of a style as CSS. */
export function ruleColorsOf({ font, fill }: RuleStyle): { color: string | undefined; fill: string | undefined } {
  const toCss = (color: Parameters<typeof hexOfColor>[1]) => {
    const hex = hexOfColor(commandManager.model, color);
    return hex && `#${hex}`;
  };
  const { bgColor, fgColor } = fill?.patternFill ?? {};
  // `bgColor` takes precedence, and `fgColor` counts only if the former yields no colour.
  return { color: toCss(font?.color), fill: toCss(bgColor) ?? toCss(fgColor) };
}
