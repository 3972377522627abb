/*
 * Draws the menu that `sheetTabsState.opened` asks for: commands for one sheet if it holds a sheet
 * id, otherwise the list of sheets. The id is turned into an index at each render, because indexes
 * change when sheets are moved. Closing the menu clears that state, after which nothing is
 * rendered.
 */
import { ColorSwatch, ContextMenu, Icon } from "@zorvy/design-system";
import { actionChoice, actionTable, type Choice, type Entry } from "@zorvy/editor-shared";
import { createColorPanel, toMenuEntries } from "@zorvy/editor-shared/controls";
import { observer } from "@zorvy/signals/react";
import { t } from "./messages.ts";
import { sheetsStore } from "./SheetsStore.ts";
import {
  addNewSheet,
  colorSheet,
  duplicateSheet,
  hiddenSheets,
  hideSheet,
  MENU_TRIGGER_CLASS,
  removeSheet,
  renameSheetInTab,
  sheetEntries,
  sheetTabsState,
  tabColorOf,
} from "./sheetActions.ts";

/** The menu of a sheet tab, or the list of all sheets. */
export const SheetTabMenu = observer(() => {
  const { opened } = sheetTabsState;
  if (!opened) return null;
  const { sheetId, anchor } = opened;
  const sheet = sheetsStore.indexOf(sheetId);
  // An id that is no longer found belongs to a sheet that has gone while its menu was open. A
  // missing id passes, as it stands for the list.
  if (sheetId !== undefined && sheet < 0) return null;
  const entries = sheetId === undefined ? () => inColor(sheetEntries()) : entriesOf(sheet);
  return (
    <ContextMenu
      isOpen
      anchor={anchor}
      label={t("sheets")}
      testId="sheet-menu"
      placement="top-start"
      closeExceptionClassName={MENU_TRIGGER_CLASS}
      items={() => toMenuEntries(entries, "ContextMenu")}
      onOpenChange={() => {
        sheetTabsState.opened = undefined;
      }}
    />
  );
});

/** Adds a colour swatch to each sheet if at least one of them has a coloured tab. */
function inColor(entries: readonly Entry[]): readonly Entry[] {
  const colorOf = ({ options }: Choice) => tabColorOf(options as number);
  // Entries can also be plain strings such as "-", on which `in` would throw, so the type is
  // tested first.
  const isSheet = (entry: Entry): entry is Choice => typeof entry === "object" && "options" in entry;
  if (!entries.some((entry) => isSheet(entry) && colorOf(entry))) return entries;
  return entries.map((entry) => {
    if (!isSheet(entry)) return entry;
    // The swatch takes the start slot, so the entry's own icon moves to the middle one.
    const midSlot = entry.icon && <Icon name={entry.icon} />;
    return { ...entry, startSlot: <ColorSwatch color={colorOf(entry)} correctsBrightness />, midSlot };
  });
}

function entriesOf(sheet: number): Entry[] {
  const on = (action: typeof hideSheet, icon = action.icon): Choice =>
    actionChoice(action, sheet, { label: `${action.label}`, icon, key: "tab" });
  const hidden = hiddenSheets();
  return [
    on(renameSheetInTab),
    on(duplicateSheet),
    { name: "sheetColor", label: t("color"), icon: "fill", edits: true, panel: ColorPanel },
    "-",
    on(addNewSheet),
    on(removeSheet),
    "-",
    on(hideSheet),
    hidden.length > 0 && { name: "hiddenSheets", label: t("show"), edits: true, entries: inColor(hidden) },
  ];
}

/**
 * Evaluated at each call, since the colour panel is created once for all sheets and has to find
 * the one whose menu is open now. Without such a sheet it falls back to the active one.
 */
const openedSheet = () => sheetsStore.indexOf(sheetTabsState.opened?.sheetId ?? sheetsStore.activeSheetId);

const ColorPanel = createColorPanel({
  emptyLabel: t("no_color"),
  current: () => tabColorOf(openedSheet()),
  choose: (color) => actionTable.run(colorSheet, "ContextMenu", { sheet: openedSheet(), color }),
});
