import { ColorPicker, ContextMenu } from "@zorvy/design-system";
import { actionTable, type Choice, choice, type Entry } from "@zorvy/editor-shared";
import { toMenuEntries } from "@zorvy/editor-shared/controls";
import { observer } from "@zorvy/signals/react";
import { t } from "./messages.ts";
import { sheetsStore } from "./SheetsStore.ts";
import {
  addNewSheet,
  colorOfSheet,
  colorSheet,
  duplicateSheet,
  hideSheet,
  removeSheet,
  renameSheetInTab,
  sheetTabsState,
  showSheet,
} from "./sheetActions.ts";

/** What can be done with the sheet of a tab. */
export const SheetTabMenu = observer(() => {
  const { opened } = sheetTabsState;
  if (!opened) return null;
  const { sheet, anchor } = opened;
  const on = (action: typeof hideSheet, icon = action.icon): Choice =>
    choice(action, sheet, { label: `${action.label}`, icon, key: "tab" });
  const hidden = sheetsStore.sheets.flatMap(({ name = "", state = "visible" }, index): Choice[] =>
    state === "hidden" ? [choice(showSheet, index, { label: name })] : [],
  );
  const entries: Entry[] = [
    on(renameSheetInTab),
    on(duplicateSheet),
    { name: "sheetColor", label: t("color"), icon: "fill", edits: true, panel: ColorPanel },
    "-",
    on(addNewSheet),
    on(removeSheet),
    "-",
    on(hideSheet),
    hidden.length > 0 && { name: "hiddenSheets", label: t("show"), edits: true, entries: hidden },
  ];
  return (
    <ContextMenu
      isOpen
      anchor={anchor}
      label={t("sheets")}
      testId="sheet-menu"
      items={() => toMenuEntries(entries, "ContextMenu")}
      onOpenChange={() => {
        sheetTabsState.opened = undefined;
      }}
    />
  );
});

function ColorPanel({ close }: { close(): void }) {
  const sheet = sheetTabsState.opened?.sheet ?? sheetsStore.activeSheetIndex;
  return (
    <ColorPicker
      value={colorOfSheet(sheet)}
      emptyLabel={t("no_color")}
      onChange={(color) => {
        close();
        actionTable.run(colorSheet, "ContextMenu", { sheet, color });
      }}
    />
  );
}
