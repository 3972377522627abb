/*
 * Keeps the text of the field apart from the last readable colour, so that a half-typed code can
 * stay in the field. The picker and the field both report to `edit`, which updates the text and,
 * if it can be read, the colour. Nothing reaches the caller until `apply` finds a readable code,
 * and a refused one shows an error until the next edit.
 */
import { createMessages } from "@zorvy/i18n";
import { useState } from "react";
import { HexColorPicker } from "react-colorful";
import { Button } from "../buttons/Button.tsx";
import { TextField } from "../fields/TextField.tsx";
import { ColorSwatch } from "./ColorSwatch.tsx";

const { t } = createMessages({
  code: { ru: "Код цвета", en: "Colour code", tr: "Renk kodu", kk: "Түс коды" },
  no_code: {
    ru: "Нужны шесть знаков: 0–9, A–F",
    en: "Six characters are needed: 0–9, A–F",
    tr: "Altı karakter gerekli: 0–9, A–F",
    kk: "Алты таңба қажет: 0–9, A–F",
  },
  cancel: { ru: "Отмена", en: "Cancel", tr: "İptal", kk: "Бас тарту" },
  apply: { ru: "Применить", en: "Apply", tr: "Uygula", kk: "Қолдану" },
});

interface ColorMixerProps {
  initialColor: string;
  onDone(color: string): void;
  onCancel(): void;
}

/** Mixes a colour by hue and shade, or accepts its hexadecimal code. */
export function ColorMixer({ initialColor, onDone, onCancel }: ColorMixerProps) {
  const [color, setColor] = useState(initialColor);
  const [code, setCode] = useState(initialColor);
  const [isRefused, setRefused] = useState(false);

  const edit = (text: string) => {
    setCode(text);
    // An incomplete code such as "#2F5" leaves the picker and the swatch at the previous colour.
    setColor(readCode(text) ?? color);
    setRefused(false);
  };

  // Checks the text but passes on the colour. After an edit the two agree whenever the text is
  // readable, because `edit` sets both.
  const apply = () => (readCode(code) ? onDone(color) : setRefused(true));

  return (
    <div className="tessel-color-picker">
      <HexColorPicker color={color} onChange={(mixed) => edit(mixed.toUpperCase())} />
      <TextField
        label={t("code")}
        isLabelHidden
        autoFocus
        value={code}
        error={isRefused ? t("no_code") : undefined}
        startSlot={<ColorSwatch color={color} />}
        onChange={edit}
        onFocus={(event) => event.target.select()}
        onKeyDown={(event) => {
          if (event.key !== "Enter") return;
          // The focus will move, and the key would also take effect there.
          event.preventDefault();
          apply();
        }}
      />
      <div className="tessel-color-buttons">
        <Button onClick={onCancel}>{t("cancel")}</Button>
        <Button view="brand" onClick={apply}>
          {t("apply")}
        </Button>
      </div>
    </div>
  );
}

/**
 * Accepts six digits with or without "#" and surrounding spaces: " 2f5fd0" becomes "#2F5FD0",
 * while the short form "#abc" gives `undefined`.
 */
function readCode(text: string): string | undefined {
  const digits = /^#?([\da-f]{6})$/i.exec(text.trim())?.[1];
  return digits && `#${digits.toUpperCase()}`;
}
