/*
 * Colour pickers for the background and the borders of the selected cells. They show the colour
 * that the cells share and pass a new one to a table action.
 */
import { ColorPicker } from "@zorvy/design-system";
import { actionTable } from "@zorvy/editor-shared";
import { observer } from "@zorvy/signals/react";
import { t } from "../messages.ts";
import { tableSettingsStore } from "../TableSettingsStore.ts";
import { setFill, setPen } from "../tableActions.ts";

export const FillPalette = observer(({ close }: { close(): void }) => (
  <ColorPicker
    value={tableSettingsStore.values.background}
    emptyLabel={t("no_fill")}
    onChange={(color) => {
      close();
      actionTable.run(setFill, "Popup", color);
    }}
  />
));

export const LinePalette = observer(({ close }: { close(): void }) => {
  // Borders of different colours have no common value and are displayed as automatic.
  const { borderColor = "auto" } = tableSettingsStore.values;
  return (
    <ColorPicker
      value={borderColor === "auto" ? undefined : `#${borderColor}`}
      emptyLabel={t("automatic")}
      onChange={(color) => {
        close();
        // Pens have no "#": "#FF0000" becomes "FF0000", and no colour becomes "auto".
        actionTable.run(setPen, "Popup", { color: color?.slice(1) ?? "auto" });
      }}
    />
  );
});
