import { Typography } from "@zorvy/design-system";
import { documentFocus } from "@zorvy/editor-shared";
import { observer } from "@zorvy/signals/react";
import { screenRectOf } from "../grid/screenRectOf.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { inputNote } from "./inputNote.ts";
import { valueListStore } from "./ValueListStore.ts";
import "./InputNote.css";

/** Room enough for most notes. With less below the cell, they stand above it. */
const HEIGHT = 120;
const GAP = 6;

/** Hangs on the active cell of a form. The pointer goes through it. */
export const InputNote = observer(() => {
  const note = inputNote();
  if (!note || valueListStore.isOpen) return null;
  const sheet = documentFocus.pane!.getBoundingClientRect();
  const { x, y, height = 0 } = screenRectOf(selectionStore.activeCell);
  const isAbove = y + height + HEIGHT > sheet.bottom && y - sheet.top > HEIGHT;
  const place = isAbove ? { bottom: sheet.bottom - y + GAP } : { top: y + height - sheet.top + GAP };
  return (
    <div className="zrv-input-note" role="note" data-testid="input-note" style={{ left: x - sheet.left, ...place }}>
      {note.title && <Typography typography="body-sm-medium">{note.title}</Typography>}
      {note.text && <Typography typography="body-sm-regular">{note.text}</Typography>}
    </div>
  );
});
