import { Typography } from "@zorvy/design-system";
import { documentFocus } from "@zorvy/editor-shared";
import { observer } from "@zorvy/signals/react";
import { screenRectOf } from "../grid/screenRectOf.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { activeInputMessage } from "./activeInputMessage.ts";
import { valueListStore } from "./ValueListStore.ts";
import "./InputMessage.css";

/** In pixels: enough for most notes. If there is less space below the cell, the note is shown above. */
const HEIGHT = 120;
const GAP = 6;

/** The input message of the validation of the active cell. It ignores the pointer. */
export const InputMessage = observer(() => {
  const note = activeInputMessage();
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
