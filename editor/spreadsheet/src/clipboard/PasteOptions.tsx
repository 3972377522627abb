import { DropdownMenu, IconButton } from "@zorvy/design-system";
import { choice, shortcutOf } from "@zorvy/editor-shared";
import { toMenuEntries } from "@zorvy/editor-shared/controls";
import { getRangeRect } from "@zorvy/grid";
import { observer } from "@zorvy/signals/react";
import { gridDataStore } from "../grid/GridDataStore.ts";
import { panesStore } from "../grid/PanesStore.ts";
import { scrollStore } from "../grid/ScrollStore.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { t } from "./messages.ts";
import { type PasteMode, pasteOptionsStore } from "./PasteOptionsStore.ts";
import { openPasteOptions, switchPaste } from "./switchPaste.ts";
import "./PasteOptions.css";

const labels: Readonly<Record<PasteMode, string>> = {
  full: t("paste_all"),
  values: t("paste_values"),
  formulas: t("paste_formulas"),
  styles: t("paste_styles"),
};

/** A button below what has just been pasted, with the other ways to paste it. */
export const PasteOptions = observer(() => {
  const { lastPaste } = pasteOptionsStore;
  if (lastPaste?.sheetId !== sheetsStore.activeSheetId) return null;
  const pane = panesStore.panes.at(-1)!;
  const { zoom, size } = scrollStore;
  const rect = getRangeRect(lastPaste.range, gridDataStore.geometry);
  const left = pane.x + (rect.x + rect.width - pane.origin.x) * zoom;
  const top = pane.y + (rect.y + rect.height - pane.origin.y) * zoom;
  if (left < pane.x || top < pane.y || left > size.width || top > size.height) return null;
  const entries = () =>
    lastPaste.modes.map((mode) =>
      choice(switchPaste, mode, { label: labels[mode], isSelected: mode === lastPaste.mode }),
    );
  return (
    <div className="zrv-paste-options" style={{ left, top }}>
      <DropdownMenu
        trigger={<IconButton icon="paste" label={t("paste_options")} hotkey={shortcutOf(openPasteOptions)} />}
        items={() => toMenuEntries(entries(), "Popup")}
        testId="paste-options"
      />
    </div>
  );
});
