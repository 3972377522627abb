import { Popover, Typography } from "@zorvy/design-system";
import { documentFocus } from "@zorvy/editor-shared";
import { LinkBar } from "@zorvy/editor-shared/controls";
import { toA1Text } from "@zorvy/ranges";
import { observer } from "@zorvy/signals/react";
import type { MouseEvent, PointerEvent as PointerPress } from "react";
import { commentPopupStore } from "../comments/CommentPopupStore.ts";
import { ThreadCard } from "../comments/ThreadCard.tsx";
import { screenRectOf } from "../grid/screenRectOf.ts";
import { visibleCellsRect } from "../grid/visibleCellsRect.ts";
import { linkActionsOf, linkOpen } from "../links/linkActions.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { hoverCardStore } from "./HoverCardStore.ts";
import { OutsideError } from "./OutsideError.tsx";
import "./HoverCard.css";

/** The card next to the cell under the pointer, with its error, link and comments. */
export const HoverCard = observer(() => {
  const { content } = hoverCardStore;
  if (!content) return null;
  const { cell, error, link, thread } = content;
  const { activeSheetIndex } = sheetsStore;
  const openThread = () => {
    hoverCardStore.close();
    selectionStore.selectCell([cell[0], cell[1]]);
    void commentPopupStore.openPopup();
  };
  return (
    <Popover
      key={`${cell}`}
      isOpen
      anchor={screenRectOf(cell)}
      boundary={visibleCellsRect()}
      placement={thread ? "right-start" : "bottom-start"}
      label={toA1Text(cell)}
      takesFocus={false}
      closeOnInteractOutside={false}
      className="zrv-hover-card"
      testId="hover-card"
      onOpenChange={() => hoverCardStore.close()}
    >
      {/* biome-ignore lint/a11y/noStaticElementInteractions: It only keeps the card open, and closes it behind its buttons. */}
      {/* biome-ignore lint/a11y/useKeyWithClickEvents: The keys of the buttons click too. */}
      <div
        onMouseEnter={() => hoverCardStore.setInCard(true)}
        onMouseLeave={() => hoverCardStore.setInCard(false)}
        onPointerDown={passToSheet}
        onMouseDown={keepKeysOnSheet}
        onClick={({ target }) => (target as Element).closest("[data-action]") && hoverCardStore.close()}
      >
        {error && "text" in error && (
          <Typography as="p" typography="body-sm-regular" color="danger" className="zrv-cell-error">
            {error.text}
          </Typography>
        )}
        {error && "outsideError" in error && (
          <OutsideError error={error.outsideError} cell={[activeSheetIndex, cell[0], cell[1]]} />
        )}
        {link && (
          <LinkBar
            title={link.address ?? link.link.location ?? ""}
            open={linkOpen}
            actions={linkActionsOf(link)}
            options={cell}
          />
        )}
        {thread && <ThreadCard thread={thread} isCurrent={false} onSelect={openThread} />}
      </div>
    </Popover>
  );
});

/** Passes a press outside the card's buttons to the cell below it. */
function passToSheet({ target, nativeEvent }: PointerPress): void {
  const { pane } = documentFocus;
  if (!pane || (target as Element).closest("button, a, .tessel-thread")) return;
  hoverCardStore.close();
  pane.dispatchEvent(new PointerEvent(nativeEvent.type, nativeEvent));
  // Otherwise the card would receive the release.
  if (nativeEvent.isTrusted) pane.setPointerCapture(nativeEvent.pointerId);
}

/** Keeps the focus on the sheet, except in a thread, whose text can be selected. */
function keepKeysOnSheet(event: MouseEvent): void {
  if (!(event.target as Element).closest(".tessel-thread")) event.preventDefault();
}
