import { ColorButton } from "@zorvy/design-system";
import { type ActionPlace, actionTable } from "@zorvy/editor-shared";
import { FontFields } from "@zorvy/editor-shared/controls";
import { hexOfColor } from "@zorvy/sheet-operations";
import { untracked } from "@zorvy/signals";
import { observer } from "@zorvy/signals/react";
import { commandManager } from "../editing/CommandManager.ts";
import { activeCellStyleStore } from "./ActiveCellStyleStore.ts";
import { type FontChange, setCellFill, setCellFont } from "./fontActions.ts";
import { t } from "./messages.ts";

const set = (change: FontChange, place: ActionPlace = "Toolbar") => actionTable.run(setCellFont, place, change);
/** The families of the workbook's styles. */
const listUsedFonts = () =>
  untracked(() => [...new Set(commandManager.model.styleSheet.fonts.font.flatMap(({ name }) => name ?? []))].sort());

/** The font and its size, for the toolbar. */
export const CellFontFields = observer(() => {
  const { name, sz } = activeCellStyleStore.format?.font ?? {};
  return (
    <FontFields
      fontFamily={name}
      fontSize={sz}
      isDisabled={!actionTable.isEnabled(setCellFont)}
      usedFonts={listUsedFonts}
      onFamily={(name) => set({ name })}
      onSize={(sz) => set({ sz })}
    />
  );
});

/** The colours of text and behind it, for the toolbar. */
export const CellColorButtons = observer(() => {
  const { format } = activeCellStyleStore;
  const { model } = commandManager;
  const toHex = (color: Parameters<typeof hexOfColor>[1]) => {
    const hex = color && hexOfColor(model, color);
    return hex && `#${hex}`;
  };
  const isDisabled = !actionTable.isEnabled(setCellFont);
  return (
    <>
      <ColorButton
        testId="text-color"
        label={t("text_color")}
        icon="textColor"
        initialColor="#C00000"
        emptyLabel={t("automatic")}
        value={toHex(format?.font.color)}
        isDisabled={isDisabled}
        onChange={(color) => set({ color: color ? toNode(color) : false })}
      />
      <ColorButton
        testId="cell-fill"
        label={t("fill")}
        icon="fill"
        initialColor="#FFFF00"
        emptyLabel={t("no_fill")}
        value={toHex(format?.fill.patternFill?.fgColor)}
        isDisabled={isDisabled}
        onChange={(color) => actionTable.run(setCellFill, "Toolbar", color ? toNode(color) : undefined)}
      />
    </>
  );
});

function toNode(color: string) {
  return { rgb: `FF${color.slice(1, 7).toUpperCase()}` };
}
