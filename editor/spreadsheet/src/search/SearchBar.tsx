/*
 * Connects the search form to the find store in both directions. Edits in the form are written to
 * the store, and the store's text, matches and progress come back as props through `observer`.
 * `searchBarStore.opening` decides whether the form is mounted and whether it may show the replace
 * fields. Replacing also needs a document that isn't read-only.
 */
import { SearchForm, Select } from "@zorvy/design-system";
import { actionTable, apdex, appStore, searchBarStore } from "@zorvy/editor-shared";
import { observer } from "@zorvy/signals/react";
import { useEffect, useLayoutEffect, useRef } from "react";
import { RangeField } from "../fields/RangeField.tsx";
import { type SearchArea, findReplaceStore as store } from "./FindReplaceStore.ts";
import { t } from "./messages.ts";

/** The names of the search areas in the usage statistics. */
const AREA_NAMES: Readonly<Record<SearchArea, string>> = {
  sheet: "FindReplaceTypeSearchSheet",
  range: "FindReplaceTypeSearchRange",
  file: "FindReplaceTypeSearchFile",
};

export const goToMatch = (direction: "next" | "prev") => store.go(direction);

/**
 * Mounted before the search is opened, and empty until then, so that it opens without delay: text that is typed right
 * after the shortcut must not go into a cell.
 */
export const SearchBar = observer(() => {
  // Closing makes `opening` falsy, which unmounts `OpenBar` and so runs the cleanup of its
  // effects.
  const { opening } = searchBarStore;
  return opening && <OpenBar opening={opening} />;
});

/**
 * The focus effect compares `opening` by identity, so opening again while the bar is shown focuses
 * the field only if a new object is passed.
 */
const OpenBar = observer(({ opening }: { opening: { readonly hasReplace: boolean } }) => {
  const field = useRef<HTMLInputElement>(null);
  useEffect(() => store.onSearched((duration) => apdex.report("search.find", duration)), []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: Each opening begins anew.
  useLayoutEffect(() => {
    // A layout effect runs before the browser paints, so the next keys already reach the field.
    // Selecting the old text lets typing replace it.
    field.current!.focus();
    field.current!.select();
  }, [opening]);

  const replacing = {
    text: store.replaceText,
    onChange: (text: string) => (store.replaceText = text),
    onReplace() {
      actionTable.count("FindReplaceSingle", "Popup");
      store.replace();
    },
    onReplaceAll() {
      actionTable.count("FindReplaceAll", "Popup");
      store.replaceAll();
    },
  };
  return (
    <SearchForm
      ref={field}
      text={store.searchText}
      isCaseSensitive={store.isCaseSensitive}
      count={store.searchResultList.length}
      index={store.selectedResultIndex}
      isSearching={store.isSearchInFlight}
      replacing={opening.hasReplace && !appStore.isReadonly ? replacing : undefined}
      onChange={(text, isCaseSensitive) => {
        // The form reports text and case together. The comparison must come before the assignments
        // below, or a switched case would never be counted.
        if (isCaseSensitive !== store.isCaseSensitive) actionTable.count("FindReplaceCaseSensitive", "Popup");
        store.searchText = text;
        store.isCaseSensitive = isCaseSensitive;
      }}
      onGo={goToMatch}
      onShowReplace={appStore.isReadonly ? undefined : (hasReplace) => searchBarStore.open({ hasReplace })}
      onClose={() => searchBarStore.close()}
    >
      <Select<SearchArea>
        label={t("select_search_area_label")}
        isLabelHidden
        testId="select-search-area-dropdown-menu"
        width={160}
        popupWidth={280}
        items={(["sheet", "range", "file"] as const).map((itemKey) => ({ itemKey, label: t(itemKey) }))}
        selectedKey={store.searchArea}
        onChange={(area) => {
          // A range search also needs cells to search in, so it starts through `searchSelection`
          // instead of only setting the area.
          actionTable.count(AREA_NAMES[area], "Popup");
          if (area === "range") store.searchSelection();
          else store.searchArea = area;
        }}
      />
      {store.searchArea === "range" && (
        <RangeField
          label={t("area_input_label")}
          isLabelHidden
          testId="search-range"
          width={120}
          value={store.searchRanges}
          onChange={(paths) => (store.searchRanges = paths)}
        />
      )}
    </SearchForm>
  );
});
