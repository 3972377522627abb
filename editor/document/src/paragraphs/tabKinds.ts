import type { TabStop } from "@zorvy/zizove";

/** The ways to align text at a tab stop. */
export const tabKinds = ["left", "center", "right", "decimal"] as const;

/** Files have two names for each side. All other kinds are treated as "left". */
export function tabKindOf({ val }: TabStop): (typeof tabKinds)[number] {
  return val === "end" ? "right" : (tabKinds.find((kind) => kind === val) ?? "left");
}
