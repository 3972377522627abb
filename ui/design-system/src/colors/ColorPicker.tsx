import { createMessages } from "@zorvy/i18n";
import { observer } from "@zorvy/signals/react";
import { type KeyboardEvent, lazy, startTransition, useState } from "react";
import { Button } from "../buttons/Button.tsx";
import { Icon } from "../icons/Icon.tsx";
import { tooltipAttributes } from "../tooltip/Tooltip.tsx";
import { ColorSwatch } from "./ColorSwatch.tsx";
import { customColorStore } from "./CustomColorStore.ts";
import { colorName, PALETTE, PALETTE_COLUMNS } from "./palette.ts";

const ColorMixer = lazy(async () => ({ default: (await import("./ColorMixer.tsx")).ColorMixer }));

const { t } = createMessages({
  palette: { ru: "Палитра", en: "Palette", tr: "Palet", kk: "Бояғыш" },
  custom: { ru: "Свои цвета", en: "Custom colours", tr: "Özel renkler", kk: "Өз түстерім" },
  mix: { ru: "Другой цвет…", en: "Another colour…", tr: "Başka renk…", kk: "Басқа түс…" },
});

export interface ColorPickerProps {
  /** "#RRGGBB" in either case, or `undefined` for no colour or several colours. */
  value: string | undefined;
  /** Called with "#RRGGBB" in uppercase, or with `undefined` for the option `emptyLabel`. */
  onChange(color: string | undefined, isCustom: boolean): void;
  /** The label of an option for no colour, such as "Automatic" or "No fill". */
  emptyLabel?: string;
}

/** A palette with the user's custom colours below it, for the panel of a button or menu. */
export const ColorPicker = observer(({ value, onChange, emptyLabel }: ColorPickerProps) => {
  const [isMixing, setMixing] = useState(false);
  const chosen = value?.slice(0, 7).toUpperCase();

  if (isMixing) {
    const keep = (color: string) => {
      customColorStore.keepColor(color);
      onChange(color, true);
    };
    return <ColorMixer initialColor={chosen ?? "#2F5FD0"} onDone={keep} onCancel={() => setMixing(false)} />;
  }

  // Together with the button for another colour, they fill two rows.
  const custom = customColorStore.offered(2 * PALETTE_COLUMNS - 1);
  return (
    <div className="tessel-color-picker">
      {emptyLabel && (
        <Button iconLeft="noColor" testId="no-color" onClick={() => onChange(undefined, false)}>
          {emptyLabel}
        </Button>
      )}
      <ColorGrid label={t("palette")} colors={PALETTE} chosen={chosen} onChoose={(color) => onChange(color, false)} />
      <span className="tessel-color-heading">{t("custom")}</span>
      <ColorGrid
        label={t("custom")}
        colors={custom}
        chosen={chosen}
        onChoose={(color) => onChange(color, true)}
        // Keeps the palette visible until the mixer has loaded.
        onMix={() => startTransition(() => setMixing(true))}
      />
    </div>
  );
});

interface ColorGridProps {
  label: string;
  colors: readonly string[];
  chosen: string | undefined;
  onChoose(color: string): void;
  onMix?(): void;
}

/** A grid with a single tab stop, in which the arrow keys move. */
function ColorGrid({ label, colors, chosen, onChoose, onMix }: ColorGridProps) {
  const [stop, setStop] = useState(() => Math.max(0, colors.indexOf(chosen!)));
  const cell = (index: number, name: string) => ({
    "aria-label": name,
    ...tooltipAttributes({ content: name }),
    tabIndex: index === stop ? 0 : -1,
    onFocus: () => setStop(index),
  });

  const handleKey = (event: KeyboardEvent) => {
    const left = stop % PALETTE_COLUMNS ? -1 : undefined;
    const step = { ArrowLeft: left, ArrowRight: 1, ArrowUp: -PALETTE_COLUMNS, ArrowDown: PALETTE_COLUMNS }[event.key];
    if (!step) return;
    event.preventDefault();
    (event.currentTarget.children[stop + step] as HTMLElement | undefined)?.focus();
  };

  return (
    <div className="tessel-color-grid" role="toolbar" aria-label={label} onKeyDown={handleKey}>
      {colors.map((color, index) => (
        <button
          key={color}
          type="button"
          {...cell(index, colorName(color))}
          aria-pressed={color === chosen}
          data-color={color}
          onClick={() => onChoose(color)}
        >
          <ColorSwatch color={color}>{color === chosen && <Icon name="check" size="xs" />}</ColorSwatch>
        </button>
      ))}
      {onMix && (
        <button type="button" {...cell(colors.length, t("mix"))} data-testid="mix-color" onClick={onMix}>
          <Icon name="add" />
        </button>
      )}
    </div>
  );
}
