/*
 * Draws a marker in the headers wherever rows or columns are hidden, once for each pane in which
 * its place is visible. The outer component takes the hidden stretches from the grid's offsets and
 * converts their positions to screen pixels with the pane's origin and the zoom. `Marker` then
 * places itself through CSS variables and offers the buttons that show the lines again.
 */
import { ChevronButton } from "@zorvy/design-system";
import { shortcutOf } from "@zorvy/editor-shared";
import { type HiddenMarker, hiddenMarkers } from "@zorvy/grid";
import { createMessages } from "@zorvy/i18n";
import { observer } from "@zorvy/signals/react";
import type { CSSProperties } from "react";
import { gridDataStore } from "../grid/GridDataStore.ts";
import { panesStore } from "../grid/PanesStore.ts";
import { scrollStore } from "../grid/ScrollStore.ts";
import { setLinesVisibility } from "./setLinesVisibility.ts";
import { showColumns, showRows } from "./viewFeature.ts";
import "./HiddenLineMarkers.css";

const { t } = createMessages({
  show_rows: {
    ru: "Показать скрытые строки",
    en: "Show hidden rows",
    tr: "Gizli satırları göster",
    kk: "Жасырын жолдарды көрсету",
  },
  show_columns: {
    ru: "Показать скрытые столбцы",
    en: "Show hidden columns",
    tr: "Gizli sütunları göster",
    kk: "Жасырын бағандарды көрсету",
  },
});

interface Props {
  kind: "rows" | "columns";
}

/** The markers in the headers for hidden rows or columns, with a button that shows them. */
export const HiddenLineMarkers = observer(({ kind }: Props) => {
  const { panes } = panesStore;
  const { zoom } = scrollStore;
  const isRows = kind === "rows";
  const offsets = isRows ? gridDataStore.rs : gridDataStore.cs;
  // Panes side by side have the same rows, and panes above each other the same columns. Only those
  // that start where the first one does are kept, as each marker would otherwise be drawn twice
  // with frozen panes.
  const shown = panes.filter((pane) => (isRows ? pane.x === panes[0]!.x : pane.y === panes[0]!.y));
  return shown.flatMap(({ key, x, y, width, height, origin, range }, index) => {
    // The same five values for either direction: the first and last line of the pane, the sheet
    // position at its start, and its start and length on the screen.
    const [first, last, corner, at, length]: number[] = isRows
      ? [range[0], range[2], origin.y, y, height]
      : [range[1], range[3], origin.x, x, width];
    // Only rows can be hidden by a filter, so columns pass an empty list.
    const markers = hiddenMarkers(offsets, [first!, last!], isRows ? gridDataStore.filteredRows : []);
    return markers.flatMap((marker) => {
      // The distance from the pane's origin is scaled, but the pane's own start is not. With a
      // start of 20, an origin of 100 and a zoom of 2, a marker at 130 is placed at 20 + 30 * 2 =
      // 80.
      const place = at! + (marker.pos - corner!) * zoom;
      // The marker at the end of the frozen rows or columns belongs to their pane.
      if (place < at! || place > at! + length! || (index > 0 && place === at!)) return [];
      return (
        <Marker
          key={`${key} ${marker.startIndex}`}
          kind={kind}
          marker={marker}
          place={place}
          end={at! + length!}
          breadth={isRows ? panes[0]!.x : panes[0]!.y}
        />
      );
    });
  });
});

interface MarkerProps extends Props {
  marker: HiddenMarker;
  /** In screen pixels along the headers. */
  place: number;
  /** The end of the pane, in the same direction. */
  end: number;
  /** The width of the row headers, or the height of the column headers. */
  breadth: number;
}

/**
 * Rows hidden by a filter get a marker without buttons. `--room` is the space left up to the end
 * of the pane: 220px for a place of 80 and an end of 300.
 */
function Marker({ kind, marker, place, end, breadth }: MarkerProps) {
  const { startIndex, endIndex, type } = marker;
  const label = t(kind === "rows" ? "show_rows" : "show_columns");
  const hotkey = shortcutOf(kind === "rows" ? showRows : showColumns);
  const show = () => setLinesVisibility(kind, false, [startIndex, endIndex]);
  // Both buttons do the same: each shows the whole hidden stretch, from `startIndex` to
  // `endIndex`.
  const directions = kind === "rows" ? (["top", "bottom"] as const) : (["left", "right"] as const);
  return (
    <div
      className="zrv-hidden-marker"
      data-kind={kind}
      data-type={type}
      style={{ "--place": `${place}px`, "--room": `${end - place}px`, "--breadth": `${breadth}px` } as CSSProperties}
    >
      {type !== "filter" && (
        <div>
          {directions.map((direction) => (
            <ChevronButton key={direction} direction={direction} label={label} hotkey={hotkey} onClick={show} />
          ))}
        </div>
      )}
    </div>
  );
}
