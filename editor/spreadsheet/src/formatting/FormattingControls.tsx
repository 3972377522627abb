/*
 * Connects the font and colour controls of the toolbar and the menus to the formatting actions.
 * What they show comes from `activeCellStyleStore`, or from `borderPen` for borders, and choices
 * go to `actionTable.run` with the place they were made in. In the controls a colour is a string
 * that starts with `#`, or `undefined` for none, and `toNode` converts it for the font and fill
 * actions.
 */
import { type ActionPlace, actionTable } from "@zorvy/editor-shared";
import { createColorPanel, FontFields, TextColorButtons } from "@zorvy/editor-shared/controls";
import { hexOfColor } from "@zorvy/sheet-operations";
import { untracked } from "@zorvy/signals";
import { observer } from "@zorvy/signals/react";
import { commandManager } from "../editing/CommandManager.ts";
import { activeCellStyleStore } from "./ActiveCellStyleStore.ts";
import { borderPen, setLineColor } from "./borderActions.ts";
import { type FontChange, setCellFill, setCellFont } from "./fontActions.ts";
import { t } from "./messages.ts";

/**
 * A change holds just the property that the user set, so the other font properties aren't part of
 * the action's argument.
 */
const set = (change: FontChange, place: ActionPlace = "Toolbar") => actionTable.run(setCellFont, place, change);
/** Returns the font families of the workbook's styles. */
const listUsedFonts = () =>
  untracked(() => [...new Set(commandManager.model.styleSheet.fonts.font.flatMap(({ name }) => name ?? []))].sort());

/** The font and size fields of the toolbar. */
export const CellFontFields = observer(() => {
  const { family, size } = activeCellStyleStore.font;
  return (
    <FontFields
      fontFamily={family}
      fontSize={size}
      isDisabled={!actionTable.isEnabled(setCellFont)}
      usedFonts={listUsedFonts}
      onFamily={(name) => set({ name })}
      onSize={(sz) => set({ sz })}
    />
  );
});

/**
 * No colour becomes `false` here, so that the change still names the property, while `setFill`
 * passes `undefined`. A missing `place` falls back to the toolbar through the default of `set`.
 */
const setColor = (color: string | undefined, place?: ActionPlace) =>
  set({ color: color ? toNode(color) : false }, place);
const setFill = (color: string | undefined, place: ActionPlace = "Toolbar") =>
  actionTable.run(setCellFill, place, color ? toNode(color) : undefined);

/**
 * The colour of a cell's fill is the foreground of its pattern. Cells without a pattern give
 * `undefined`, which the palettes show as no fill.
 */
function shownFill(): string | undefined {
  const hex = hexOfColor(commandManager.model, activeCellStyleStore.format?.fill.patternFill?.fgColor);
  return hex && `#${hex}`;
}

/** The text and fill colour buttons of the toolbar. */
export const CellColorButtons = observer(() => (
  <TextColorButtons
    isDisabled={!actionTable.isEnabled(setCellFont)}
    color={{
      label: t("text_color"),
      emptyLabel: t("automatic"),
      value: activeCellStyleStore.font.color,
      onChange: (color) => setColor(color),
    }}
    fill={{
      icon: "fill",
      label: t("fill"),
      emptyLabel: t("no_fill"),
      value: shownFill(),
      onChange: (color) => setFill(color),
    }}
  />
));

/** The text and fill colour palettes of a menu. */
export const TextColorPanel = createColorPanel({
  emptyLabel: t("automatic"),
  current: () => activeCellStyleStore.font.color,
  choose: (color) => setColor(color, "Menu"),
});
export const FillPanel = createColorPanel({
  emptyLabel: t("no_fill"),
  current: shownFill,
  choose: (color) => setFill(color, "Menu"),
});

/** The palette for the colour of new borders. */
export const BorderColorPanel = createColorPanel({
  emptyLabel: t("automatic"),
  current: () => borderPen.color,
  // Passes the colour on as it is, without `toNode`, since `borderPen.color` is shown in the
  // palette in the same form.
  choose: (color) => actionTable.run(setLineColor, "Menu", color),
});

function toNode(color: string) {
  // Takes the six digits after the `#` and puts full opacity in front: `#1a2b3c` becomes
  // `FF1A2B3C`. Digits after the sixth are dropped, so an opacity in the string is lost.
  return { rgb: `FF${color.slice(1, 7).toUpperCase()}` };
}
