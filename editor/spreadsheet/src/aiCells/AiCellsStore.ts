import {
  ArrayValue,
  type ExternalCall,
  type ExternalDetails,
  type ExternalValues,
  FormulaError,
  type Value,
} from "@zorvy/calculation";
import { actionTable } from "@zorvy/editor-shared";
import { AI_FUNCTION, isFormulaText, normalizeFormula, translateFormula } from "@zorvy/formulas";
import { getLocale } from "@zorvy/i18n";
import { type CellPath, containsCell, type RangePath, rangeOf } from "@zorvy/ranges";
import { tableNameAt } from "@zorvy/sheet-operations";
import { action, logger, observable } from "@zorvy/signals";
import { sleep, toError } from "@zorvy/utils";
import {
  argumentTexts,
  type CalculatedWorkbook,
  cellsCallingFunction,
  deleteStaleEntries,
} from "../outside/CalculatedWorkbook.ts";
import type { ExternalValueSource } from "../outside/externalValueProvider.ts";
import { ServerRefusal } from "../outside/ServerRefusal.ts";
import type { AiReply, AiRequester } from "./AiRequester.ts";
import { aiErrorOf, canRetryAiError, isBlockingAiError } from "./aiErrors.ts";
import { notifyOfFailure } from "./aiErrorView.ts";

interface Question {
  readonly prompt: string;
  readonly ranges: string[][][];
}

type Answer =
  | {
      readonly error?: undefined;
      readonly id: string;
      readonly rows: readonly (readonly string[])[];
      /** The value of the formula. */
      readonly value: Value;
    }
  | { readonly error: string };

const POLLING_INTERVAL = 1000;

/**
 * Sends the requests of AI formulas to the AI service, and keeps the responses. A request is sent when its formula has
 * been typed or the user runs it again, never because a file was opened or a cell has changed. Cells with the same
 * request share the response.
 */
export class AiCellsStore implements ExternalValueSource {
  /** Incremented whenever the state that is shown next to AI cells changes. */
  @observable.ref accessor changedAt = 0;
  /** When the request limit resets, in milliseconds since 1970; `undefined` without a limit. */
  @observable.ref accessor limitResetAt: number | undefined;
  /** Whether the service accepts requests, according to its last response. */
  @observable.ref accessor canAsk = true;
  readonly #workbook: CalculatedWorkbook;
  readonly #requester: AiRequester;
  readonly #interval: number;
  /** The request of each cell, with its key in the maps below. */
  readonly #asked = new Map<string, { cell: CellPath; key: string }>();
  /** The requests of the formulas that were calculated last. */
  readonly #questions = new Map<string, Question>();
  readonly #answers = new Map<string, Answer>();
  /** The ids of running requests, by the keys of their questions. */
  readonly #loading = new Map<string, string>();
  /** The cells whose requests are sent after the calculation. */
  readonly #wanted = new Set<string>();
  /** The ids of responses that no cell shows yet. */
  readonly #arrived = new Set<string>();
  #hasOpened = false;
  #isPolling = false;
  #isDestroyed = false;

  constructor(workbook: CalculatedWorkbook, requester: AiRequester, interval = POLLING_INTERVAL) {
    this.#workbook = workbook;
    this.#requester = requester;
    this.#interval = interval;
  }

