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
import { type CalculatedWorkbook, cellsCalling, dropMissing, textsOf } from "../outside/CalculatedWorkbook.ts";
import type { FollowingAnswers } from "../outside/outsideAnswers.ts";
import { ServerRefusal } from "../outside/ServerRefusal.ts";
import type { AiReply, AiRequester } from "./AiRequester.ts";
import { aiErrorOf, canRetry, isBlocking } from "./aiErrors.ts";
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
      /** What the formula of the cell gives. */
      readonly value: Value;
    }
  | { readonly error: string };

const POLLING_INTERVAL = 1000;

/**
 * Asks the AI service what formulas want to know, and keeps the answers. A question is sent when its formula has been
 * typed, and when the user asks again; never because a file was opened or a cell has changed. Cells that ask the same
 * share the answer.
 */
export class AiCellsStore implements FollowingAnswers {
  /** Grows with whatever shows beside AI cells. */
  @observable.ref accessor changedAt = 0;
  /** When the user may ask again, if there is a limit. */
  @observable.ref accessor limitResetAt: number | undefined;
  /** Whether the service takes requests, as far as is known. */
  @observable.ref accessor canAsk = true;
  readonly #workbook: CalculatedWorkbook;
  readonly #requester: AiRequester;
  readonly #interval: number;
  /** What each cell asks, with the key that the question has in the maps below. */
  readonly #asked = new Map<string, { cell: CellPath; key: string }>();
  /** The questions of the formulas that have been worked out last. */
  readonly #questions = new Map<string, Question>();
  readonly #answers = new Map<string, Answer>();
  /** The ids of requests by their questions. */
  readonly #loading = new Map<string, string>();
  /** The cells whose questions are to be sent once the formulas are worked out. */
  readonly #wanted = new Set<string>();
  /** The ids of answers that no cell shows yet. */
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
    const question = { prompt: String(prompt ?? ""), ranges: ranges.map(textsOf) };
    const key = JSON.stringify(question);
    const place = cell.join();
    const isNew = this.#hasOpened && this.#workbook.isNew(cell);
    const error = this.#answers.get(key)?.error;
    // What the service has refused to another cell, or before, it may answer by now.
    if (isNew && error !== undefined && canRetry(error) && this.#asked.get(place)?.key !== key)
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

  /** The cells to which an answer is on its way. */
  get loadingCells(): CellPath[] {
    void this.changedAt;
    return [...this.#asked.values()].flatMap(({ cell, key }) => (this.#loading.has(key) ? [cell] : []));
  }

  /** Whether an answer is on its way to one of some cells. */
  isLoadingFor(cells: readonly CellPath[]): boolean {
    void this.changedAt;
    return cells.some((cell) => this.#loading.has(this.#keyOf(cell)));
  }

  /** Whether asking for some of these cells may change anything. */
  canAskAgain(cells: readonly CellPath[]): boolean {
    void this.changedAt;
    return cells.some((cell) => canRetry(this.#answerOf(cell)?.error ?? ""));
  }

  /** Tells the service what the user thinks of an answer. Rejects when that fails. */
  async rate(id: string, isLiked: boolean): Promise<void> {
    await this.#requester.aiFormulaRate({ id, isLiked });
  }

  /** Asks anew what some cells want to know. */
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
    if (this.#wanted.size) this.#workbook.demand(cells);
  }

  /** Stops waiting for the answers of cells in some ranges, or for all. */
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
    const cells = cellsCalling(this.#workbook.model, AI_FUNCTION);
    if (dropMissing(this.#asked, cells) && cells.length) {
      this.#workbook.demand(cells);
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

  /** Counts the answers that have come into their cells and would cover others there. */
  countUnplaced(): void {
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

  /** Takes what has come for a question, unless nobody waits for that request any more. */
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
   * What a single answer gives that is a formula, in English or in the user's language, for the cell that has asked.
   */
  #calculated(key: string, rows: readonly (readonly string[])[]): Value | undefined {
    const [text = "", ...others] = rows.flat();
    const asking = [...this.#asked.values()].find((asked) => asked.key === key);
    if (!asking || others.length || !isFormulaText(text)) return undefined;
    for (const formula of [text, `=${translateFormula(text.slice(1), getLocale(), "en")}`]) {
      const { value, valid } = normalizeFormula(formula, tableNameAt(this.#workbook, asking.cell));
      const found = valid ? this.#workbook.evaluate(value.slice(1), asking.cell) : undefined;
      // With names that nobody knows, it is rather a text.
      if (found !== undefined && !(found instanceof FormulaError && found.code === "#NAME?")) return found;
    }
    return undefined;
  }

  @action #fail(key: string, id: string, error: string, cause?: Error): void {
    if (this.#loading.get(key) !== id) return;
    if (cause) logger.warn("The AI service can't be reached", "service", { error: cause });
    this.canAsk = !isBlocking(error);
    // What refuses one question refuses those that wait beside it.
    const keys = this.canAsk ? [key] : [...this.#loading.keys()];
    for (const each of keys) {
      this.#loading.delete(each);
      this.#answers.set(each, { error });
    }
    if (error === "no-free-requests") void this.#readLimits();
    // A cell that keeps its former answer shows nothing of this.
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
   * Cells may have moved since they asked, so all that call the AI are worked out anew: the others just keep what they
   * have.
   */
  #announce(): void {
    this.#touch();
    if (!this.#isDestroyed) this.#workbook.demand(cellsCalling(this.#workbook.model, AI_FUNCTION));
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
