import type { MenuItem } from "@zorvy/design-system";
import { toBorderSides, toInnerSides } from "@zorvy/sheet-operations";
import { createFromObject } from "@zorvy/workbook";
import { type BorderKind, borderKinds } from "../../formatting/borderActions.ts";
import { t } from "../../formatting/messages.ts";
import type { RuleStyle } from "./RuleForm.ts";

export type RuleBorder = BorderKind | "none";

const kinds = Object.keys(borderKinds) as BorderKind[];

/** The kinds of borders that a rule can draw: around each cell, or only between adjacent cells of the rule. */
export const ruleBorders: readonly (MenuItem & { itemKey: RuleBorder })[] = [
  { itemKey: "none", testId: "border-none", label: t("borders_none"), icon: "bordersNone" },
  ...kinds.map((kind) => ({
    itemKey: kind,
    testId: `border-${kind}`,
    label: t(`borders_${kind}`),
    icon: borderKinds[kind][0],
  })),
];

/** Returns the sides on which a rule draws borders. */
export function borderSidesOf({ border }: RuleStyle): string[] {
  if (!border) return [];
  const node = createFromObject("s:CT_Border", border);
  return Object.keys({ ...toBorderSides(node), ...toInnerSides(node) });
}

/** Returns the kind of a rule's borders, or `undefined` for a combination that can't be chosen. */
export function ruleBorderOf(style: RuleStyle): RuleBorder | undefined {
  const drawn = borderSidesOf(style).sort().join();
  return drawn ? kinds.find((kind) => borderKinds[kind][1].toSorted().join() === drawn) : "none";
}

export function withRuleBorder(style: RuleStyle, kind: RuleBorder): RuleStyle {
  if (kind === "none") return { ...style, border: undefined };
  const line = { style: "thin", color: { auto: true } };
  const nameOf = (side: string) => side.replace("inner", "").toLowerCase();
  return { ...style, border: Object.fromEntries(borderKinds[kind][1].map((side) => [nameOf(side), line])) };
}
