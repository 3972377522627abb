import { observer } from "@zorvy/signals/react";
import type { WheelEvent } from "react";
import { t } from "./messages.ts";
import { sheetsStore } from "./SheetsStore.ts";
import "./SheetTabs.css";

/** The sheets that the workbook shows, under the cells of the active one. */
export const SheetTabs = observer(() => {
  const { sheets, activeSheetIndex } = sheetsStore;
  return (
    <div className="zrv-sheet-tabs" role="tablist" aria-label={t("sheets")} onWheel={scrollAside}>
      {sheets.map(
        ({ sheetId, name }, index) =>
          sheetsStore.canShow(index) && (
            <button
              key={sheetId}
              type="button"
              role="tab"
              tabIndex={-1}
              aria-selected={index === activeSheetIndex}
              ref={index === activeSheetIndex ? reveal : undefined}
              onMouseDown={(event) => {
                // The keys go on working in the cells.
                event.preventDefault();
                sheetsStore.setActiveSheetByIndex(index);
              }}
            >
              {name}
            </button>
          ),
      )}
    </div>
  );
});

function reveal(tab: HTMLElement | null): void {
  tab?.scrollIntoView({ block: "nearest", inline: "nearest" });
}

/** A usual wheel turns only up and down. */
function scrollAside({ currentTarget, deltaX, deltaY }: WheelEvent<HTMLElement>): void {
  if (!deltaX) currentTarget.scrollLeft += deltaY;
}
