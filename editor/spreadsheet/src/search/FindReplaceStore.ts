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

/** Why a search runs. One that only follows an edit stays at its match. */
export enum SearchScenario {
  Manual = 0,
  Auto = 1,
}

export type SearchArea = "sheet" | "range" | "file";
type Direction = "next" | "prev";

/** After an edit the list waits for such a pause, in milliseconds. */
const PAUSE_MS = 200;
const [MATCH_COLOR, SELECTED_COLOR] = ["#e8900c", "#c22f27"];

/** What is searched for in the cells, and where it stands. The results follow the workbook while the bar is open. */
export class FindReplaceStore extends Initable {
  @observable.ref accessor searchText = "";
  @observable.ref accessor replaceText = "";
  @observable.ref accessor isCaseSensitive = false;
  @observable.ref accessor searchArea: SearchArea = "sheet";
  /** For the area of that name. */
  @observable.ref accessor searchRanges: readonly RangePath[] = [];
  /** Nothing between searches. */
  @observable.ref accessor searchScenario: SearchScenario | undefined;
  /** Sheet by sheet, and on each by rows. */
  @observable.ref accessor searchResultList: readonly SearchMatch[] = [];
  /** The match that the user is at, or -1. */
  @observable.ref accessor selectedResultIndex = -1;
  /** A search that the user has asked for is over. It has taken so many milliseconds. */
  readonly onSearched = event<number>();
  readonly #searchInPause = debounce(() => this.#search(SearchScenario.Auto), PAUSE_MS);
  /** Counts the searches. The last one makes those before it needless. */
  #run = 0;
  /** The workbook has changed since the last one. */
  #isOutdated = false;
  /** Where the search that the user has asked for goes when it is over. */
  #direction: Direction = "next";
  /** What was selected when the bar was last opened. */
  #seenSelections: readonly Range[] | undefined;
  /** What waits for results. */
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
    documentFocus.onEnter(() => document.activeElement?.closest("search") && this.#goOnAtMatch());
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
   * Several selected cells are the area, unless the user has chosen another one since he selected them. All others are
   * chosen anew.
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

  /** Shows the match beside the selected one. Behind the last comes the first. */
  go(direction: Direction): void {
    if (this.searchScenario === SearchScenario.Manual) this.#direction = direction;
    else
      this.#withResults(() => {
        if (!this.selectedResult) this.setResultingSearchNearActiveCell(direction);
        else this.setSelectedResultIndex(this.selectedResultIndex + (direction === "next" ? 1 : -1));
        if (documentFocus.hasFocus) this.#goOnAtMatch();
      });
  }

  /** Selects the first match behind the active cell, or else the last one before it. Its sheet goes round. */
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

  /** -1 selects the last match, and the length of the list the first. The match is shown, on whatever sheet it is. */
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

  /** Replaces the selected match and goes on to the next. */
  replace(): void {
    this.#withResults(() => {
      const at = Math.max(this.selectedResultIndex, 0);
      const match = this.searchResultList[at];
      if (match && this.#replaceIn([match])) this.setSelectedResultIndex(at + 1);
    });
  }

  /** One undo takes all of it back. */
  replaceAll(): void {
    this.#withResults(() => {
      if (this.searchResultList.length) this.#replaceIn(this.searchResultList);
    });
  }

  /**
   * Does what needs the results of the workbook as it is, as soon as they are there. To search for something else, or
   * to close the bar, calls it off.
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

  /** Sheets that aren't shown are left out. */
  #paths(): RangePath[] {
    const { searchArea, searchRanges } = this;
    if (searchArea === "range") return groupPathsBySheet(searchRanges);
    const sheets = searchArea === "sheet" ? [sheetsStore.activeSheetIndex] : [...sheetsStore.sheets.keys()];
    return sheets.filter((sheet) => sheetsStore.canShow(sheet)).map((sheet) => [sheet, ...WHOLE_SHEET]);
  }

  async #search(scenario: SearchScenario): Promise<void> {
    this.#searchInPause.cancel();
    if (!searchBarStore.isOpen) this.#goOnAtMatch();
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

  /** An edit begins the search anew, and the user is still to be led to a match. */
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

  /** The match that is at a place now, or the first behind it. */
  #stayAt(path: RangePath | undefined): void {
    const list = this.searchResultList;
    const before = path ? countLeading(list, (match) => comparePaths(match.path, path) < 0) : 0;
    this.selectedResultIndex = list.length ? before % list.length : -1;
  }

  /** Whoever comes back from the bar to the sheet, or steps through the matches there, types into the one he sees. */
  #goOnAtMatch(): void {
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
