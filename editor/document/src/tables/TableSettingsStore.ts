import { computed, observable, service } from "@zorvy/signals";
import type { EffectiveCellMeta } from "@zorvy/zizove";
import { editorSelection } from "../positions/EditorSelection.ts";
import { selectedRect, type TableRect, visibleCellsIn } from "../positions/TableRect.ts";
import { commonValues, SelectionSummary } from "../selection/SelectionSummary.ts";
import { type BorderPen, visibleBordersOf } from "./formatting/borders.ts";
import { canMerge } from "./structure/mergeCells.ts";

/** The formatting of a cell. Members that differ between its borders are absent. */
export interface CellSettings {
  readonly vAlign: string;
  /** "#RRGGBB", or `undefined` for no background. */
  readonly background: string | undefined;
  readonly borderSz: number | undefined;
  readonly borderColor: string | undefined;
  readonly borderStyle: string | undefined;
}

/**
 * The state of the selection for the table controls. `values` contains the settings that all selected cells have in
 * common.
 */
export class TableSettingsStore extends SelectionSummary<CellSettings> {
  /** The border style that the user has last chosen, in any table. */
  @observable.ref accessor chosenPen: Partial<BorderPen> = {};

  @computed get rect(): TableRect | undefined {
    return selectedRect();
  }

  /** Whether cells are selected, or the selection is inside a cell. */
  @computed get isTableSelectionMode(): boolean {
    return this.rect !== undefined;
  }

  @computed get isCellSelectionMode(): boolean {
    return editorSelection.kind === "cells";
  }

  @computed get canMerge(): boolean {
    return this.isCellSelectionMode && canMerge(this.rect!);
  }

  @computed get hasMerged(): boolean {
    return this.#areas.some(({ isMerged }) => isMerged);
  }

  /** The style of new borders: the one that the user has chosen, otherwise that of the selected cells. */
  get pen(): BorderPen {
    const { borderStyle: val = "single", borderSz: sz = 2 / 3, borderColor: color = "auto" } = this.values;
    return { val, sz, color, ...this.chosenPen };
  }

  get #areas(): EffectiveCellMeta[] {
    return this.rect ? visibleCellsIn(this.rect) : [];
  }

  protected *read(): Iterator<CellSettings> {
    for (const area of this.#areas) {
      const { vAlign = "top", shd } = area.positionNode;
      const { sz, color, val } = commonValues(
        visibleBordersOf(area)
          .map(([, pen]) => pen)
          .values(),
      );
      yield { vAlign, background: shd?.displayedColor, borderSz: sz, borderColor: color, borderStyle: val };
    }
  }
}

export const tableSettingsStore = service(TableSettingsStore);
