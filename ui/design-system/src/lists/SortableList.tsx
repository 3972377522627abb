import { createMessages } from "@zorvy/i18n";
import { type ReactNode, useLayoutEffect, useRef } from "react";
import { flushSync } from "react-dom";
import { IconButton } from "../buttons/IconButton.tsx";
import { keepFocus } from "../focus/keepFocus.ts";
import { DraggedCard } from "./DraggedCard.ts";
import "./SortableList.css";

const { t } = createMessages({
  move: { ru: "Переместить", en: "Move", tr: "Taşı", kk: "Жылжыту" },
});

const HANDLE = ".tessel-sortable-handle";
/** Elements in which the pointer selects text. */
const FIELDS = "input, textarea";

export interface SortableListProps<Item> {
  label: string;
  items: readonly Item[];
  keyOf(item: Item): string;
  /** Returns the name of an item for screen readers. */
  nameOf(item: Item): string;
  /** Must move an item to another index synchronously. Otherwise, the item returns to its old position. */
  onMove(from: number, to: number): void;
  isDisabled?: boolean;
  children(item: Item, index: number): ReactNode;
}

/** A list of cards that the user can reorder by dragging, or with the arrow keys on their handles. */
export function SortableList<Item>(props: SortableListProps<Item>) {
  const { label, items, keyOf, nameOf, onMove, isDisabled = false, children } = props;
  const carried = useRef<DraggedCard>(undefined);
  const keys = items.map(keyOf);
  const canMove = items.length > 1 && !isDisabled;
  const order = canMove ? keys.join("\n") : "";
  // Cancels a drag if the list has changed.
  // biome-ignore lint/correctness/useExhaustiveDependencies: the effect must run when the order changes.
  useLayoutEffect(() => () => carried.current?.putBack(), [order]);

  const move = (from: number, to: number) => flushSync(() => onMove(from, to));
  const press = (event: PointerEvent, card: HTMLElement, index: number) => {
    const target = event.target as Element;
    const isMeant = event.pointerType === "touch" ? target.closest(HANDLE) : isCardItself(card, target);
    if (canMove && event.button === 0 && isMeant)
      carried.current = new DraggedCard(card, event, (to) => move(index, to));
  };
  return (
    <ul className="tessel-sortable-list" aria-label={label}>
      {items.map((item, index) => (
        <li
          key={keys[index]}
          onPointerDown={(event) => press(event.nativeEvent, event.currentTarget, index)}
          onMouseDown={(event) => {
            // Keeps the focus, because the next key isn't meant for a button of a card that was dragged or deleted.
            if (isCardItself(event.currentTarget, event.target as Element)) keepFocus(event);
          }}
        >
          {canMove && (
            <IconButton
              className="tessel-sortable-handle"
              icon="dragHandle"
              size="sm"
              label={t("move")}
              hotkey="↑ ↓"
              aria-label={`${t("move")}: ${nameOf(item)}`}
              onClick={({ currentTarget }) => currentTarget.focus()}
              onKeyDown={(event) => {
                const to = index + ({ ArrowUp: -1, ArrowDown: 1 }[event.key] ?? Number.NaN);
                if (Number.isNaN(to)) return;
                event.preventDefault();
                event.stopPropagation();
                if (!items[to]) return;
                move(index, to);
                event.currentTarget.scrollIntoView({ block: "nearest" });
              }}
            />
          )}
          <div>{children(item, index)}</div>
        </li>
      ))}
    </ul>
  );
}

/** Whether the target is part of the card, but not in one of its fields or in a popup. */
function isCardItself(card: Element, target: Element): boolean {
  return card.contains(target) && !target.closest(FIELDS);
}
