import { documentFocus, pendingEdits } from "@zorvy/editor-shared";
import { crossWindowDrag } from "@zorvy/editor-shared/clipboard";
import { Initable, service } from "@zorvy/signals";
import { selectCellUnder } from "../selection/selectCellUnder.ts";
import { pasteDroppedContent } from "./ClipboardService.ts";

/** Pastes text that is dragged from the window of a text document into the cell that it is dropped on. */
class TextDrop extends Initable {
  override init(): void {
    super.init();
    this.onDestroy(
      crossWindowDrag.arrived(({ content, place }) => {
        if (!selectCellUnder(place)) return;
        documentFocus.focus();
        pendingEdits.add(pasteDroppedContent(content));
      }),
    );
  }
}

export const textDrop = service(TextDrop);
