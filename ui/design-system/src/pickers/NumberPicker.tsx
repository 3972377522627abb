import { clamp } from "@zorvy/utils";
import { ComboBox } from "../fields/ComboBox.tsx";
import { formatWithUnit, parseDecimal } from "../fields/decimalText.ts";
import type { FieldProps } from "../fields/Field.tsx";
import type { MenuItem } from "../menus/MenuItem.ts";

export interface NumberPickerProps extends FieldProps {
  /** `undefined` for a selection with several values. */
  value: number | undefined;
  onChange(value: number): void;
  /** The numbers in the list. Those outside the limits are hidden. */
  presets: readonly number[];
  min: number;
  max: number;
  /** Typed numbers are rounded to a multiple of this. */
  step: number;
  /** Displayed directly after each number. */
  unit?: string;
  /** Rows above the numbers. If one of them is selected, no number is. */
  otherItems?: readonly MenuItem[];
}

/** A field for choosing a preset number or typing another one, which is limited to the valid range. */
export function NumberPicker(props: NumberPickerProps) {
  const { value, onChange, presets, min, max, step, unit = "", otherItems = [], ...field } = props;
  const write = (number: number) => formatWithUnit(number, unit);

  const offered = presets.filter((number) => number >= min && number <= max);
  const current = otherItems.some((item) => item.isSelected) ? undefined : value;
  // Also lists a current number that isn't a preset, so that the list opens at it.
  const listed = current === undefined || offered.includes(current) ? offered : [...offered, current];

  const row = (number: number): MenuItem => ({
    itemKey: String(number),
    label: write(number),
    isSelected: number === current,
    onAction: () => onChange(number),
  });

  const enterNumber = (text: string) => {
    const number = parseDecimal(text, unit.trim());
    if (number !== undefined) onChange(clamp(Number((Math.round(number / step) * step).toFixed(6)), min, max));
    return number !== undefined;
  };

  return (
    <ComboBox
      {...field}
      value={value === undefined ? "" : write(value)}
      items={() => [{ itemKey: "others", items: otherItems }, ...listed.toSorted((a, b) => a - b).map(row)]}
      onEnterText={enterNumber}
    />
  );
}
