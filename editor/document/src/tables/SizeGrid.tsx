import { actionTable } from "@zorvy/editor-shared";
import { clamp } from "@zorvy/utils";
import { type KeyboardEvent, type MouseEvent, useState } from "react";
import { t } from "./messages.ts";
import { newTable } from "./tableActions.ts";
import "./SizeGrid.css";

const MOST = 10;
const counts = Array.from({ length: MOST }, (_, index) => index + 1);
const allSizes = counts.flatMap((rows) => counts.map((columns) => ({ rows, columns })));

const nameOf = ({ rows, columns }: (typeof allSizes)[number]) => `${rows}x${columns}`;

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
  const insert = ({ target }: MouseEvent) => {
    close();
    // A click can come before the pointer has entered its square. That of a key is on the whole grid.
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
