import { documentFocus, runInSlices, searchBarStore } from "@zorvy/editor-shared";
import { getLocale } from "@zorvy/i18n";
import {
  groupPathsBySheet,
  MAX_COLUMNS,
  type Range,
  RangeIndex,
  type RangePath,
  rangeOf,
  WHOLE_SHEET,
} from "@zorvy/ranges";
import { replaceInCells, type SearchMatch, searchCells } from "@zorvy/sheet-operations";
import { action, computed, event, Initable, observable, reaction, service } from "@zorvy/signals";
import { countLeading, debounce, runUntilStale } from "@zorvy/utils";
import { commandManager } from "../editing/CommandManager.ts";
import { scrollStore } from "../grid/ScrollStore.ts";
import { sheetScene } from "../grid/SheetScene.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { selectedPaths } from "../selection/selectedPaths.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { ruleFormatsOf } from "./ruleFormats.ts";
import { showReplaceResult } from "./showReplaceResult.ts";

/** The reason for a search. An automatic one, after an edit, keeps the selected match. */
export enum SearchScenario {
  Manual = 0,
  Auto = 1,
}

export type SearchArea = "sheet" | "range" | "file";
type Direction = "next" | "prev";

/** In milliseconds: the delay between an edit and the updated search results. */
const PAUSE_MS = 200;
const [MATCH_COLOR, SELECTED_COLOR] = ["#e8900c", "#c22f27"];

/** The search query for cells, and its results. These are updated with the workbook while the search bar is open. */
export class FindReplaceStore extends Initable {
  @observable.ref accessor searchText = "";
  @observable.ref accessor replaceText = "";
  @observable.ref accessor isCaseSensitive = false;
  @observable.ref accessor searchArea: SearchArea = "sheet";
  /** The ranges for the search area "range". */
  @observable.ref accessor searchRanges: readonly RangePath[] = [];
  /** `undefined` while no search is running. */
  @observable.ref accessor searchScenario: SearchScenario | undefined;
  /** Ordered by sheet, row and column. */
  @observable.ref accessor searchResultList: readonly SearchMatch[] = [];
  /** The index of the selected match, or -1. */
  @observable.ref accessor selectedResultIndex = -1;
  /** Fires when a search by the user has finished, with its duration in milliseconds. */
  readonly onSearched = event<number>();
  readonly #searchInPause = debounce(() => this.#search(SearchScenario.Auto), PAUSE_MS);
  /** Incremented for each search, so that earlier ones stop. */
  #run = 0;
  /** Whether the workbook has changed since the last search. */
  #isOutdated = false;
  /** The direction from the active cell in which the user's search selects its first match. */
  #direction: Direction = "next";
  /** The selection when the search bar was last opened. */
  #seenSelections: readonly Range[] | undefined;
  /** The callbacks that wait for search results. */
  #waiting: (() => void)[] = [];

