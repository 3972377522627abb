/*
 * Caches the geometry of each table by the available width, and calculates it again only if the
 * table has changed since it was last checked.
 */
import type { TableNode } from "@zorvy/zizove";
import type { Changes } from "../Changes.ts";
import type { FlowRoom } from "../flow/FlowTools.ts";
import type { ParagraphStore } from "../paragraph/ParagraphStore.ts";
import { findTableGeometry, type TableGeometry } from "./TableGeometry.ts";

/** Keeps the geometry of tables. It stays the same object as long as it says the same. */
export class TableStore {
  readonly #kept = new WeakMap<TableNode, Map<number, { geometry: TableGeometry; seen: number }>>();

  constructor(
    readonly changes: Changes,
    readonly paragraphs: ParagraphStore,
  ) {}

  geometryOf(table: TableNode, { width, cellDepth }: Pick<FlowRoom, "width" | "cellDepth">): TableGeometry {
    let byWidth = this.#kept.get(table);
    if (!byWidth) this.#kept.set(table, (byWidth = new Map()));
    const kept = byWidth.get(width);
    if (kept && this.changes.changedAt(table) <= kept.seen) return kept.geometry;
    const found = findTableGeometry(this, table, width, cellDepth !== undefined);
    const geometry = kept && JSON.stringify(kept.geometry) === JSON.stringify(found) ? kept.geometry : found;
    // The time is renewed even if the earlier object is kept. Otherwise each later call would
    // calculate and compare the geometry again after a change that didn't affect it.
    byWidth.set(width, { geometry, seen: this.changes.now });
    return geometry;
  }
}
