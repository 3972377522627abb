/*
 * Draws the popup list of a combo box and keeps long lists cheap by mounting only a window of
 * rows. The owner holds the active row: pointer moves go out through `onPoint` and come back as
 * `active`, whose change runs a layout effect that scrolls. Section containers take their full
 * height from the row count, so the scroll position still tells which rows belong in the window.
 */
import { createMessages } from "@zorvy/i18n";
import { type MouseEvent, useLayoutEffect, useRef, useState } from "react";
import { keepFocus } from "../focus/keepFocus.ts";
import type { MenuEntries, MenuItem } from "../menus/MenuItem.ts";
import { MenuRow } from "../menus/MenuRow.tsx";
import { rowsOf, sectionsOf } from "../menus/sectionsOf.ts";

const { t } = createMessages({
  nothing: { ru: "Ничего не найдено", en: "Nothing found", tr: "Sonuç bulunamadı", kk: "Ештеңе табылмады" },
});

/** Number of rows that are rendered above and below the middle of the visible ones. */
const REACH = 16;

interface ComboListProps {
  id: string;
  label: string;
  entries: MenuEntries;
  active: MenuItem | undefined;
  onPoint(key: string): void;
  onChoose(row: MenuItem): void;
}

/** Returns the id of a row's element, for `aria-activedescendant` of the field. */
export function optionId(listId: string, { itemKey }: MenuItem): string {
  // The field and the option both derive the id here, so that they match. Encoding keeps spaces
  // out of it: "a b" ends as `a%20b`.
  return `${listId}-${encodeURIComponent(itemKey)}`;
}

/**
 * The list of a `ComboBox`, whose field keeps the focus and handles the keys. Only renders rows near the visible ones.
 */
export function ComboList({ id, label, entries, active, onPoint, onChoose }: ComboListProps) {
  const sections = sectionsOf(entries);
  const rows = rowsOf(entries);
  // Row index at the centre of the viewport, estimated on scroll: with `scrollTop` 300,
  // `clientHeight` 200, `scrollHeight` 4000 and 100 rows, (300 + 100) / 4000 * 100 gives 10.
  const [middle, setMiddle] = useState(active ? rows.indexOf(active) : 0);
  // A middle of 100 mounts rows 84 to 115. The active row is added even when it is far away,
  // because the effect and `aria-activedescendant` need its element. A negative start would make
  // `slice` count from the end.
  const rendered = new Set([active, ...rows.slice(Math.max(0, middle - REACH), middle + REACH)]);
  const activeId = active && optionId(id, active);
  const pointedId = useRef<string>(undefined);
  const isNew = useRef(true);

  useLayoutEffect(() => {
    // Doesn't scroll to the row under the pointer, because that would move another row there.
    const row = activeId && activeId !== pointedId.current && document.getElementById(activeId);
    if (row) row.scrollIntoView({ block: isNew.current ? "center" : "nearest" });
    // Applies to one change only, so that the arrow keys can scroll to this row again later.
    pointedId.current = undefined;
    isNew.current = false;
  }, [activeId]);

  const rowAt = ({ target }: MouseEvent) => {
    const key = (target as Element).closest<HTMLElement>("[role=option]")?.dataset.key;
    return rows.find((row) => row.itemKey === key && !row.isDisabled);
  };

  if (!sections.length) {
    return (
      <div id={id} className="tessel-list-empty" role="status">
        {t("nothing")}
      </div>
    );
  }
  return (
    <div
      id={id}
      className="tessel-menu tessel-list"
      role="listbox"
      aria-label={label}
      tabIndex={-1}
      onScroll={({ currentTarget: { scrollTop, clientHeight, scrollHeight } }) =>
        setMiddle(Math.round(((scrollTop + clientHeight / 2) / scrollHeight) * rows.length))
      }
      onMouseDown={keepFocus}
      onMouseMove={(event) => {
        const row = rowAt(event);
        if (!row || row === active) return;
        // Must be set before `onPoint`, whose new active row triggers the effect that reads it.
        pointedId.current = optionId(id, row);
        onPoint(row.itemKey);
      }}
      onMouseUp={(event) => {
        // Only the main button chooses, and on release, so the pointer may be pressed on one row
        // and released on another.
        const row = !event.button && rowAt(event);
        if (row) onChoose(row);
      }}
    >
      {sections.map(({ itemKey, label, items, hasLineAbove }) => (
        // biome-ignore lint/a11y/useSemanticElements: a fieldset isn't allowed in a list box.
        <div key={itemKey} role="group" aria-label={label}>
          {hasLineAbove && <div className="tessel-menu-divider" />}
          {label && (
            <div className="tessel-menu-heading" aria-hidden>
              {label}
            </div>
          )}
          <div className="tessel-combo-rows" style={{ height: `calc(${items.length} * var(--tessel-control-md))` }}>
            {items.map(
              (item, index) =>
                rendered.has(item) && (
                  <Option
                    key={item.itemKey}
                    id={optionId(id, item)}
                    {...{ item, index }}
                    count={items.length}
                    isActive={item === active}
                  />
                ),
            )}
          </div>
        </div>
      ))}
    </div>
  );
}

interface OptionProps {
  id: string;
  item: MenuItem;
  index: number;
  count: number;
  isActive: boolean;
}

/**
 * The explicit grid row and the position attributes stay right while neighbours aren't mounted:
 * index 39 of 200 is row 40.
 */
function Option({ id, item, index, count, isActive }: OptionProps) {
  return (
    <div
      id={id}
      className="tessel-menu-item"
      style={{ gridRow: index + 1 }}
      role="option"
      aria-posinset={index + 1}
      aria-setsize={count}
      tabIndex={-1}
      aria-selected={item.isSelected ?? false}
      aria-disabled={item.isDisabled}
      data-key={item.itemKey}
      data-highlighted={isActive ? "" : undefined}
      data-disabled={item.isDisabled ? "" : undefined}
      data-testid={item.testId}
      {...item.attributes}
    >
      <MenuRow item={item} isTicked={item.isSelected} />
    </div>
  );
}
