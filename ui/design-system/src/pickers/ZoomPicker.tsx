import { createMessages } from "@zorvy/i18n";
import type { FieldProps } from "../fields/Field.tsx";
import { NumberPicker } from "./NumberPicker.tsx";

const { t } = createMessages({
  zoom: { ru: "Масштаб", en: "Zoom", tr: "Yakınlaştırma", kk: "Масштаб" },
  fit_width: { ru: "По ширине страницы", en: "Fit page width", tr: "Sayfa genişliğine sığdır", kk: "Бет ені бойынша" },
});

const PERCENTS = [50, 75, 90, 100, 125, 150, 200, 300, 400];

export interface ZoomPickerProps extends Partial<FieldProps> {
  /** `zoom`, `min` and `max` are factors: 1 is the actual size. */
  zoom: number;
  min: number;
  max: number;
  onChange(zoom: number): void;
  /** Called for an additional row that fits the page to the window's width. */
  onFit?(): void;
  isFitting?: boolean;
}

/** Shows and changes the zoom in percent. Use it in a `Toolbar`, so that it returns the focus to the document. */
export function ZoomPicker({ zoom, min, max, onChange, onFit, isFitting = false, ...field }: ZoomPickerProps) {
  const percent = (factor: number) => Math.round(factor * 100);
  return (
    <NumberPicker
      label={t("zoom")}
      isLabelHidden
      width={72}
      {...field}
      value={percent(zoom)}
      onChange={(chosen) => onChange(chosen / 100)}
      presets={PERCENTS}
      min={percent(min)}
      max={percent(max)}
      step={1}
      unit="%"
      otherItems={onFit && [{ itemKey: "fit", label: t("fit_width"), isSelected: isFitting, onAction: onFit }]}
    />
  );
}
