/*
 * Renders the row of sheet tabs with the buttons beside it, and handles switching, dragging,
 * renaming and scrolling. A press on a tab first switches to its sheet and then follows the
 * pointer, and a drop far enough away moves the sheet. Renaming and menus go through
 * `sheetTabsState`: a sheet id in `renamed` swaps that tab for a text field, and `opened` brings
 * up the menu. Each tab carries its index among all sheets in `data-sheet`, from which a drop
 * works out the new place.
 */
import { actionTable, appStore, busyUser, documentFocus, lazyComponent, pendingEdits } from "@zorvy/editor-shared";
import { observer } from "@zorvy/signals/react";
import { trackPointerDrag } from "@zorvy/utils";
import {
  type CSSProperties,
  type KeyboardEvent,
  type PointerEvent as TabPress,
  useCallback,
  useLayoutEffect,
  useRef,
  type WheelEvent,
} from "react";
import { t } from "./messages.ts";
import { sheetsStore } from "./SheetsStore.ts";
import {
  addNewSheet,
  canChangeSheets,
  finishRenaming,
  isSheetProtected,
  MENU_TRIGGER_CLASS,
  moveSheetTo,
  openSheetMenuAt,
  renameSheetInTab,
  sheetTabsState,
  tabColorOf,
  toggleSheetMenu,
} from "./sheetActions.ts";
import "./SheetTabs.css";

const SheetTabMenu = lazyComponent(() => import("./SheetTabMenu.tsx"), "SheetTabMenu");

/** The tabs of the visible sheets. `onPress` is called before a press switches the sheet. */
export const SheetTabs = observer(({ onPress }: { onPress(): void }) => {
  const { sheets, activeSheetIndex } = sheetsStore;
  // biome-ignore lint/correctness/useExhaustiveDependencies: others may have put sheets in front of it.
  const reveal = useCallback(
    (tab: HTMLElement | null) => tab?.scrollIntoView({ block: "nearest", inline: "nearest" }),
    [activeSheetIndex],
  );
  return (
    <>
      <div className="zrv-sheet-tabs" role="tablist" aria-label={t("sheets")} data-held onWheel={scrollAside}>
        {sheets.map(({ sheetId, name = "" }, index) => {
          // Sheets that can't be shown leave gaps in the indexes: with sheet 1 left out, the tabs
          // carry 0 and 2.
          if (!sheetsStore.canShow(index)) return null;
          if (sheetTabsState.renamed === sheetId) return <NameInput key={sheetId} name={name} />;
          return (
            <button
              key={sheetId}
              type="button"
              role="tab"
              tabIndex={-1}
              data-sheet={index}
              data-protected={isSheetProtected(index)}
              aria-selected={index === activeSheetIndex}
              style={{ "--tab-color": tabColorOf(index) ?? "transparent" } as CSSProperties}
              ref={index === activeSheetIndex ? reveal : undefined}
              onPointerDown={(event) => {
                onPress();
                press(event, index);
              }}
              onClick={(event) => isTrigger(event) && toggleSheetMenu(sheetId, event.currentTarget)}
              onDoubleClick={(event) => !isTrigger(event) && actionTable.run(renameSheetInTab, "Canvas", index)}
              onContextMenu={(event) => {
                event.preventDefault();
                // `press` ignores all but the main button, so a right click has to switch the
                // sheet here.
                sheetsStore.setActiveSheetByIndex(index);
                openSheetMenuAt(sheetId, { x: event.clientX, y: event.clientY });
              }}
            >
              {name}
              {index === activeSheetIndex && canChangeSheets() && (
                <span className={MENU_TRIGGER_CLASS} title={t("sheet_menu")} aria-hidden />
              )}
            </button>
          );
        })}
      </div>
      {(!appStore.isReadonly || !appStore.isDocumentLoaded) && canChangeSheets() && (
        <button
          data-held
          type="button"
          className="zrv-sheet-button"
          tabIndex={-1}
          aria-label={t("add_sheet")}
          title={t("add_sheet")}
          onPointerDown={(event) => {
            event.preventDefault();
            onPress();
          }}
          onClick={() => actionTable.run(addNewSheet, "Canvas")}
        >
          +
        </button>
      )}
      {sheets.length > 1 && (
        <button
          type="button"
          className={`zrv-sheet-button ${MENU_TRIGGER_CLASS}`}
          tabIndex={-1}
          aria-label={t("all_sheets")}
          title={t("all_sheets")}
          aria-haspopup="menu"
          data-testid="all-sheets"
          onPointerDown={(event) => event.preventDefault()}
          onClick={({ currentTarget }) => toggleSheetMenu(undefined, currentTarget)}
        >
          ≡
        </button>
      )}
      {sheetTabsState.opened && <SheetTabMenu />}
    </>
  );
});

