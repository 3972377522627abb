import { useState } from "react";
import type { MenuItem } from "../menus/MenuItem.ts";

const PAGE_ROWS = 10;
const STEPS: Readonly<Record<string, number>> = {
  ArrowDown: 1,
  ArrowUp: -1,
  PageDown: PAGE_ROWS,
  PageUp: -PAGE_ROWS,
};

/** Returns by how many rows a key moves the active row in the list of a field, or `undefined` for other keys. */
export const rowStepOfKey = (key: string) => STEPS[key];

/**
 * Tracks the active row in the list of a field. The field keeps the focus, and Enter chooses the active row: the last
 * one reached by keys or the pointer, or else `suggested`.
 */
export function useActiveRow(rows: readonly MenuItem[], suggested: MenuItem | undefined) {
  const [walkedKey, point] = useState<string>();
  const active = rows.find((row) => row.itemKey === walkedKey) ?? suggested;
  const walk = (steps: number) => {
    const index = active ? rows.indexOf(active) + steps : steps > 0 ? 0 : rows.length - 1;
    point(rows[Math.max(0, Math.min(index, rows.length - 1))]?.itemKey);
  };
  return { active, walk, point };
}
