import { overlayLayers } from "@zorvy/core";
import { toastStore } from "@zorvy/design-system/core";
import { searchBarStore } from "@zorvy/editor-shared";
import { createMessages, toCapitals } from "@zorvy/i18n";
import { action, event, Initable, observable, reaction, service } from "@zorvy/signals";
import { countLeading, debounce } from "@zorvy/utils";
import { type CursorLike, displayedTree, headerFooterKindOf, Ordering } from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";
import { fileStore } from "../FileStore.ts";
import { editorSelection } from "../places/EditorSelection.ts";
import { before } from "../places/places.ts";
import { comparePlaces } from "../places/rangeBetween.ts";
import { findOnPages } from "../selection/screen/findOnPages.ts";
import { keepReadingPlace } from "../selection/screen/keepReadingPlace.ts";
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

/** While the user types, the marks follow every key, and the list waits for such a pause. */
const PAUSE_MS = 200;

/** Why a search runs. One that only follows an edit leaves the selection alone. */
export enum SearchScenario {
  Manual = 0,
  AfterReplace = 1,
  AfterEdit = 2,
}

export type Direction = "next" | "prev";

/** What is searched for, and where it stands. The results follow the document while the bar is open. */
export class SearchStore extends Initable {
  @observable.ref accessor searchText = "";
  @observable.ref accessor replaceText = "";
  @observable.ref accessor isSearchCaseSensitive = false;
  /** Nothing between searches. */
  @observable.ref accessor searchScenario: SearchScenario | undefined;
  /** In the order of the text. */
  @observable.ref accessor searchResultList: readonly SearchResult[] = [];
  /** The result that the user is at, or -1. */
  @observable.ref accessor selectedIndex = -1;
  /** A search that the user has asked for begins, or ends. */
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
      // The user has gone on by himself.
      if (this.searchScenario === SearchScenario.Manual) this.searchScenario = SearchScenario.AfterEdit;
      if (!commandManager.isChanging) this.#followSelection();
    });
    reaction(
      () => [searchBarStore.isOpen, displayedTree(), fileStore.document],
      () => {
        // Whoever closes the bar goes on at the match.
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
    // The user is still to be led to a match, also when an edit starts the search anew.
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
   * The first result that begins at a place or behind it, which may be past the end; or the last one before it, going
   * round.
   */
  getTheClosestIndexToCursor(cursor: CursorLike, direction: Direction): number {
    const results = this.searchResultList;
    const passed = countLeading(results, ({ from }) => comparePlaces(from, cursor) === Ordering.LT);
    return direction === "next" ? passed : (passed || results.length) - 1;
  }

  /** Selects the result beside the selected one or the caret. Behind the last comes the first. */
  @action go(direction: Direction): void {
    this.#finishSearching();
    const step = direction === "next" ? 1 : -1;
    this.#select(this.selectedResult ? this.selectedIndex + step : this.#closestToSelection(direction));
  }

  /**
   * Replaces the selected result and goes on to the next. Without one it only goes there: the user hasn't seen it yet.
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
    keepReadingPlace();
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
    this.isSearchCaseSensitive ? this.replaceText : inCaseOf(text, this.replaceText, source.language);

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

  /** For what needs all results, and can't wait for the slices. */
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
        else selectionReveal.scrollToTop(before(holder.firstChild!), (page) => boxOfResult(page, result));
      } else editorSelection.select(range);
    }
    this.selectedIndex = index;
  }
}

export const searchStore = service(SearchStore);

/** A section may have too few pages to show one of its headers. The selection can't stay in that one. */
function isOnPages({ from }: SearchResult): boolean {
  const story = from.node.closestRoot;
  const [kind, { builder }] = [headerFooterKindOf(story), documentView];
  return !kind || builder?.state !== "complete" || builder.pages.some((page) => page[kind]?.node === story);
}

/**
 * A replacement in small letters with the capitals of the match: "two" becomes "Two" in the place of "One", and "TWO"
 * in that of "ONE".
 */
function inCaseOf(match: string, text: string, language?: string): string {
  if (/\p{Lu}/u.test(text)) return text;
  if (/^\P{Ll}*\p{Lu}\P{Ll}*\p{Lu}\P{Ll}*$/u.test(match)) return toCapitals(text, language);
  const beginsWithCapital = /^\P{L}*\p{Lu}/u.test(match);
  return beginsWithCapital ? text.replace(/^[^\p{L}\p{N}]*\p{Ll}/u, (start) => toCapitals(start, language)) : text;
}
