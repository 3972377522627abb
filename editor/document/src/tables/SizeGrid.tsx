import { actionTable } from "@zorvy/editor-shared";
import { clamp } from "@zorvy/utils";
import { type KeyboardEvent, useState } from "react";
import { t } from "./messages.ts";
import { newTable } from "./tableActions.ts";
import "./SizeGrid.css";

const MOST = 10;
const counts = Array.from({ length: MOST }, (_, index) => index + 1);
const allSizes = counts.flatMap((rows) => counts.map((columns) => ({ rows, columns })));

const steps: Readonly<Record<string, readonly [down: number, across: number]>> = {
  ArrowUp: [-1, 0],
  ArrowDown: [1, 0],
  ArrowLeft: [0, -1],
  ArrowRight: [0, 1],
};

/** Squares among which the user chooses the size of a new table, by pointer or by arrows. */
export function SizeGrid({ close }: { close(): void }) {
  const [size, setSize] = useState(allSizes[0]!);

  const step = (event: KeyboardEvent) => {
    const [down, across] = steps[event.key] ?? [];
    // From the first column, the arrow leads back to the menu.
    if (down === undefined || size.columns + across! < 1) return;
    event.preventDefault();
    event.stopPropagation();
    setSize({ rows: clamp(size.rows + down, 1, MOST), columns: clamp(size.columns + across!, 1, MOST) });
  };
  const insert = () => {
    close();
    actionTable.run(newTable, "Popup", size);
  };

  return (
    <button
      type="button"
      ref={takeOverFocus}
      className="zrv-size-grid"
      data-action={newTable.name}
      onKeyDown={step}
      onClick={insert}
    >
      {allSizes.map((square) => (
        <span
          key={`${square.rows}x${square.columns}`}
          data-size={`${square.rows}x${square.columns}`}
          data-chosen={square.rows <= size.rows && square.columns <= size.columns ? "" : undefined}
          onPointerEnter={() => setSize(square)}
        />
      ))}
      <output>{t("size", size)}</output>
    </button>
  );
}

/** The grid is loaded when its pop-up is open already. That gets the focus for want of anything in it, now or in a moment. */
function takeOverFocus(grid: HTMLElement | null): () => void {
  const popUp = grid?.closest<HTMLElement>("[role=dialog]");
  const take = () => grid?.focus();
  if (popUp && popUp === document.activeElement) take();
  popUp?.addEventListener("focus", take);
  return () => popUp?.removeEventListener("focus", take);
}