  override init(): void {
    super.init();
    reaction(
      () => searchBarStore.opening,
      () => this.#beginArea(),
      { fireImmediately: true },
    );
    const query = () => [
      this.searchText,
      this.isCaseSensitive,
      this.searchArea,
      this.searchRanges,
      searchBarStore.isOpen,
    ];
    reaction(query, () => void this.#search(SearchScenario.Manual), { fireImmediately: true });
    reaction(
      () => [commandManager.model, this.searchArea === "sheet" && sheetsStore.activeSheetId],
      () => {
        this.#isOutdated = true;
        this.#searchInPause();
      },
    );
    documentFocus.onEnter(() => document.activeElement?.closest("search") && this.#selectMatchedCell());
    this.onDestroy(() => this.#run++);
    this.onDestroy(this.#searchInPause.cancel);
    sheetScene.addFrames(({ range }) => {
      const selected = this.selectedResult;
      return this.#matchesOnSheet
        .search(range)
        .map((match) => ({ range: rangeOf(match.path), color: match === selected ? SELECTED_COLOR : MATCH_COLOR }));
    });
  }

  /**
   * If several cells are selected, searches within them, unless the user has chosen another area since selecting them.
   * Otherwise searches the whole sheet.
   */
  @action #beginArea(): void {
    const { selections, isOneCellSelected } = selectionStore;
    if (!searchBarStore.isOpen) [this.searchArea, this.#seenSelections] = ["sheet", undefined];
    else if (!isOneCellSelected && selections !== this.#seenSelections) {
      this.searchSelection();
      this.#seenSelections = selections;
    }
  }

  @action searchSelection(): void {
    this.searchRanges = selectedPaths();
    this.searchArea = "range";
  }

  get isSearchInFlight(): boolean {
    return this.searchScenario !== undefined;
  }

  get selectedResult(): SearchMatch | undefined {
    return this.searchResultList[this.selectedResultIndex];
  }

  /** Selects the next or previous match. After the last match comes the first. */
  go(direction: Direction): void {
    if (this.searchScenario === SearchScenario.Manual) this.#direction = direction;
    else
      this.#withResults(() => {
        if (!this.selectedResult) this.setResultingSearchNearActiveCell(direction);
        else this.setSelectedResultIndex(this.selectedResultIndex + (direction === "next" ? 1 : -1));
        if (documentFocus.hasFocus) this.#selectMatchedCell();
      });
  }

  /**
   * Selects the next match on the active sheet after the active cell, or the previous one before it. Continues at the
   * other end of the sheet.
   */
  @action setResultingSearchNearActiveCell(direction: Direction): void {
    const sheet = sheetsStore.activeSheetIndex;
    const list = this.searchResultList;
    const first = countLeading(list, ({ path }) => path[0] < sheet);
    const end = countLeading(list, ({ path }) => path[0] <= sheet);
    const [row, column] = selectionStore.activeCell;
    const active = keyOf([sheet, row, column, row, column]);
    const isBefore = ({ path }: SearchMatch) =>
      path[0] < sheet || (path[0] === sheet && (direction === "next" ? keyOf(path) <= active : keyOf(path) < active));
    const passed = countLeading(list, isBefore);
    if (first === end) this.setSelectedResultIndex(direction === "next" ? first : first - 1);
    else if (direction === "next") this.setSelectedResultIndex(passed < end ? passed : first);
    else this.setSelectedResultIndex(passed > first ? passed - 1 : end - 1);
  }

  /**
   * Selects a match and scrolls to it, also on another sheet. -1 selects the last match, and the length of the list the
   * first.
   */
  @action setSelectedResultIndex(index: number): void {
    const { length } = this.searchResultList;
    this.selectedResultIndex = length ? (index + length) % length : -1;
    this.scrollToSelectedResult();
  }

  @action scrollToSelectedResult(): void {
    if (!this.selectedResult) return;
    const [sheet, row, column] = this.selectedResult.path;
    if (sheet !== sheetsStore.activeSheetIndex) sheetsStore.setActiveSheetByIndex(sheet);
    scrollStore.updateScroll([row, column]);
  }

  /** Replaces the selected match, and selects the next one. */
  replace(): void {
    this.#withResults(() => {
      const at = Math.max(this.selectedResultIndex, 0);
      const match = this.searchResultList[at];
      if (match && this.#replaceIn([match])) this.setSelectedResultIndex(at + 1);
    });
  }

  /** Replaces all matches in one undo step. */
  replaceAll(): void {
    this.#withResults(() => {
      if (this.searchResultList.length) this.#replaceIn(this.searchResultList);
    });
  }

  /**
   * Calls `act` as soon as the results for the current workbook are available. A new query or closing the bar cancels
   * that.
   */
  #withResults(act: () => void): void {
    if (this.isSearchInFlight) this.#waiting.push(act);
    else if (this.#isOutdated) {
      this.#waiting.push(act);
      void this.#search(SearchScenario.Auto);
    } else act();
  }

  #replaceIn(matches: readonly SearchMatch[]): boolean {
    const { searchText: text, replaceText: value, isCaseSensitive } = this;
    const outcome = commandManager.change({ actionName: "replace" }, (context) =>
      replaceInCells(context, matches, { text, value, isCaseSensitive }),
    );
    if (!outcome?.ok) return false;
    const { payload } = outcome;
    if (matches.length > 1 || !payload.countUpdate) showReplaceResult(payload, this.searchArea === "file");
    return payload.countUpdate > 0;
  }

  @computed get #matchesOnSheet(): RangeIndex<SearchMatch> {
    const sheet = sheetsStore.activeSheetIndex;
    const matches = this.searchResultList.filter(({ path }) => path[0] === sheet);
    return new RangeIndex(matches.map((match) => [rangeOf(match.path), match]));
  }

  /** Returns the ranges to search. Hidden sheets are excluded. */
  #paths(): RangePath[] {
    const { searchArea, searchRanges } = this;
    if (searchArea === "range") return groupPathsBySheet(searchRanges);
    const sheets = searchArea === "sheet" ? [sheetsStore.activeSheetIndex] : [...sheetsStore.sheets.keys()];
    return sheets.filter((sheet) => sheetsStore.canShow(sheet)).map((sheet) => [sheet, ...WHOLE_SHEET]);
  }

  async #search(scenario: SearchScenario): Promise<void> {
    this.#searchInPause.cancel();
    if (!searchBarStore.isOpen) this.#selectMatchedCell();
    const run = ++this.#run;
    if (scenario === SearchScenario.Manual) [this.#direction, this.#waiting] = ["next", []];
    if (!this.searchText || !searchBarStore.isOpen) {
      this.completeSearch([]);
      return;
    }
    const start = performance.now();
    this.#begin(scenario);
    const isStale = () => run !== this.#run;
    const { searchText: text, isCaseSensitive } = this;
    const { model } = commandManager;
    const query = { text, isCaseSensitive, paths: this.#paths(), ruleFormatAt: ruleFormatsOf(model) };
    const task = searchCells(model, query, getLocale());
    const found = await runInSlices(runUntilStale(task, isStale));
    if (!found || isStale()) return;
    this.completeSearch(found.sort((one, other) => comparePaths(one.path, other.path)));
    if (scenario === SearchScenario.Manual) this.onSearched.fire(performance.now() - start);
    const waiting = this.#waiting;
    this.#waiting = [];
    for (const act of waiting) this.#withResults(act);
  }

  /** If an edit restarts a search by the user, the search must still select a match. */
  @action #begin(scenario: SearchScenario): void {
    if (this.searchScenario !== SearchScenario.Manual) this.searchScenario = scenario;
  }

  @action completeSearch(results: readonly SearchMatch[]): void {
    const [scenario, selected] = [this.searchScenario, this.selectedResult];
    this.searchResultList = results;
    this.searchScenario = undefined;
    this.#isOutdated = false;
    if (scenario === SearchScenario.Manual) this.setResultingSearchNearActiveCell(this.#direction);
    else this.#stayAt(selected?.path);
  }

  /** Selects the match at a position, or the first one after it. */
  #stayAt(path: RangePath | undefined): void {
    const list = this.searchResultList;
    const before = path ? countLeading(list, (match) => comparePaths(match.path, path) < 0) : 0;
    this.selectedResultIndex = list.length ? before % list.length : -1;
  }

  /** Selects the cell of the match, so that typing on the sheet goes into the cell that the user sees. */
  #selectMatchedCell(): void {
    const { path } = this.selectedResult ?? {};
    if (path?.[0] === sheetsStore.activeSheetIndex) selectionStore.selectCell([path[1], path[2]]);
  }
}

export const findReplaceStore = service(FindReplaceStore);

function keyOf([, row, column]: RangePath): number {
  return row * MAX_COLUMNS + column;
}

function comparePaths(a: RangePath, b: RangePath): number {
  return a[0] - b[0] || keyOf(a) - keyOf(b);
}
