import { type KeyboardEvent, type ReactNode, useId, useLayoutEffect, useMemo, useRef, useState } from "react";
import { Icon } from "../icons/Icon.tsx";
import type { MenuEntries, MenuItem } from "../menus/MenuItem.ts";
import { rowsOf } from "../menus/sectionsOf.ts";
import { ComboList, optionId } from "./ComboList.tsx";
import { TextField } from "./TextField.tsx";
import { stepsOf, useWalkedRow } from "./useWalkedRow.ts";

export interface SearchListProps {
  /** What is sought, as its field says. */
  label: string;
  /** The rows for what has been typed, all for an empty text. */
  items(typed: string): MenuEntries;
  /** What is said of the row that Enter would take. */
  explain?(row: MenuItem): ReactNode;
  /** Called before a row acts. */
  close(): void;
  testId?: string;
}

/** A long list under a field that narrows it down, for a menu's panel. The field takes the focus and keeps it. */
export function SearchList({ label, items, explain, close, testId }: SearchListProps) {
  const field = useRef<HTMLInputElement>(null);
  const listId = useId();
  const [typed, setTyped] = useState("");
  const entries = useMemo(() => items(typed), [items, typed]);
  const rows = rowsOf(entries);
  const { active, walk, point } = useWalkedRow(rows, rows[0]);
  const takeFocus = () => field.current!.focus({ preventScroll: true });
  useLayoutEffect(takeFocus, []);

  const choose = (row: MenuItem) => {
    close();
    row.onAction?.();
  };
  const handleKey = (event: KeyboardEvent) => {
    if (event.nativeEvent.isComposing) return;
    const steps = stepsOf(event.key);
    if (steps) walk(steps);
    else if (event.key === "Enter" && active) choose(active);
    else return;
    event.preventDefault();
  };

  return (
    // A menu leaves the focus on its row as long as the pointer is there.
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
