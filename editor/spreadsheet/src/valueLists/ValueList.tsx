/*
 * Shows the choices of the open drop-down list with a search field, and hands the picked one to
 * `valueListStore`. The rows, the current text and the functions for labels and colours are read
 * once on mount. After that, two pieces of state drive the view: the search text, from which
 * `found` is derived, and `active`, which is an index into `found` and not into the full list.
 * Keys are handled on the search field, so the highlighted option is announced through its id
 * instead of by moving the focus.
 */
import { Icon, TextField, VirtualList } from "@zorvy/design-system";
import { layerStack } from "@zorvy/design-system/core";
import { createTextFinder } from "@zorvy/i18n";
import {
  CHIP_COLOR,
  type ListChoice,
  listChoices,
  listColorsOf,
  listKeyOf,
  storedTextAt,
} from "@zorvy/sheet-operations";
import { clamp } from "@zorvy/utils";
import { type KeyboardEvent, useEffect, useId, useMemo, useState } from "react";
import { formulaBarStore } from "../cellEditor/FormulaBarStore.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { sheetContext } from "../editing/PageSheetContext.ts";
import { t } from "./messages.ts";
import { valueListStore } from "./ValueListStore.ts";
import "./ValueList.css";
import { readableTextColor } from "@zorvy/utils";

/**
 * The height of a row in pixels, and a row count. The list grows with its matches up to 9 × 28 =
 * 252 pixels, and Page Up and Page Down move by the same 9 rows.
 */
const [ROW_HEIGHT, MAX_VISIBLE_ROWS] = [28, 9];

/** The drop-down list of the active cell. Typing filters the values, and the arrow keys and Enter choose one. */
export function ValueList() {
  const id = useId();
  // The initializer runs only on mount, so the rows keep their identity between renders, and later
  // changes of the workbook don't reach an open list.
  const [{ rows, current, labelOf, colorOf }] = useState(readList);
  const [sought, setSought] = useState("");
  // `findIndex` returns -1 if the cell holds a value outside the list; the first row is then
  // active.
  const [active, setActive] = useState(() =>
    Math.max(
      0,
      rows.findIndex(({ text }) => text === current),
    ),
  );
  const found = useMemo(() => {
    // A search computes the label of each row, even of those out of view. A blank one returns
    // `rows` itself and computes none.
    const find = createTextFinder(sought.trim());
    return sought.trim() ? rows.filter((row) => find(labelOf(row)) >= 0) : rows;
  }, [rows, labelOf, sought]);
  useEffect(() => layerStack.requireSelection(), []);

  const takeKey = (event: KeyboardEvent) => {
    const step = { ArrowDown: 1, ArrowUp: -1, PageDown: MAX_VISIBLE_ROWS, PageUp: -MAX_VISIBLE_ROWS }[event.key];
    // With 20 matches and index 15, Page Down gives 24, which is clamped to 19. Without matches
    // the upper bound is 0 instead of -1, and Enter does nothing because `found[0]` is undefined.
    if (step) setActive(clamp(active + step, 0, Math.max(found.length - 1, 0)));
    else if (event.key === "Enter" && found[active]) valueListStore.choose(found[active]);
    else return;
    // Otherwise the arrow keys would also move the caret in the search field.
    event.preventDefault();
  };
  return (
    <div className="zrv-value-list">
      <TextField
        label={t("search")}
        isLabelHidden
        placeholder={t("search")}
        testId="value-list-search"
        role="combobox"
        aria-expanded
        aria-controls={id}
        aria-activedescendant={found.length ? `${id}-${active}` : undefined}
        startSlot={<Icon name="search" />}
        value={sought}
        onChange={(text) => {
          setSought(text);
          // The old index belongs to the former matches and could lie past the end of the new
          // ones.
          setActive(0);
        }}
        onKeyDown={takeKey}
      />
      {found.length === 0 && <output>{t("nothing_found")}</output>}
      <div
        id={id}
        role="listbox"
        aria-label={t("open")}
        style={{ height: ROW_HEIGHT * Math.min(found.length, MAX_VISIBLE_ROWS) }}
      >
        <VirtualList
          label={t("open")}
          items={found}
          keyOf={({ text }) => text}
          usualHeight={ROW_HEIGHT}
          gap={0}
          currentKey={found[active]?.text}
        >
          {(row) => {
            // The index in `found`, not in `rows`, so that it agrees with `active` and with the id
            // in `aria-activedescendant`.
            const index = found.indexOf(row);
            const [label, color] = [labelOf(row), colorOf(row)];
            return (
              // biome-ignore lint/a11y/useKeyWithClickEvents: The field has the focus, and the keys of the list.
              <div
                id={`${id}-${index}`}
                role="option"
                tabIndex={-1}
                className="zrv-value-list-row tessel-line"
                ref={(element) => tellIfCut(element, label)}
                aria-selected={index === active}
                onPointerDown={(event) => event.preventDefault()}
                onClick={() => valueListStore.choose(row)}
              >
                {color ? <ListChip color={color}>{label}</ListChip> : label}
              </div>
            );
          }}
        </VirtualList>
      </div>
    </div>
  );
}

/** Adds a tooltip to a value that is cut off. */
function tellIfCut(row: HTMLElement | null, label: string): void {
  // React passes null when the row is removed. The inline `ref` is a new function on each render,
  // so a rendered row is measured again.
  if (!row) return;
  const isCut = [row, ...row.children].some(({ scrollWidth, clientWidth }) => scrollWidth > clientWidth);
  if (isCut) Object.assign(row.dataset, { tooltip: label, tooltipPlacement: "right" });
  else delete row.dataset.tooltip;
}

/**
 * Returns functions for labels and colours, so that they are only computed for visible rows. That opens long lists
 * faster.
 */
function readList() {
  const { model } = commandManager;
  // Both assertions rely on the list being open: `isOpen` of the store is false without a source.
  const { source, validation } = valueListStore;
  const colors = listColorsOf(validation!);
  const usualColor = validation!.viewType === "chip" ? CHIP_COLOR : undefined;
  return {
    rows: listChoices(model, source!),
    current: storedTextAt(model, formulaBarStore.currentCell).trim(),
    /** Returns the value as its source cell displays it. */
    labelOf: (row: ListChoice) => (row.source ? sheetContext.displayedText(model, row.source) : row.text),
    // Colours are looked up by the stored text, not by the displayed label. Values without their
    // own colour get the usual one in chip view and none in the other views.
    colorOf: (row: ListChoice) => colors.get(listKeyOf(row.text)) ?? usualColor,
  };
}

/** A value in its colour, as cells show it. */
function ListChip({ color, children }: { color: string; children: string }) {
  return (
    <span className="zrv-list-chip" style={{ background: color, color: readableTextColor(color) }}>
      {children}
    </span>
  );
}
