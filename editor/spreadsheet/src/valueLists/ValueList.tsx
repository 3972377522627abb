import { Icon, TextField, VirtualList } from "@zorvy/design-system";
import { type ListChoice, listChoices } from "@zorvy/sheet-operations";
import { clamp } from "@zorvy/utils";
import { type KeyboardEvent, useId, useLayoutEffect, useMemo, useRef, useState } from "react";
import { formulaBarStore } from "../cellEditor/FormulaBarStore.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { sheetContext } from "../editing/PageSheetContext.ts";
import { t } from "./messages.ts";
import { valueListStore } from "./ValueListStore.ts";
import "./ValueList.css";

const [ROW_HEIGHT, MOST_ROWS] = [28, 9];

interface Row extends ListChoice {
  /** As its cell shows it. */
  readonly label: string;
}

/** The values that the active cell can have. Typing narrows them, and the arrows and Enter choose. */
export function ValueList() {
  const id = useId();
  const field = useRef<HTMLInputElement>(null);
  const [rows] = useState(readRows);
  const [sought, setSought] = useState("");
  const [active, setActive] = useState(() => {
    const current = sheetContext.displayedText(commandManager.model, formulaBarStore.currentCell);
    return Math.max(
      0,
      rows.findIndex(({ label }) => label === current),
    );
  });
  const found = useMemo(() => {
    const text = sought.trim().toLowerCase();
    return text ? rows.filter(({ label }) => label.toLowerCase().includes(text)) : rows;
  }, [rows, sought]);
  useLayoutEffect(() => field.current!.focus(), []);

  const takeKey = (event: KeyboardEvent) => {
    const step = { ArrowDown: 1, ArrowUp: -1, PageDown: MOST_ROWS, PageUp: -MOST_ROWS }[event.key];
    if (step) setActive(clamp(active + step, 0, Math.max(found.length - 1, 0)));
    else if (event.key === "Enter" && found[active]) valueListStore.choose(found[active]);
    else return;
    event.preventDefault();
  };
  return (
    <div className="zrv-value-list">
      <TextField
        ref={field}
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
          setActive(0);
        }}
        onKeyDown={takeKey}
      />
      {found.length === 0 && <output>{t("nothing_found")}</output>}
      <div
        id={id}
        role="listbox"
        aria-label={t("open")}
        style={{ height: ROW_HEIGHT * Math.min(found.length, MOST_ROWS) }}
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
            const index = found.indexOf(row);
            return (
              // biome-ignore lint/a11y/useKeyWithClickEvents: The field has the focus, and the keys of the list.
              <div
                id={`${id}-${index}`}
                role="option"
                tabIndex={-1}
                className="zrv-value-list-row tessel-line"
                title={row.label}
                aria-selected={index === active}
                onPointerDown={(event) => event.preventDefault()}
                onClick={() => valueListStore.choose(row)}
              >
                {row.label}
              </div>
            );
          }}
        </VirtualList>
      </div>
    </div>
  );
}

function readRows(): readonly Row[] {
  const { model } = commandManager;
  return listChoices(model, valueListStore.source!).map((choice) => ({
    ...choice,
    label: choice.source ? sheetContext.displayedText(model, choice.source) : choice.text,
  }));
}