  valueOf({ cell, values: [prompt, ...ranges] }: ExternalCall): ReturnType<ExternalValues["valueOf"]> {
    const question = { prompt: String(prompt ?? ""), ranges: ranges.map(argumentTexts) };
    const key = JSON.stringify(question);
    const place = cell.join();
    const isNew = this.#hasOpened && this.#workbook.isNew(cell);
    const error = this.#answers.get(key)?.error;
    // A request that failed earlier, or for another cell, may succeed now.
    if (isNew && error !== undefined && canRetryAiError(error) && this.#asked.get(place)?.key !== key)
      this.#answers.delete(key);
    this.#questions.set(key, question);
    this.#asked.set(place, { cell, key });
    const answer = this.#answers.get(key);
    if (answer && answer.error === undefined) return { value: answer.value };
    if (!answer && isNew) this.#wanted.add(place);
    if (this.#loading.has(key) || this.#wanted.has(place)) return { missing: "loading" };
    return { missing: answer?.error ?? "outdated" };
  }

  detailsOf(cell: CellPath, row: number, column: number): ExternalDetails {
    if (row || column) return {};
    const answer = this.#answerOf(cell);
    if (!answer || answer.error !== undefined) {
      return { ai: this.#loading.has(this.#keyOf(cell)) ? "loading" : answer?.error };
    }
    const isMatrix = answer.rows.length > 1 || (answer.rows[0]?.length ?? 0) > 1;
    return { ai: "done", aiUuid: answer.id, ...(isMatrix && { aiSpill: answer.rows }) };
  }

  /** The cells with a running request. */
  get loadingCells(): CellPath[] {
    void this.changedAt;
    return [...this.#asked.values()].flatMap(({ cell, key }) => (this.#loading.has(key) ? [cell] : []));
  }

  /** Whether any of the cells has a running request. */
  isLoadingFor(cells: readonly CellPath[]): boolean {
    void this.changedAt;
    return cells.some((cell) => this.#loading.has(this.#keyOf(cell)));
  }

  /** Whether running any of the cells again may change its result. */
  canAskAgain(cells: readonly CellPath[]): boolean {
    void this.changedAt;
    return cells.some((cell) => canRetryAiError(this.#answerOf(cell)?.error ?? ""));
  }

  /** Sends the user's rating of a response. Rejects if that fails. */
  async rate(id: string, isLiked: boolean): Promise<void> {
    await this.#requester.aiFormulaRate({ id, isLiked });
  }

  /** Sends the requests of the cells again. */
  calculate(cells: readonly CellPath[]): void {
    for (const cell of cells) {
      const key = this.#keyOf(cell);
      if (!this.canAskAgain([cell])) continue;
      const running = this.#loading.get(key);
      if (running) void this.#cancel([running]);
      this.#loading.delete(key);
      this.#answers.delete(key);
      this.#wanted.add(cell.join());
    }
    if (this.#wanted.size) this.#workbook.recalculate(cells);
  }

  /** Cancels the requests of the cells in `ranges`, or all requests. */
  async cancelCalculation(ranges?: readonly RangePath[]): Promise<void> {
    const isMeant = ({ cell: [sheet, row, column] }: { cell: CellPath }) =>
      !ranges || ranges.some((range) => range[0] === sheet && containsCell(rangeOf(range), row, column));
    const keys = new Set([...this.#asked.values()].filter(isMeant).map(({ key }) => key));
    const ids = [...this.#loading].flatMap(([key, id]) => (keys.has(key) ? [id] : []));
    if (!ids.length) return;
    for (const key of keys) if (this.#loading.delete(key)) this.#answers.set(key, { error: "outdated" });
    this.#announce();
    await this.#cancel(ids);
  }

  afterCalculation(): void {
    if (!this.#hasOpened) this.#wanted.clear();
    this.#hasOpened = true;
    if (!this.#asked.size) return;
    const cells = cellsCallingFunction(this.#workbook.model, AI_FUNCTION);
    if (deleteStaleEntries(this.#asked, cells) && cells.length) {
      this.#workbook.recalculate(cells);
      return;
    }
    const keys = new Set([...this.#asked.values()].map(({ key }) => key));
    const gone = [...this.#loading].filter(([key]) => !keys.has(key));
    for (const [key] of gone) this.#loading.delete(key);
    if (gone.length) void this.#cancel(gone.map(([, id]) => id));
    for (const place of this.#wanted) {
      const key = this.#asked.get(place)?.key;
      if (key && !this.#loading.has(key)) void this.#send(key, this.#questions.get(key)!);
    }
    this.#wanted.clear();
    this.#questions.clear();
  }

  /** Counts the new responses that don't fit into the empty cells around their formulas. */
  countBlockedResponses(): void {
    if (!this.#arrived.size) return;
    for (const { cell } of this.#asked.values()) {
      const [sheet, row, column] = cell;
      const { aiUuid = "", errorType = "" } = this.#workbook.model.worksheet[sheet]?.sheetData.cell(row, column) ?? {};
      if (!this.#arrived.delete(aiUuid) || errorType !== "spill-non-empty") continue;
      const use = { caller: "App_action", additionalTallyoValue: errorType } as const;
      actionTable.count("AIFunctionError", "Canvas", use);
    }
  }

  destroy(): void {
    this.#isDestroyed = true;
    this.#loading.clear();
  }

  #keyOf(cell: CellPath): string {
    return this.#asked.get(cell.join())?.key ?? "";
  }

  #answerOf(cell: CellPath): Answer | undefined {
    return this.#answers.get(this.#keyOf(cell));
  }

  async #send(key: string, question: Question): Promise<void> {
    const id = crypto.randomUUID();
    this.#loading.set(key, id);
    this.#touch();
    try {
      const reply = await this.#requester.aiFormulaSend({ id, ...question });
      this.#take(key, reply ?? { id, status: "failed", code: 404 });
      if (this.#loading.size && !this.#isPolling) await this.#poll();
    } catch (thrown) {
      this.#fail(key, id, refusalOf(thrown), toError(thrown));
    }
  }

  async #poll(): Promise<void> {
    this.#isPolling = true;
    try {
      while (this.#loading.size && !this.#isDestroyed) {
        await sleep(this.#interval);
        const waiting = [...this.#loading];
        const replies = (await this.#requester.aiFormulaPoll(waiting.map(([, id]) => id))) ?? [];
        for (const [key, id] of waiting) {
          const reply = replies.find((each) => each.id === id);
          if (reply) this.#take(key, reply);
        }
      }
    } catch (thrown) {
      for (const [key, id] of this.#loading) this.#fail(key, id, refusalOf(thrown), toError(thrown));
    } finally {
      this.#isPolling = false;
    }
  }

  /** Stores a response, unless its request has been cancelled or replaced. */
  @action #take(key: string, reply: AiReply): void {
    if (reply.status === "failed") this.#fail(key, reply.id, aiErrorOf(reply.code));
    if (reply.status !== "done" || this.#loading.get(key) !== reply.id) return;
    this.#loading.delete(key);
    const { id, rows } = reply;
    this.#answers.set(key, { id, rows, value: this.#calculated(key, rows) ?? toValue(rows) });
    this.#arrived.add(id);
    this.canAsk = true;
    this.#announce();
  }

  /**
   * Calculates a response that consists of a single formula, in English or in the user's language, at the cell that has
   * requested it. Returns `undefined` if it isn't a valid formula.
   */
  #calculated(key: string, rows: readonly (readonly string[])[]): Value | undefined {
    const [text = "", ...others] = rows.flat();
    const asking = [...this.#asked.values()].find((asked) => asked.key === key);
    if (!asking || others.length || !isFormulaText(text)) return undefined;
    for (const formula of [text, `=${translateFormula(text.slice(1), getLocale(), "en")}`]) {
      const { value, valid } = normalizeFormula(formula, tableNameAt(this.#workbook, asking.cell));
      const found = valid ? this.#workbook.evaluate(value.slice(1), asking.cell) : undefined;
      // A formula with unknown names is more likely plain text.
      if (found !== undefined && !(found instanceof FormulaError && found.code === "#NAME?")) return found;
    }
    return undefined;
  }

  @action #fail(key: string, id: string, error: string, cause?: Error): void {
    if (this.#loading.get(key) !== id) return;
    if (cause) logger.warn("The AI service can't be reached", "service", { error: cause });
    this.canAsk = !isBlockingAiError(error);
    // If the service refuses all requests, the other running ones have failed as well.
    const keys = this.canAsk ? [key] : [...this.#loading.keys()];
    for (const each of keys) {
      this.#loading.delete(each);
      this.#answers.set(each, { error });
    }
    if (error === "no-free-requests") void this.#readLimits();
    // A cell that keeps its previous response doesn't show the error.
    const kept = [...this.#asked.values()].find(({ cell, key }) => keys.includes(key) && !this.#workbook.isNew(cell));
    if (kept) notifyOfFailure(error, kept.cell);
    this.#announce();
  }

  async #readLimits(): Promise<void> {
    const limits = await this.#requester.aiFormulaLimits().catch(() => undefined);
    this.#setLimit(limits?.resetAt);
  }

  @action #setLimit(resetAt: number | undefined): void {
    this.limitResetAt = resetAt;
  }

  async #cancel(ids: readonly string[]): Promise<void> {
    await this.#requester.aiFormulaCancel(ids).catch((thrown: unknown) => {
      logger.warn("A request to the AI service can't be cancelled", "service", { error: toError(thrown) });
    });
  }

  @action #touch(): void {
    this.changedAt++;
  }

  /**
   * Cells may have moved since their requests were sent, so all AI formulas are recalculated. Those without a new
   * response keep their value.
   */
  #announce(): void {
    this.#touch();
    if (!this.#isDestroyed) this.#workbook.recalculate(cellsCallingFunction(this.#workbook.model, AI_FUNCTION));
  }
}

function refusalOf(thrown: unknown): string {
  return thrown instanceof ServerRefusal ? aiErrorOf(thrown.status) : "offline";
}

function toValue(rows: readonly (readonly string[])[]): ArrayValue | string {
  const width = Math.max(...rows.map(({ length }) => length), 0);
  if (rows.length <= 1 && width <= 1) return rows[0]?.[0] ?? "";
  return ArrayValue.from(rows.length, width, (row, column) => rows[row]![column] ?? "");
}