/** The field that replaces a tab while its sheet is renamed. */
function NameInput({ name }: { name: string }) {
  const input = useRef<HTMLInputElement>(null);
  useLayoutEffect(() => {
    input.current!.select();
    // The returned function unregisters the field on unmounting. Until then, whoever finishes
    // pending edits gets the text as it stands in the field, which React doesn't track.
    return pendingEdits.onFinish(() => finish(input.current!.value));
  }, []);
  const handleKey = (event: KeyboardEvent<HTMLInputElement>) => {
    // Enter or Escape during composition belongs to the input method, and must not end the
    // renaming.
    if (event.nativeEvent.isComposing) return;
    if (event.key === "Enter") finish(event.currentTarget.value);
    if (event.key === "Escape") finish();
    event.stopPropagation();
  };
  return (
    <input
      className="zrv-sheet-name"
      defaultValue={name}
      maxLength={31}
      aria-label={t("rename")}
      ref={input}
      onKeyDown={handleKey}
      onBlur={({ currentTarget }) => finishRenaming(currentTarget.value)}
    />
  );
}

/**
 * Ends the renaming before moving the focus, because a field that loses the focus calls
 * `finishRenaming` too, with the typed text, even after Escape.
 */
function finish(name?: string): void {
  finishRenaming(name);
  documentFocus.focus();
}

function isTrigger({ target }: { readonly target: EventTarget }): boolean {
  return (target as Element).classList.contains(MENU_TRIGGER_CLASS);
}

/** Shows a sheet, and starts to drag its tab. */
function press(event: TabPress<HTMLElement>, sheet: number): void {
  // Keeps the focus on the cells, also after a menu was closed.
  event.preventDefault();
  if (event.button !== 0 || isTrigger(event)) return;
  sheetsStore.setActiveSheetByIndex(sheet);
  const tab: HTMLElement = event.currentTarget;
  const { clientX: start, pointerId } = event;
  tab.setPointerCapture(pointerId);
  const putBack = () => void (tab.style.translate = "");
  const drop = ({ clientX }: MouseEvent) => {
    putBack();
    // A tab 100 pixels wide stays in place if dropped less than 50 pixels from where it was
    // pressed.
    if (Math.abs(clientX - start) < tab.offsetWidth / 2) return;
    const others = [...tab.parentElement!.querySelectorAll<HTMLElement>("[data-sheet]")].filter(
      (other) => other !== tab,
    );
    // Tabs come in sheet order, so the last one whose middle lies left of the pointer is the one
    // to land behind.
    const before = others.filter((other) => other.getBoundingClientRect().x + other.offsetWidth / 2 < clientX).at(-1);
    // The place counts the sheets without the dragged one. Sheet 1 dropped behind sheet 3 gets
    // place 3, since sheet 3 itself moves down to 2. Sheet 3 dropped behind sheet 0 gets 0 + 1 =
    // 1. With no tab to the left it becomes the first.
    const place = before ? Number(before.dataset.sheet) + (Number(before.dataset.sheet) < sheet ? 1 : 0) : 0;
    moveSheetTo(sheet, place);
  };
  const ended = trackPointerDrag(event.nativeEvent, {
    move: ({ clientX }) => (tab.style.translate = `${clientX - start}px`),
    drop,
    cancel: putBack,
    // Tabs can also be dragged while the pointer is over the cells above them.
    target: tab.closest("main")!,
  });
  // `begin` runs at once, as the drag starts, and the function it returns runs when the signal
  // aborts.
  ended.signal.addEventListener("abort", busyUser.begin());
}

/** Scrolls sideways with the vertical wheel. */
function scrollAside({ currentTarget, deltaX, deltaY }: WheelEvent<HTMLElement>): void {
  // A wheel or touchpad that already moves sideways is left to the browser.
  if (!deltaX) currentTarget.scrollLeft += deltaY;
}
