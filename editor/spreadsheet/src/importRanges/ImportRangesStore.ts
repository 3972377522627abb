import {
  ArrayValue,
  type ExternalCall,
  type ExternalDetails,
  type ExternalValues,
  FormulaError,
  type Scalar,
} from "@zorvy/calculation";
import { actionTable } from "@zorvy/editor-shared";
import type { CellPath } from "@zorvy/ranges";
import { setCellValues } from "@zorvy/sheet-operations";
import { action, computed, logger, observable } from "@zorvy/signals";
import { toError } from "@zorvy/utils";
import {
  argumentTexts,
  type CalculatedWorkbook,
  cellsCallingFunction,
  deleteStaleEntries,
} from "../outside/CalculatedWorkbook.ts";
import type { CellWithoutValue, ExternalValueSource } from "../outside/externalValueProvider.ts";
import type { ImportedCell, ImportRequester, RangeSnapshot, RangeUpdate } from "./ImportRequester.ts";
import { type ImportRangeError, INVALID_RANGE, RANGE_MISSING } from "./importRangeErrors.ts";
import { isImportRangeReferenceText } from "./isImportRangeReferenceText.ts";

/** The action in the usage statistics for a formula that gets its permanent address. */
const addImportRange = {
  name: "AddImportRange",
  tallyoPath: { Canvas: ["Formulas_and_calc", "Importrange", "Add", "Canvas"] },
};

/** The cell of a formula, and the range that it imports. */
interface Link {
  readonly cell: CellPath;
  /** The permanent address of the other workbook, if it is known. The formula may still contain a temporary one. */
  readonly url: string;
  readonly range: string;
  /** The reason why there is no value. The cell may still show the previous one. */
  readonly missing?: string;
}

/** Another workbook, with the cells that import from it. */
export interface LinkedFile {
  readonly url: string;
  readonly status: SourceFile["status"];
  readonly cells: readonly CellPath[];
}

interface SourceFile {
  status: "checking" | "awaiting-access" | "loaded" | "failed";
  error?: ImportRangeError;
  readonly snapshots: Map<string, RangeSnapshot>;
  /** The previous contents of the ranges. A cell whose number format differs from them has one chosen by the user. */
  readonly former: Map<string, RangeSnapshot>;
  /** The ranges that couldn't be read in the last attempt, while others of the file could. */
  unread: readonly string[];
}

export interface ImportLimits {
  readonly maxFiles: number;
  readonly maxRangesPerFile: number;
  readonly maxCells: number;
}

