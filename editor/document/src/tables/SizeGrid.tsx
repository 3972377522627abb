import { actionTable } from "@zorvy/editor-shared";
import { clamp } from "@zorvy/utils";
import { type KeyboardEvent, type MouseEvent, useState } from "react";
import { t } from "./messages.ts";
import { newTable } from "./tableActions.ts";
import "./SizeGrid.css";

const MAX_GRID_SIZE = 10;
const counts = Array.from({ length: MAX_GRID_SIZE }, (_, index) => index + 1);
const allSizes = counts.flatMap((rows) => counts.map((columns) => ({ rows, columns })));

const nameOf = ({ rows, columns }: (typeof allSizes)[number]) => `${rows}x${columns}`;

const steps: Readonly<Record<string, readonly [down: number, across: number]>> = {
  ArrowUp: [-1, 0],
  ArrowDown: [1, 0],
  ArrowLeft: [0, -1],
  ArrowRight: [0, 1],
};

/** A grid of squares for choosing the size of a new table by pointer or arrow keys. */
export function SizeGrid({ close }: { close(): void }) {
  const [size, setSize] = useState(allSizes[0]!);

  const step = (event: KeyboardEvent) => {
    const [down, across] = steps[event.key] ?? [];
    // In the first column, the left arrow returns to the menu.
    if (down === undefined || size.columns + across! < 1) return;
    event.preventDefault();
    event.stopPropagation();
    setSize({
      rows: clamp(size.rows + down, 1, MAX_GRID_SIZE),
      columns: clamp(size.columns + across!, 1, MAX_GRID_SIZE),
    });
  };
  const insert = ({ target }: MouseEvent) => {
    close();
    // The pointer may not have entered the clicked square yet. A click by keyboard has the whole grid as its target.
    const clicked = allSizes.find((square) => nameOf(square) === (target as HTMLElement).dataset.size);
    actionTable.run(newTable, "Popup", clicked ?? size);
  };

  return (
    <button type="button" className="zrv-size-grid" data-action={newTable.name} onKeyDown={step} onClick={insert}>
      {allSizes.map((square) => (
        <span
          key={nameOf(square)}
          data-size={nameOf(square)}
          data-chosen={square.rows <= size.rows && square.columns <= size.columns ? "" : undefined}
          onPointerEnter={() => setSize(square)}
        />
      ))}
      <output>{t("size", size)}</output>
    </button>
  );
}
