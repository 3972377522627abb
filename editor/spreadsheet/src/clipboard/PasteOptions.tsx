/*
 * Renders a button at the bottom right corner of the last pasted range, with a menu of the modes
 * in which that paste can be done. It shows nothing unless the store still offers the paste, its
 * sheet is active and some pane shows a part of the range. Choosing an entry runs the
 * switchPasteMode action with that mode.
 */
import { DropdownMenu, IconButton } from "@zorvy/design-system";
import { actionChoice, shortcutOf } from "@zorvy/editor-shared";
import { toMenuEntries } from "@zorvy/editor-shared/controls";
import { intersectRanges, limitRangeToGrid } from "@zorvy/ranges";
import { observer } from "@zorvy/signals/react";
import { panesStore } from "../grid/PanesStore.ts";
import { scrollStore } from "../grid/ScrollStore.ts";
import { gridRectOf } from "../grid/screenRectOf.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { t } from "./messages.ts";
import { type PasteMode, pasteOptionsStore } from "./PasteOptionsStore.ts";
import { openPasteOptions, switchPasteMode } from "./switchPasteMode.ts";
import "./PasteOptions.css";

const labels: Readonly<Record<PasteMode, string>> = {
  full: t("paste_all"),
  values: t("paste_values"),
  formulas: t("paste_formulas"),
  styles: t("paste_styles"),
};

/** The width and height of the button, in pixels. */
const BUTTON_SIZE = 40;

/** The button below the pasted cells that offers other ways to paste them. */
export const PasteOptions = observer(() => {
  const { lastPaste } = pasteOptionsStore;
  // Without a paste on offer the left side is undefined, which equals no sheet id, so this test
  // covers that case too.
  if (lastPaste?.sheetId !== sheetsStore.activeSheetId) return null;
  const range = limitRangeToGrid(lastPaste.range);
  if (!panesStore.panes.some((pane) => intersectRanges(pane.range, range))) return null;
  const { size } = scrollStore;
  const corner = gridRectOf([range[2], range[3], range[2], range[3]]);
  // Keeps the button inside the visible area: in a width of 800, a corner at 790 gives 760 here,
  // because 40 pixels are needed.
  const left = Math.min(corner.x + corner.width, size.width - BUTTON_SIZE);
  const top = Math.min(corner.y + corner.height, size.height - BUTTON_SIZE);
  const entries = () =>
    lastPaste.modes.map((mode) =>
      actionChoice(switchPasteMode, mode, { label: labels[mode], isSelected: mode === lastPaste.mode }),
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
