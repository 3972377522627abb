import type { MenuItem } from "@zorvy/design-system";
import { toBorderSides } from "@zorvy/sheet-operations";
import { createFromObject } from "@zorvy/workbook";
import { t } from "../../formatting/messages.ts";
import type { RuleStyle } from "./RuleForm.ts";

const SIDES = {
  none: [],
  outer: ["top", "left", "bottom", "right"],
  top: ["top"],
  bottom: ["bottom"],
  left: ["left"],
  right: ["right"],
} as const;

export type RuleBorder = keyof typeof SIDES;

/** A rule draws its lines around each of its cells. */
export const ruleBorders: readonly (MenuItem & { itemKey: RuleBorder })[] = [
  { itemKey: "none", testId: "border-none", label: t("borders_none"), icon: "bordersNone" },
  { itemKey: "outer", testId: "border-outer", label: t("borders_outer"), icon: "bordersOuter" },
  { itemKey: "top", testId: "border-top", label: t("borders_top"), icon: "bordersTop" },
  { itemKey: "bottom", testId: "border-bottom", label: t("borders_bottom"), icon: "bordersBottom" },
  { itemKey: "left", testId: "border-left", label: t("borders_left"), icon: "bordersLeft" },
  { itemKey: "right", testId: "border-right", label: t("borders_right"), icon: "bordersRight" },
];

/** The sides on which a rule draws lines. */
export function linesOf({ border }: RuleStyle): string[] {
  return border ? Object.keys(toBorderSides(createFromObject("s:CT_Border", border))) : [];
}

/** Nothing for lines that are none of these. */
export function borderOf(style: RuleStyle): RuleBorder | undefined {
  const drawn = linesOf(style).sort().join();
  const kinds = Object.keys(SIDES) as RuleBorder[];
  return kinds.find((kind) => SIDES[kind].toSorted().join() === drawn);
}

export function withBorder(style: RuleStyle, kind: RuleBorder): RuleStyle {
  const line = { style: "thin", color: { auto: true } };
  const border = Object.fromEntries(SIDES[kind].map((side) => [side, line]));
  return { ...style, border: kind === "none" ? undefined : border };
}
