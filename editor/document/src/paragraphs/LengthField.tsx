import { type FieldProps, NumberField } from "@zorvy/design-system";
import { createMessages } from "@zorvy/i18n";
import { roundToStep, unitRatios } from "@zorvy/utils";

const { t } = createMessages({
  cm: { ru: "см", en: "cm", tr: "cm", kk: "см" },
  pt: { ru: "пт", en: "pt", tr: "nk", kk: "пт" },
});

/** Files can't store lengths above 22 inches. */
const units = {
  cm: { pixels: unitRatios.pixelsPerCentimeter, step: 0.25, max: 55 },
  pt: { pixels: unitRatios.pixelsPerPoint, step: 1, max: 1584 },
};

export interface LengthFieldProps extends FieldProps {
  unit: keyof typeof units;
  /** In pixels. `undefined` leaves the field empty. */
  value: number | undefined;
  onChange(pixels: number): void;
  /** In `unit`. */
  min?: number;
  /** Whether negative values are allowed. */
  isSigned?: boolean;
  autoFocus?: boolean;
}

/** A field for a length in the document, displayed in centimetres or points. */
export function LengthField({ unit, value, onChange, min = 0, isSigned, ...field }: LengthFieldProps) {
  const { pixels, step, max } = units[unit];
  return (
    <NumberField
      {...field}
      unit={t(unit)}
      min={isSigned ? -max : min}
      max={max}
      step={step}
      value={value && roundToStep(value / pixels, 0.01)}
      onChange={(length) => onChange(length * pixels)}
    />
  );
}
