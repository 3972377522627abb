/*
 * Shows a search field, a check box for all found values and a virtual list with a check box for
 * each of them. The component holds neither the search text nor the checked set: both come in as
 * props, and changes go out through `onSearch` and `onChange`, the latter with a new set of texts.
 * Field and list use the same `searchValues`, so after a search the checked values are the ones
 * that the list shows.
 */
import { Checkbox, Icon, TextField, VirtualList } from "@zorvy/design-system";
import { createTextFinder } from "@zorvy/i18n";
import type { FilterValue } from "@zorvy/sheet-operations";
import { useMemo, useState } from "react";
import { t } from "./messages.ts";

interface Props {
  values: readonly FilterValue[];
  /** The text of the checked values. */
  chosen: ReadonlySet<string>;
  sought: string;
  onSearch(text: string): void;
  onChange(chosen: Set<string>): void;
}

const [ROW_HEIGHT, MAX_VISIBLE_ROWS] = [24, 9];

/** The values of a column with check boxes. A search checks the values that it finds. */
export function FilterValues({ values, chosen, sought, onSearch, onChange }: Props) {
  // The height stays fixed, so that values added by another user don't move the buttons below.
  const [height] = useState(ROW_HEIGHT * Math.min(values.length, MAX_VISIBLE_ROWS));
  const found = useMemo(() => searchValues(values, sought), [values, sought]);
  // Counts checked values among the found ones alone. With 5 found and 2 of them checked, the box
  // is mixed, whatever is checked outside the search.
  const count = found.filter(({ text }) => chosen.has(text)).length;
  const choose = (changed: readonly FilterValue[], isChosen: boolean) => {
    // Starts from a copy, as the parent owns `chosen`. Values outside `changed` keep their state,
    // so the box for all doesn't touch those that the search hides.
    const next = new Set(chosen);
    for (const { text } of changed) isChosen ? next.add(text) : next.delete(text);
    onChange(next);
  };
  return (
    <>
      <TextField
        label={t("search")}
        isLabelHidden
        placeholder={t("search")}
        testId="filter-search"
        startSlot={<Icon name="search" />}
        value={sought}
        onChange={(text) => {
          onSearch(text);
          // Emptying the field goes back to the values marked `isChosen`, not to the boxes as they
          // were before the search.
          const next = text.trim() ? searchValues(values, text) : values.filter(({ isChosen }) => isChosen);
          onChange(new Set(next.map((value) => value.text)));
        }}
      />
      {found.length > 0 ? (
        <Checkbox
          label={t("select_all", { count: found.length })}
          testId="filter-select-all"
          isSelected={count === found.length}
          isMixed={count > 0 && count < found.length}
          onChange={(isChosen) => choose(found, isChosen)}
        />
      ) : (
        <output>{t("nothing_found")}</output>
      )}
      <div className="zrv-filter-list" style={{ height }}>
        <VirtualList label={t("values")} items={found} keyOf={({ text }) => text} usualHeight={ROW_HEIGHT} gap={0}>
          {(value) => (
            <Checkbox
              label={
                <>
                  <span className="tessel-line">{value.label || t(value.isPicture ? "picture" : "blank")}</span>
                  <span className="zrv-filter-count">{value.count}</span>
                </>
              }
              isSelected={chosen.has(value.text)}
              onChange={(isChosen) => choose([value], isChosen)}
            />
          )}
        </VirtualList>
      </div>
    </>
  );
}

/** Returns the values whose label contains the text. */
export function searchValues(values: readonly FilterValue[], sought: string): readonly FilterValue[] {
  const find = createTextFinder(sought.trim());
  return values.filter(({ label }) => find(label) >= 0);
}
