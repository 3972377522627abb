import { type KeyboardEvent, type ReactNode, useId, useLayoutEffect, useMemo, useRef, useState } from "react";
import { Icon } from "../icons/Icon.tsx";
import type { MenuEntries, MenuItem } from "../menus/MenuItem.ts";
import { rowsOf } from "../menus/sectionsOf.ts";
import { ComboList, optionId } from "./ComboList.tsx";
import { TextField } from "./TextField.tsx";
import { rowStepOfKey, useActiveRow } from "./useActiveRow.ts";

export interface SearchListProps {
  /** The label of the search field. */
  label: string;
  /** Returns the rows for the typed text, or all rows for an empty text. */
  items(typed: string): MenuEntries;
  /** Returns a description of the row that Enter would choose. */
  explain?(row: MenuItem): ReactNode;
  /** Called before the action of a row runs. */
  close(): void;
  testId?: string;
}

/** A long list with a search field above it, for the panel of a menu. The field always keeps the focus. */
export function SearchList({ label, items, explain, close, testId }: SearchListProps) {
  const field = useRef<HTMLInputElement>(null);
  const listId = useId();
  const [typed, setTyped] = useState("");
  const entries = useMemo(() => items(typed), [items, typed]);
  const rows = rowsOf(entries);
  const { active, walk, point } = useActiveRow(rows, rows[0]);
  const takeFocus = () => field.current!.focus({ preventScroll: true });
  useLayoutEffect(takeFocus, []);

  const choose = (row: MenuItem) => {
    close();
    row.onAction?.();
  };
  const handleKey = (event: KeyboardEvent) => {
    if (event.nativeEvent.isComposing) return;
    const steps = rowStepOfKey(event.key);
    if (steps) walk(steps);
    else if (event.key === "Enter" && active) choose(active);
    else return;
    event.preventDefault();
  };

  return (
    // A menu keeps the focus on its row while the pointer is there, so the field takes the focus when the pointer
    // enters.
    <search className="tessel-search-list" onMouseEnter={takeFocus}>
      <TextField
        ref={field}
        label={label}
        isLabelHidden
        placeholder={label}
        testId={testId}
        role="combobox"
        aria-autocomplete="list"
        aria-expanded
        aria-controls={listId}
        aria-activedescendant={active && optionId(listId, active)}
        startSlot={<Icon name="search" />}
        value={typed}
        onChange={(text) => {
          setTyped(text);
          point(undefined);
        }}
        onKeyDown={handleKey}
      />
      <ComboList key={typed} id={listId} {...{ label, entries, active }} onPoint={point} onChoose={choose} />
      {explain && <p>{active && explain(active)}</p>}
    </search>
  );
}