const LIMITS: ImportLimits = { maxFiles: 50, maxRangesPerFile: 100, maxCells: 500_000 };
const FUNCTION = "IMPORTRANGE";
const OF_TWO_TEXTS = /^IMPORTRANGE\(\s*"(?:[^"]|"")*"\s*,\s*"(?:[^"]|"")*"\s*\)$/i;

/** Imports ranges of other workbooks into cells, and keeps them up to date. */
export class ImportRangesStore implements ExternalValueSource {
  /** Incremented whenever the state of the linked files changes. */
  @observable.ref accessor changedAt = 0;
  readonly #links = new Map<string, Link>();
  readonly #files = new Map<string, SourceFile>();
  /** The permanent addresses of files by their temporary ones. */
  readonly #lasting = new Map<string, string>();
  /** The addresses to check after the calculation. */
  readonly #wanted = new Set<string>();
  /** The cells that were just edited and contain a temporary address. */
  readonly #misnamed = new Set<string>();
  /** The cells that are recalculated because of new data, not because the user has changed them. */
  readonly #demanded = new Set<string>();
  /** Whether the missing values or their reasons have changed since `changedAt` was last incremented. */
  #hasOtherReasons = false;
  #hasOpened = false;
  #isDestroyed = false;

  constructor(
    readonly workbook: CalculatedWorkbook,
    readonly requester: ImportRequester,
    readonly limits = LIMITS,
  ) {}

  get linkedFiles(): readonly LinkedFile[] {
    void this.changedAt;
    const links = [...this.#links.values()];
    return [...this.#files].map(([url, { status }]) => {
      return { url, status, cells: links.filter((link) => link.url === url).map(({ cell }) => cell) };
    });
  }

  linkAt(cell: CellPath): Link | undefined {
    return this.#links.get(cell.join());
  }

  /** The cells whose ranges can't be read. */
  @computed get unreadCells(): readonly (Link & CellWithoutValue)[] {
    void this.changedAt;
    return [...this.#links.values()].flatMap((link) => {
      const { missing = "loading" } = link;
      return missing === "loading" ? [] : [{ ...link, missing }];
    });
  }

  valueOf(call: ExternalCall): ReturnType<ExternalValues["valueOf"]> {
    const answer = this.#answerTo(call);
    const place = call.cell.join();
    const link = this.#links.get(place);
    const missing = "missing" in answer ? answer.missing : undefined;
    if (link && link.missing !== missing) {
      this.#links.set(place, { ...link, missing });
      this.#hasOtherReasons = true;
    }
    return answer;
  }

  #answerTo({ cell, values }: ExternalCall): ReturnType<ExternalValues["valueOf"]> {
    const [given = "", range = ""] = values.map((value) => argumentTexts(value)[0]![0]!.trim());
    const url = this.#lasting.get(given) ?? given;
    if (!isImportRangeReferenceText(range)) {
      this.#links.delete(cell.join());
      return { value: INVALID_RANGE };
    }
    const isChanged = !this.#demanded.delete(cell.join());
    this.#links.set(cell.join(), { ...this.#links.get(cell.join()), cell, url, range });
    if (url !== given && this.workbook.isNew(cell)) this.#misnamed.add(cell.join());
    const file = this.#files.get(url);
    const snapshot = file?.snapshots.get(range);
    if (snapshot?.isRangeMissing) return { value: RANGE_MISSING };
    if (snapshot) return this.#isTooLarge(snapshot) ? { missing: "limit-max-size" } : { value: toValue(snapshot) };
    if (!file && !this.#hasRoomFor(url)) return { missing: "limit-linked-file-exceeded" };
    if (!this.#allowedRangesOf(url).includes(range)) return { missing: "limit-linked-file-ranges-exceeded" };
    if (file?.status === "awaiting-access") return { missing: "no-file-access" };
    if (file?.status === "checking") return { missing: "loading" };
    // Check again when the user enters a formula with this address, even an unchanged one.
    if (file?.status === "failed" && !isChanged) return { missing: file.error ?? "common" };
    if (file?.unread.includes(range) && !isChanged) return { missing: "error-while-fetching" };
    this.#wanted.add(url);
    return { missing: "loading" };
  }

  detailsOf(cell: CellPath, row: number, column: number): ExternalDetails {
    const { url = "", range = "" } = this.#links.get(cell.join()) ?? {};
    const formatIn = (snapshot: RangeSnapshot | undefined) => snapshot?.cells[row]?.[column]?.numFmt;
    const file = this.#files.get(url);
    return {
      importRangeNumFmt: formatIn(file?.snapshots.get(range)) ?? null,
      formerImportRangeNumFmt: formatIn(file?.former.get(range)),
    };
  }

  afterCalculation(): void {
    if (!this.#hasOpened) {
      this.#hasOpened = true;
      const opened = cellsCallingFunction(this.workbook.model, FUNCTION);
      // The recalculation calls this method again.
      if (opened.length) this.#demand(opened);
    }
    if (this.#hasOtherReasons) this.#touch();
    this.#hasOtherReasons = false;
    if (!this.#links.size && !this.#files.size) return;
    const cells = cellsCallingFunction(this.workbook.model, FUNCTION);
    if (deleteStaleEntries(this.#links, cells) && cells.length) {
      this.#demand(cells);
      return;
    }
    for (const url of this.#files.keys()) if (!this.#rangesOf(url).length) this.#forget(url);
    // The current results must be written first.
    if (this.#misnamed.size) queueMicrotask(() => this.#writeAddresses());
    const wanted = [...this.#wanted];
    this.#wanted.clear();
    for (const url of wanted) if (this.#rangesOf(url).length) void this.#process(url);
  }

  destroy(): void {
    this.#isDestroyed = true;
  }

  /** Requests access to the file that a cell imports from, after the user has agreed. */
  async grantAccessAndRecalculate(cell: CellPath): Promise<void> {
    const { url = "" } = this.#links.get(cell.join()) ?? {};
    const file = this.#files.get(url);
    if (file?.status !== "awaiting-access") return;
    const answer = await this.requester.getToken(url).catch(() => undefined);
    if (answer?.isOk) return this.#fetch(url, file);
    const reason = answer?.reason ?? "common";
    logger.warn("[ImportRange] Failed to get token", "service", { additional: { url, error: reason } });
    this.#fail(file, reason);
  }

  /**
   * Fetches the changes in linked files, and checks unreadable ones again. Returns the length of the longest chain of
   * workbooks that the data has passed through.
   */
  async fetchAndApplyUpdates(): Promise<number> {
    await this.#askAgain(this.#files.keys());
    const loaded = [...this.#files].filter(([, { status }]) => status === "loaded");
    if (!loaded.length) return 0;
    const collectedData = loaded.map(([url, { snapshots }]) => ({ url, ranges: [...snapshots.keys()] }));
    const updates = (await this.requester.getUpdates(collectedData).catch(() => undefined)) ?? [];
    if (!updates.length) logger.info("[ImportRange] No updates", "service", { additional: { collectedData } });
    for (const update of updates) this.applyUpdate(update);
    return Math.max(0, ...updates.map(({ recursionIndex = 0 }) => recursionIndex));
  }

  applyUpdate({ url, range, cells, isRangeMissing }: RangeUpdate): void {
    const file = this.#files.get(url);
    const before = file?.snapshots.get(range);
    if (!file || !before) return;
    // Any update of a missing range means that it exists again.
    if (isRangeMissing || before.isRangeMissing || cells.length) {
      const rows = before.cells.map((row) => [...row]);
      for (const { row, col, value, cellType, numFmt } of isRangeMissing ? [] : cells) {
        // A defined name can refer to more rows than before, and a missing range has none.
        while (rows.length <= row) rows.push([]);
        rows[row]![col] = { value, valueType: cellType, ...(numFmt && { numFmt }) };
      }
      this.#remember(file, range, { cells: rows, ...(isRangeMissing && { isRangeMissing }) });
    }
    const isMeant = (link: Link) => link.url === url && link.range === range;
    const updatedPaths = [...this.#links].flatMap(([place, link]) => (isMeant(link) ? [place] : []));
    logger.info("[ImportRange] Applied update", "service", { additional: { url, range, updatedPaths } });
    this.#announce();
  }

  /** Reads linked files again. Returns the addresses of those that could be read before but can't be now. */
  async forceUpdate(urls: readonly string[] = [...this.#files.keys()]): Promise<Set<string>> {
    await this.#askAgain(urls);
    const failed = new Set<string>();
    for (const url of urls) {
      const file = this.#files.get(url);
      if (file?.status !== "loaded") {
        logger.warn("[ImportRange] Can not force update not loaded file", "service", { additional: { url } });
      } else if (!(await this.#download(url, file, this.#allowedRangesOf(url)))) failed.add(url);
    }
    this.#announce();
    return failed;
  }

  async #askAgain(urls: Iterable<string>): Promise<void> {
    const unread = [...urls].filter((url) => {
      const file = this.#files.get(url);
      return file?.status === "failed" || file?.unread.length;
    });
    await Promise.all(unread.map((url) => this.#process(url)));
  }

  #isTooLarge({ cells }: RangeSnapshot): boolean {
    return cells.length * widthOf(cells) > this.limits.maxCells;
  }

  #hasRoomFor(url: string): boolean {
    const coming = [...this.#wanted].filter((wanted) => !this.#files.has(wanted));
    return coming.includes(url) || this.#files.size + coming.length < this.limits.maxFiles;
  }

  #rangesOf(url: string): string[] {
    return [...new Set([...this.#links.values()].filter((link) => link.url === url).map(({ range }) => range))];
  }

  /** Returns the ranges to import from a file, up to the limit. Those that are already imported come first. */
  #allowedRangesOf(url: string): string[] {
    const known = this.#files.get(url)?.snapshots;
    const ranges = this.#rangesOf(url);
    if (ranges.length <= this.limits.maxRangesPerFile) return ranges;
    const inOrder = [...ranges.filter((range) => known?.has(range)), ...ranges.filter((range) => !known?.has(range))];
    return inOrder.slice(0, this.limits.maxRangesPerFile);
  }

  /** Checks whether a file can be read, and reads it. */
  async #process(url: string): Promise<void> {
    const known = this.#files.get(url);
    if (known?.status === "checking") return;
    if (known?.status === "loaded") return this.#fetch(url, known);
    const asked: SourceFile = known ?? { status: "checking", snapshots: new Map(), former: new Map(), unread: [] };
    asked.status = "checking";
    this.#files.set(url, asked);
    const answer = await this.requester.rangeStatus(url).catch((thrown: unknown) => {
      const additional = { url, range: this.#rangesOf(url) };
      logger.warn("[ImportRange] Failed to process import range", "service", { error: toError(thrown), additional });
      return undefined;
    });
    if (this.#isDestroyed || this.#files.get(url) !== asked) return;
    if (!answer || answer.status === "failed") return this.#fail(asked, answer?.error ?? "error-while-fetching");
    const lasting = answer.url ?? url;
    const file = lasting === url ? asked : this.#rename(url, lasting, asked);
    // Another formula has already imported the file. Recalculating all cells requests the ranges that are still
    // missing.
    if (file !== asked && (file.status === "loaded" || file.status === "checking")) return this.#announce();
    if (answer.status === "available") return this.#fetch(lasting, file);
    file.status = "awaiting-access";
    this.#announce();
  }

  async #fetch(url: string, file: SourceFile): Promise<void> {
    file.status = "checking";
    const missing = this.#allowedRangesOf(url).filter((range) => !file.snapshots.has(range));
    const isRead = await this.#download(url, file, missing);
    if (!isRead && !file.snapshots.size) return this.#fail(file, "error-while-fetching");
    file.unread = missing.filter((range) => !file.snapshots.has(range));
    file.status = "loaded";
    this.#announce();
  }

  /** Downloads ranges. Returns whether all of them could be read; those that could are stored in any case. */
  async #download(url: string, file: SourceFile, ranges: readonly string[]): Promise<boolean> {
    const snapshots = await this.requester.downloadRanges({ url, ranges }).catch(() => undefined);
    if (!snapshots && ranges.length > 1) {
      // A single invalid range can make the whole request fail, so each is requested separately.
      const areRead = await Promise.all(ranges.map((range) => this.#download(url, file, [range])));
      return areRead.every(Boolean);
    }
    for (const range of snapshots ? ranges : []) {
      this.#remember(file, range, snapshots![range] ?? { cells: [], isRangeMissing: true });
    }
    return snapshots !== undefined;
  }

  #remember(file: SourceFile, range: string, snapshot: RangeSnapshot): void {
    const before = file.snapshots.get(range);
    if (before) file.former.set(range, before);
    file.snapshots.set(range, snapshot);
  }

  /**
   * Continues with the permanent address of a file. Returns the file at that address, which may already have been
   * imported.
   */
  #rename(url: string, lasting: string, file: SourceFile): SourceFile {
    for (const [place, link] of this.#links) {
      if (link.url !== url) continue;
      this.#links.set(place, { ...link, url: lasting });
      this.#misnamed.add(place);
    }
    for (const [given, known] of this.#lasting) if (known === url) this.#lasting.set(given, lasting);
    this.#lasting.set(url, lasting);
    this.#files.delete(url);
    const known = this.#files.get(lasting);
    if (!known) this.#files.set(lasting, file);
    this.#writeAddresses();
    return known ?? file;
  }

  /**
   * Writes permanent addresses into formulas, in the same undo step as the edit. Formulas that read their address from
   * elsewhere stay unchanged.
   */
  #writeAddresses(): void {
    const links = [...this.#misnamed].flatMap((place) => this.#links.get(place) ?? []);
    this.#misnamed.clear();
    const written = links.filter(({ cell }) => this.#hasWrittenAddress(cell));
    if (this.#isDestroyed || !written.length) return;
    const quote = (text: string) => `"${text.replaceAll('"', '""')}"`;
    const entries = written.map(({ cell, url, range }) => ({
      path: cell,
      value: { formula: `=${FUNCTION}(${quote(url)}, ${quote(range)})` },
    }));
    this.workbook.appendToLastStep((context) => setCellValues(context, entries));
    const countBefore = this.#links.size - written.length;
    for (const at of written.keys()) {
      const additionalTallyoValue = JSON.stringify({ totalCount: countBefore + at + 1 });
      actionTable.count(addImportRange, "Canvas", { caller: "App_action", additionalTallyoValue });
    }
  }

  #hasWrittenAddress([sheet, row, column]: CellPath): boolean {
    const formula = this.workbook.model.worksheet[sheet]?.sheetData.cell(row, column)?.f?.v_ ?? "";
    return OF_TWO_TEXTS.test(formula);
  }

  #forget(url: string): void {
    this.#files.delete(url);
    // Removes the temporary addresses of the file as well.
    for (const [given, lasting] of this.#lasting) if (lasting === url) this.#lasting.delete(given);
    this.#touch();
    this.requester.removeFile(url).catch((thrown: unknown) => {
      logger.warn("A linked file can't be removed", "service", { error: toError(thrown) });
    });
  }

  #fail(file: SourceFile, error: ImportRangeError): void {
    file.status = "failed";
    file.error = error;
    this.#announce();
  }

  @action #touch(): void {
    this.changedAt++;
  }

  #announce(): void {
    this.#touch();
    if (!this.#isDestroyed) this.#demand(cellsCallingFunction(this.workbook.model, FUNCTION));
  }

  #demand(cells: readonly CellPath[]): void {
    for (const cell of cells) this.#demanded.add(cell.join());
    this.workbook.recalculate(cells);
  }
}

function toValue({ cells }: RangeSnapshot): ArrayValue {
  return ArrayValue.from(Math.max(1, cells.length), Math.max(1, widthOf(cells)), (row, column) =>
    toScalar(cells[row]?.[column]),
  );
}

function widthOf(cells: RangeSnapshot["cells"]): number {
  return cells.reduce((width, { length }) => Math.max(width, length), 0);
}

/** An empty cell becomes an empty string, because a formula can't return an empty cell. */
function toScalar({ value, valueType }: ImportedCell = {}): Scalar {
  if (value === undefined || value === null) return "";
  if (valueType === "b") return value === "1";
  if (valueType === "e") return FormulaError.parse(value);
  return valueType === "str" ? value : Number(value);
}
