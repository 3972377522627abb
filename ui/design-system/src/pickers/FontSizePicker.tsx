import { createMessages } from "@zorvy/i18n";
import { FONT_SIZES } from "./fontSizes.ts";
import { NumberPicker, type NumberPickerProps } from "./NumberPicker.tsx";

const { t } = createMessages({
  size: { ru: "Размер шрифта", en: "Font size", tr: "Yazı tipi boyutu", kk: "Қаріп өлшемі" },
});

/** A field for a font size in points, in steps of 0.5. By default, the limits are those of text documents. */
export function FontSizePicker(props: Pick<NumberPickerProps, "value" | "onChange"> & Partial<NumberPickerProps>) {
  return (
    <NumberPicker
      label={t("size")}
      isLabelHidden
      width={60}
      presets={FONT_SIZES}
      min={1}
      max={1638}
      step={0.5}
      {...props}
    />
  );
}
