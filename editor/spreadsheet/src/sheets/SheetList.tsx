/*
 * Shows the workbook's sheets as one listbox and lets the user switch between them by mouse or
 * keyboard. The focus stays on the list itself, which names the active option by its id. Presses
 * and keys both end in `setActiveSheetByIndex`, and the new active index then renders the list
 * anew and scrolls its option into view. Indexes count all sheets, including those left out of the
 * list.
 */
import { documentFocus } from "@zorvy/editor-shared";
import { toA1Text } from "@zorvy/ranges";
import { observer } from "@zorvy/signals/react";
import type { KeyboardEvent } from "react";
import { commandManager } from "../editing/CommandManager.ts";
import { t } from "./messages.ts";
import { sheetsStore } from "./SheetsStore.ts";
import "./SheetList.css";

/** The sheets of the workbook by name, each with the range that it uses. */
export const SheetList = observer(() => {
  const { sheets, activeSheetIndex } = sheetsStore;
  return (
    <section className="zrv-sheets">
      <h1 id="sheets">{t("sheets")}</h1>
      <p>{t("no_cells_yet")}</p>
      <div
        role="listbox"
        aria-labelledby="sheets"
        aria-activedescendant={`sheet-${activeSheetIndex}`}
        tabIndex={0}
        ref={takeFocus}
        onKeyDown={stepToSheet}
      >
        {sheets.map(
          ({ sheetId, name, state }, index) =>
            state !== "veryHidden" && (
              // biome-ignore lint/a11y/useFocusableInteractive: The list has the focus, and names its active option.
              <div
                key={sheetId}
                id={`sheet-${index}`}
                role="option"
                aria-selected={index === activeSheetIndex}
                aria-disabled={!sheetsStore.canShow(index)}
                ref={index === activeSheetIndex ? reveal : undefined}
                onMouseDown={() => sheetsStore.canShow(index) && sheetsStore.setActiveSheetByIndex(index)}
              >
                <span className="tessel-line">{name}</span>
                <small>{state === "hidden" ? t("hidden") : contentOf(index)}</small>
              </div>
            ),
        )}
      </div>
    </section>
  );
});

function contentOf(index: number): string {
  const worksheet = commandManager.model.worksheet[index];
  if (!worksheet) return t("unsupported");
  const { usedArea } = worksheet.sheetData;
  return usedArea ? toA1Text(usedArea) : t("empty");
}

/**
 * React calls this with the element on mounting and with null on unmounting, so the pane is set
 * and cleared again. It has to stay a constant function: an inline one would take the focus at
 * each render.
 */
function takeFocus(list: HTMLElement | null): void {
  documentFocus.pane = list ?? undefined;
  documentFocus.focus();
}

function reveal(option: HTMLElement | null): void {
  option?.scrollIntoView({ block: "nearest" });
}

function stepToSheet(event: KeyboardEvent): void {
  const { sheets, activeSheetIndex } = sheetsStore;
  const shown = [...sheets.keys()].filter((index) => sheetsStore.canShow(index));
  const at = shown.indexOf(activeSheetIndex);
  // With shown sheets 0, 2 and 3 and sheet 2 active, `at` is 1, so ArrowDown gives 3 and ArrowUp
  // gives 0. Steps past either end and other keys give undefined, and keep their default effect.
  const next = shown[{ ArrowUp: at - 1, ArrowDown: at + 1, Home: 0, End: shown.length - 1 }[event.key] ?? -1];
  if (next === undefined) return;
  event.preventDefault();
  sheetsStore.setActiveSheetByIndex(next);
}
