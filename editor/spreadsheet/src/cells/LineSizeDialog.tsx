/*
 * Shows a form in which the user types one size, in pixels, points or millimetres, for all
 * selected rows or columns. The size is kept in pixels whatever unit is shown, so the unit matters
 * only when a number enters or leaves the field. The form holds just what the user changed, and
 * the row or column of the active cell supplies the starting number. Applying closes the dialog
 * and hands the pixels to resizeSelectedLines.
 */
import { FieldRow, FormDialog, modalStore, NumberField, Select, useFormChanges } from "@zorvy/design-system";
import { observer } from "@zorvy/signals/react";
import { unitRatios } from "@zorvy/utils";
import { useState } from "react";
import { gridDataStore } from "../grid/GridDataStore.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { countSelectedLines, selectedLinesText } from "../selection/selectedLines.ts";
import { resizeSelectedLines } from "./lineSizes.ts";
import { t } from "./messages.ts";
import type { RowOrColumn } from "./setLineSizes.ts";

/** In pixels. The maximum is that of the file format. */
const LIMITS = { row: [2, 546], column: [2, 1790] } as const;

/** Pixels per unit. */
const UNITS = {
  px: 1,
  pt: unitRatios.pixelsPerPoint,
  mm: unitRatios.pixelsPerMillimeter,
} as const;
type Unit = keyof typeof UNITS;

interface Size {
  pixels: number;
  unit: Unit;
}

/** Sets the height of the selected rows, or the width of the selected columns. */
export const LineSizeDialog = observer(({ type }: { type: RowOrColumn }) => {
  // The initializer runs once, when the dialog mounts, so the starting size stays the same across
  // later renders.
  const [present] = useState(() => {
    const [row, column] = selectionStore.current.activeCell;
    return type === "row" ? gridDataStore.rs.sizeOf(row) : gridDataStore.cs.sizeOf(column);
  });
  const { changed, change, latest } = useFormChanges<Size>();
  // These defaults are for display only and don't enter the changes. Switching the unit therefore
  // keeps the pixels and only shows them differently.
  const { pixels = present, unit = "px" } = changed;
  const [min, max] = LIMITS[type].map((limit) => roundTo(limit / UNITS[unit], unit)) as [number, number];
  const apply = () => {
    // Undefined when only the unit was changed. Resizing then would give all selected lines the
    // active cell's size.
    const { pixels: chosen } = latest();
    modalStore.closeModal();
    if (chosen !== undefined) resizeSelectedLines(type, chosen);
  };
  const lines = type === "row" ? "rows" : "columns";
  const named = { count: countSelectedLines(lines), lines: selectedLinesText(lines) };
  return (
    <FormDialog title={t(type === "row" ? "height_of" : "width_of", named)} testId="line-size" onApply={apply}>
      <FieldRow>
        <NumberField
          label={t("size")}
          testId="size-input"
          description={t("size_limits", { min, max })}
          decimals={unit === "px" ? 0 : 2}
          min={min}
          max={max}
          value={roundTo(pixels / UNITS[unit], unit)}
          onChange={(size) => change({ pixels: size * UNITS[unit] })}
        />
        <Select<Unit>
          label={t("unit")}
          testId="size-unit"
          items={(Object.keys(UNITS) as Unit[]).map((itemKey) => ({ itemKey, label: t(itemKey) }))}
          selectedKey={unit}
          onChange={(unit) => change({ unit })}
        />
      </FieldRow>
    </FormDialog>
  );
});

/**
 * Agrees with the decimals of the field. Number drops trailing zeros, so "12.50" becomes 12.5.
 */
function roundTo(size: number, unit: Unit): number {
  return unit === "px" ? Math.round(size) : Number(size.toFixed(2));
}
