import { createMessages } from "@zorvy/i18n";
import { FONT_SIZES } from "./fontSizes.ts";
import { NumberPicker, type NumberPickerProps } from "./NumberPicker.tsx";

const { t } = createMessages({
  size: { ru: "Размер шрифта", en: "Font size", tr: "Yazı tipi boyutu", kk: "Қаріп өлшемі" },
});

/** Chooses a size in points, to a half. Its limits are those of a text document unless said otherwise. */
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
