import { overlayLayers } from "@zorvy/core";
import { toastStore } from "@zorvy/design-system/core";
import { searchBarStore } from "@zorvy/editor-shared";
import { createMessages, toUppercase } from "@zorvy/i18n";
import { action, event, Initable, observable, reaction, service } from "@zorvy/signals";
import { countLeading, debounce } from "@zorvy/utils";
import { type CursorLike, displayedTree, headerFooterKindOf, Ordering } from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";
import { fileStore } from "../FileStore.ts";
import { editorSelection } from "../positions/EditorSelection.ts";
import { cursorBefore } from "../positions/positions.ts";
import { compareCursors } from "../positions/rangeBetween.ts";
import { findOnPages } from "../selection/screen/findOnPages.ts";
import { keepReadingPosition } from "../selection/screen/keepReadingPosition.ts";
import { selectionReveal } from "../selection/screen/SelectionReveal.ts";
import { documentView } from "../view/DocumentView.ts";
import { DocumentSearchController } from "./DocumentSearchController.ts";
import { QuickSearchEngine } from "./QuickSearchEngine.ts";
import { replaceResult, replaceResults } from "./replaceResults.ts";
import type { SearchResult } from "./SearchResult.ts";
import { boxOfResult, searchLayers } from "./searchLayers.ts";

const { t } = createMessages({
  replaced: {
    ru: "Выполнено замен: {count}",
    en: "{count, plural, one {# replacement} other {# replacements}} made",
    tr: "{count} değiştirme yapıldı",
    kk: "Орындалған ауыстырулар: {count}",
  },
  left: {
    ru: "Сноски и надписи пока нельзя редактировать. В них пропущено совпадений: {count}.",
    en: "Notes and text boxes can’t be edited yet. {count, plural, one {# match} other {# matches}} left there.",
    tr: "Notlar ve metin kutuları henüz düzenlenemiyor. Orada {count} eşleşme atlandı.",
    kk: "Түсіндірмелер мен жазу өрістерін әзірге өңдеу мүмкін емес. Оларда қалған сәйкестіктер: {count}.",
  },
});

/**
 * While the user types a search text, the visible highlights are updated immediately, and the list of results after
 * this pause.
 */
const PAUSE_MS = 200;

/** Why a search runs. A search after an edit doesn't change the selection. */
export enum SearchScenario {
  Manual = 0,
  AfterReplace = 1,
  AfterEdit = 2,
}

export type Direction = "next" | "prev";

/** The search text and the results. The results are updated after edits while the search bar is open. */
export class SearchStore extends Initable {
  @observable.ref accessor searchText = "";
  @observable.ref accessor replaceText = "";
  @observable.ref accessor isSearchCaseSensitive = false;
  /** `undefined` while no search is running. */
  @observable.ref accessor searchScenario: SearchScenario | undefined;
  /** In document order. */
  @observable.ref accessor searchResultList: readonly SearchResult[] = [];
  /** The index of the current result, or -1. */
  @observable.ref accessor selectedIndex = -1;
  /** Fires when a search started by the user begins or ends. */
  readonly onSearch = event<{ type: "start" } | { type: "complete"; count: number }>();
  readonly searchController = new DocumentSearchController();
  readonly #searchInPause = debounce(() => this.searchController.startSearching(), PAUSE_MS);
  #isReplacingInProgress = false;

