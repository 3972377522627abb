import { SearchForm } from "@zorvy/design-system";
import { apdex, appStore, searchBarStore } from "@zorvy/editor-shared";
import { observer } from "@zorvy/signals/react";
import { useEffect, useLayoutEffect, useRef } from "react";
import { editorSelection } from "../positions/EditorSelection.ts";
import { OBJECT_CHARACTER, PlainText } from "../positions/PlainText.ts";
import { paragraphOf } from "../positions/positions.ts";
import { SearchScenario, searchStore } from "./SearchStore.ts";

/** Maximum length of a selection that is used as the search text. */
const MAX_SELECTION_LENGTH = 100;

export const goToMatch = (direction: "next" | "prev") => searchStore.go(direction);

/** Not loaded lazily, because text typed directly after the shortcut must not go into the document. */
export const SearchBar = observer(() => {
  const { opening } = searchBarStore;
  return opening && <OpenBar opening={opening} />;
});

const OpenBar = observer(({ opening }: { opening: { readonly hasReplace: boolean } }) => {
  const field = useRef<HTMLInputElement>(null);
  useEffect(rateSearches, []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: Each opening begins anew.
  useLayoutEffect(() => {
    const selected = searchStore.selectedResult ? "" : selectedText();
    if (selected) searchStore.search(selected);
    // React would update the field later, after its old text was selected.
    field.current!.value = searchStore.searchText;
    field.current!.focus();
    field.current!.select();
  }, [opening]);

  const replacing = {
    text: searchStore.replaceText,
    onChange: (text: string) => (searchStore.replaceText = text),
    onReplace: () => searchStore.replace(),
    onReplaceAll: () => searchStore.replaceAll(),
  };
  return (
    <SearchForm
      ref={field}
      text={searchStore.searchText}
      isCaseSensitive={searchStore.isSearchCaseSensitive}
      count={searchStore.searchResultList.length}
      index={searchStore.selectedIndex}
      isSearching={searchStore.searchScenario === SearchScenario.Manual}
      replacing={opening.hasReplace && !appStore.isReadonly ? replacing : undefined}
      onChange={(text, isCaseSensitive) => searchStore.search(text, isCaseSensitive)}
      onGo={goToMatch}
      onShowReplace={appStore.isReadonly ? undefined : (hasReplace) => searchBarStore.open({ hasReplace })}
      onClose={() => searchBarStore.close()}
    />
  );
});

function rateSearches(): () => void {
  let start = 0;
  return searchStore.onSearch(({ type }) => {
    if (type === "start") start = performance.now();
    else apdex.report("search.find", performance.now() - start);
  });
}

/** Returns the selected text if it is short and within one line, otherwise an empty string. */
function selectedText(): string {
  const { kind, first } = editorSelection;
  if (kind !== "text" || paragraphOf(first.from) !== paragraphOf(first.to)) return "";
  const source = PlainText.of(paragraphOf(first.from));
  const text = source.text.slice(source.offsetOf(first.from), source.offsetOf(first.to));
  return text.length > MAX_SELECTION_LENGTH || text.includes(OBJECT_CHARACTER) || text.includes("\n") ? "" : text;
}
