/*
 * Lets the user sort by a column or filter it by values, a condition or colours. The column is
 * read from the model once on opening and again whenever the `filter` object changes; edits stay
 * in local state until the form is submitted. Submitting turns the tab that was changed last into
 * one condition for `filterColumn`. Sorting, resetting and choosing a colour skip that step and
 * act at once, closing the pop-up.
 */
import { Button, Tabs } from "@zorvy/design-system";
import { layerStack } from "@zorvy/design-system/core";
import { actionTable } from "@zorvy/editor-shared";
import {
  type FilterColumnModel,
  findSortArea,
  readFilterColumn,
  type SheetFilter,
  type SortOrder,
} from "@zorvy/sheet-operations";
import { type FormEvent, useEffect, useState } from "react";
import { flushSync } from "react-dom";
import { commandManager } from "../editing/CommandManager.ts";
import { sheetContext } from "../editing/PageSheetContext.ts";
import { t as sortingText } from "../sorting/messages.ts";
import { sortWithConfirmation } from "../sorting/sortActions.ts";
import { type ConditionDraft, type ConditionError, conditionToDraft, draftToCondition } from "./conditionDraft.ts";
import { FilterColors } from "./FilterColors.tsx";
import { FilterCondition } from "./FilterCondition.tsx";
import { FilterValues, searchValues } from "./FilterValues.tsx";
import { filterColumn } from "./filterActions.ts";
import { t } from "./messages.ts";
import "./FilterPopup.css";

interface Props {
  filter: SheetFilter;
  /** Relative to the first column of the filter. */
  column: number;
  close(): void;
}

type Tab = "values" | "condition" | "colors";

/**
 * The filter options of a column. Only the tab that was changed last applies: the list of values, the condition or the
 * colours.
 */
export function FilterPopup({ filter, column, close }: Props) {
  useEffect(() => layerStack.requireSelection(), []);
  const read = () => readFilterColumn(commandManager.model, sheetContext, filter.place, column);
  // `read` is passed as a function, so React calls it only for the first render.
  const [choices, setChoices] = useState(read);
  const [seenFilter, setSeenFilter] = useState(filter);
  const [sought, setSought] = useState("");
  const [draft, setDraft] = useState(() => conditionToDraft(choices, commandManager.model));
  // Holds the displayed texts of the ticked values. It may keep texts that have since disappeared
  // from the column, which is why `submit` checks it against the current choices.
  const [chosen, setChosen] = useState(
    () => new Set(choices.values.filter(({ isChosen }) => isChosen).map(({ text }) => text)),
  );
  // Undefined until something is edited, so looking through the tabs changes nothing. It is
  // separate from `tab`, because the visible tab needn't be the edited one.
  const [changed, setChanged] = useState<Tab>();
  const [tab, setTab] = useState<Tab>(draft.key ? "condition" : "values");
  const [fault, setFault] = useState<{ field: 0 | 1; fault: ConditionError }>();
  // Another user may change the cells while the pop-up is open. New values are checked if they match the filter and the
  // search.
  if (filter !== seenFilter) {
    const known = new Set(choices.values.map(({ text }) => text));
    const next = read();
    const added = next.values.filter(({ text, isChosen }) => isChosen && !known.has(text));
    setSeenFilter(filter);
    setChoices(next);
    setChosen(new Set([...chosen, ...searchValues(added, sought).map(({ text }) => text)]));
  }
  const hasColors = choices.fillColors.length + choices.fontColors.length > 0;

  const finish = (change: () => void) => {
    close();
    change();
  };
  // The condition replaces the previous one of this column, so an empty object removes the filter
  // from it.
  const apply = (condition: Omit<FilterColumnModel, "column">) =>
    finish(() => filterColumn(filter, { column, ...condition }));
  const sortBy = (order: SortOrder) => {
    const [top, left] = filter.range;
    const header = [filter.place.sheet, top, left + column] as const;
    // The area is searched from the header cell, given as a range of one cell. `column` is
    // relative, so both the search and the sort need `left + column`: with a filter from column 2,
    // offset 1 is sheet column 3.
    const found = findSortArea(commandManager.model, [...header, top, left + column], header);
    // Orders by colour have no `descending`, and aren't counted here.
    if ("descending" in order) actionTable.count(order.descending ? "SortDesc" : "SortAsc", "Popup");
    // Without a sortable area the pop-up just closes.
    finish(() => found && sortWithConfirmation({ ...found, column: left + column, order }));
  };
  const submit = (event: FormEvent<HTMLFormElement>) => {
    const form = event.currentTarget;
    event.preventDefault();
    if (!changed) return close();
    if (changed === "values") {
      const ticked = choices.values.filter(({ text }) => chosen.has(text)).map(({ text }) => text);
      // Ticking every value means no filter, so it is stored as an empty condition instead of a
      // list of all texts.
      return apply(ticked.length === choices.values.length ? {} : { matchFilter: { textValues: new Set(ticked) } });
    }
    const condition = draftToCondition(draft, commandManager.model, sheetContext.now());
    if (condition.ok) return apply(condition.payload);
    // The user may have moved to another tab after editing the condition. `flushSync` renders the
    // condition tab with its error immediately; without it, the query below would run before the
    // invalid field exists.
    flushSync(() => {
      setTab("condition");
      setFault(condition.error);
    });
    form.querySelector<HTMLElement>("[aria-invalid=true]")?.focus();
  };

  // Applying is disabled when the values were changed last and none is ticked. Resetting needs a
  // column that is filtered already.
  return (
    <form className="zrv-filter" onSubmit={submit}>
      <div className="zrv-filter-sorting">
        <Button view="flat" iconLeft="sortAscending" testId="sort_asc" onClick={() => sortBy({ descending: false })}>
          {sortingText("sort_asc")}
        </Button>
        <Button view="flat" iconLeft="sortDescending" testId="sort_desc" onClick={() => sortBy({ descending: true })}>
          {sortingText("sort_desc")}
        </Button>
      </div>
      <Tabs<Tab>
        label={t("sort_and_filter")}
        items={(["values", "condition", ...(hasColors ? ["colors" as const] : [])] as const).map((itemKey) => ({
          itemKey,
          label: t(itemKey),
          testId: `filter-${itemKey}`,
        }))}
        selectedKey={tab}
        onChange={setTab}
      >
        {tab === "values" && (
          <FilterValues
            values={choices.values}
            chosen={chosen}
            sought={sought}
            onSearch={setSought}
            onChange={(next) => {
              // Typing in the search field doesn't come through here, so a search alone doesn't
              // count as a change.
              setChosen(next);
              setChanged("values");
            }}
          />
        )}
        {tab === "condition" && (
          <FilterCondition
            choices={choices}
            draft={draft}
            fault={fault}
            onChange={(next: ConditionDraft) => {
              setDraft(next);
              // The error belongs to the text that was submitted, so it disappears on the next
              // edit and the condition is checked again on submitting.
              setFault(undefined);
              setChanged("condition");
            }}
          />
        )}
        {tab === "colors" && (
          <FilterColors choices={choices} onFilter={(colorFilter) => apply({ colorFilter })} onSort={sortBy} />
        )}
      </Tabs>
      <div className="zrv-filter-buttons">
        <Button testId="filter-reset" isDisabled={!filter.filtered.has(column)} onClick={() => apply({})}>
          {t("reset")}
        </Button>
        <Button type="submit" view="brand" testId="filter-apply" isDisabled={changed === "values" && !chosen.size}>
          {t("apply")}
        </Button>
      </div>
    </form>
  );
}