  override init(): void {
    super.init();
    this.searchController.use(new QuickSearchEngine());
    this.listenToCompletingSearch();
    this.searchController.subscribe("partialComplete", (results) => (this.searchResultList = [...results]));
    for (const layer of searchLayers(this)) this.onDestroy(overlayLayers.add(layer));
    commandManager.emitter.subscribe("afterModelChange", ({ options }) =>
      this.executeSearch(SearchScenario.AfterEdit, { isTyping: options?.nature !== undefined }),
    );
    editorSelection.onSet(() => {
      // The user has moved the selection during the search, so the search must not move it to a match.
      if (this.searchScenario === SearchScenario.Manual) this.searchScenario = SearchScenario.AfterEdit;
      if (!commandManager.isChanging) this.#followSelection();
    });
    reaction(
      () => [searchBarStore.isOpen, displayedTree(), fileStore.document],
      () => {
        // Closing the bar during a search selects the first match.
        if (!searchBarStore.isOpen && this.searchScenario === SearchScenario.Manual) this.#finishSearching();
        this.executeSearch(SearchScenario.AfterEdit);
      },
    );
    this.onDestroy(() => this.searchController.stopSearching());
    this.onDestroy(this.#searchInPause.cancel);
  }

  get selectedResult(): SearchResult | undefined {
    return this.searchResultList[this.selectedIndex];
  }

  @action search(text: string, isCaseSensitive = this.isSearchCaseSensitive): void {
    this.searchText = text;
    this.isSearchCaseSensitive = isCaseSensitive;
    this.executeSearch(SearchScenario.Manual);
  }

  @action executeSearch(scenario: SearchScenario, { isTyping = false } = {}): void {
    if (this.#isReplacingInProgress && scenario !== SearchScenario.AfterReplace) return;
    const controller = this.searchController;
    controller.reset();
    this.#searchInPause.cancel();
    this.selectedIndex = -1;
    if (!this.searchText || !searchBarStore.isOpen) {
      this.searchScenario = undefined;
      if (this.searchResultList.length) this.searchResultList = [];
      return;
    }
    // If an edit restarts a search that the user has started, its first match is still selected at the end.
    const isAwaited = this.searchScenario === SearchScenario.Manual;
    if (!isAwaited) this.searchScenario = scenario;
    if (scenario === SearchScenario.Manual) {
      controller.ignoreCase = !this.isSearchCaseSensitive;
      controller.setPattern(this.searchText);
      this.onSearch.fire({ type: "start" });
    }
    if (isTyping && !isAwaited) this.#searchInPause();
    else controller.startSearching();
  }

  listenToCompletingSearch(): () => void {
    return this.searchController.subscribe("complete", (results) => this.#complete(results));
  }

  /**
   * Returns the index of the first result at or after a position, which may be the number of results. For "prev",
   * returns that of the last result before the position, or of the last one of all.
   */
  getTheClosestIndexToCursor(cursor: CursorLike, direction: Direction): number {
    const results = this.searchResultList;
    const passed = countLeading(results, ({ from }) => compareCursors(from, cursor) === Ordering.LT);
    return direction === "next" ? passed : (passed || results.length) - 1;
  }

  /**
   * Selects the next or previous result, starting from the selected one or the caret. After the last result, continues
   * with the first.
   */
  @action go(direction: Direction): void {
    this.#finishSearching();
    const step = direction === "next" ? 1 : -1;
    this.#select(this.selectedResult ? this.selectedIndex + step : this.#closestToSelection(direction));
  }

  /**
   * Replaces the selected result and selects the next one. If no result is selected, only selects the next one, because
   * the user hasn't seen it yet.
   */
  @action replace(): void {
    this.#finishSearching();
    const result = this.selectedResult;
    if (result && !result.holder) {
      this.#replacing(() => replaceResult(result, this.#replacementFor));
      return;
    }
    if (result) toastStore.create({ id: "replaced", feedback: "warning", title: t("left", { count: 1 }) });
    this.go("next");
  }

  @action replaceAll(): void {
    this.#finishSearching();
    const results = this.searchResultList;
    keepReadingPosition();
    const count = results.length ? replaceResults(results, this.#replacementFor) : undefined;
    if (count === undefined) return;
    const left = results.length - count;
    toastStore.create({
      id: "replaced",
      feedback: left ? "warning" : "success",
      title: t("replaced", { count }),
      children: left ? t("left", { count: left }) : undefined,
    });
  }

  readonly #replacementFor = ({ text, source }: SearchResult): string =>
    this.isSearchCaseSensitive ? this.replaceText : adaptCase(text, this.replaceText, source.language);

  #replacing(replace: () => void): void {
    this.#isReplacingInProgress = true;
    try {
      replace();
      this.executeSearch(SearchScenario.AfterReplace);
      this.#finishSearching();
    } finally {
      this.#isReplacingInProgress = false;
    }
  }

  /** Completes the search synchronously, for functions that need all results. */
  #finishSearching(): void {
    this.#searchInPause.cancel();
    if (this.searchScenario !== undefined) this.searchController.searchToEnd();
  }

  @action #complete(results: readonly SearchResult[]): void {
    const scenario = this.searchScenario;
    this.searchResultList = results;
    this.searchScenario = undefined;
    if (scenario === SearchScenario.Manual) this.onSearch.fire({ type: "complete", count: results.length });
    if (scenario === SearchScenario.AfterEdit) this.#followSelection();
    else this.#select(this.#closestToSelection("next"));
  }

  #closestToSelection(direction: Direction): number {
    return this.getTheClosestIndexToCursor(editorSelection.first.from, direction);
  }

  #followSelection(): void {
    const isComparable = this.searchScenario === undefined && editorSelection.kind === "text";
    const index = isComparable ? this.#closestToSelection("next") : -1;
    const isSelected = this.searchResultList[index]?.range.isEqual(editorSelection.first.normalize());
    this.selectedIndex = isSelected ? index : -1;
  }

  #select(wanted: number): void {
    const { length } = this.searchResultList;
    if (!length) return;
    const index = (wanted + length) % length;
    const result = this.searchResultList[index]!;
    const { range, from, holder } = result;
    if (isOnPages(result)) {
      if (holder) {
        editorSelection.setCaret(from);
        if (findOnPages(range.from)) selectionReveal.scrollToTop(range.from);
        else selectionReveal.scrollToTop(cursorBefore(holder.firstChild!), (page) => boxOfResult(page, result));
      } else editorSelection.select(range);
    }
    this.selectedIndex = index;
  }
}

export const searchStore = service(SearchStore);

/** A header isn't displayed if its section has too few pages. Its results can't be selected. */
function isOnPages({ from }: SearchResult): boolean {
  const story = from.node.closestRoot;
  const [kind, { builder }] = [headerFooterKindOf(story), documentView];
  return !kind || builder?.state !== "complete" || builder.pages.some((page) => page[kind]?.node === story);
}

/** Adapts a lowercase replacement to the case of the match: "two" becomes "Two" for "One", and "TWO" for "ONE". */
function adaptCase(match: string, text: string, language?: string): string {
  if (/\p{Lu}/u.test(text)) return text;
  if (/^\P{Ll}*\p{Lu}\P{Ll}*\p{Lu}\P{Ll}*$/u.test(match)) return toUppercase(text, language);
  const beginsWithCapital = /^\P{L}*\p{Lu}/u.test(match);
  return beginsWithCapital ? text.replace(/^[^\p{L}\p{N}]*\p{Ll}/u, (start) => toUppercase(start, language)) : text;
}
