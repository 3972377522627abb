import type { TabStop } from "@zorvy/zizove";

/** How text can be made to stand at a tab stop. */
export const tabKinds = ["left", "center", "right", "decimal"] as const;

/** Files have two names for either side, and kinds that count as the left one here. */
export function tabKindOf({ val }: TabStop): (typeof tabKinds)[number] {
  return val === "end" ? "right" : (tabKinds.find((kind) => kind === val) ?? "left");
}
