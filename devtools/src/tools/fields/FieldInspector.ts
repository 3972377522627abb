import { observable, runInAction } from "@zorvy/signals";
import { fillMessage, startTimer, VError } from "@zorvy/utils";
import {
  evaluateInstruction,
  type FieldEvaluation,
  type InstructionEvaluationEvent,
  instructionEvaluationEvents,
} from "@zorvy/zizove";
import { boundedJson } from "../../values/boundedJson.ts";
import { type FieldContextOverrides, fieldEvaluationContext } from "./fieldEvaluationContext.ts";

/** How many evaluations are kept. */
const LIMIT = 2000;
/** How many of them may be of one field: each new layout evaluates the page number of a header for every page. */
const MOST_OF_FIELD = 50;
/** In characters. A long table of contents has a result of megabytes. */
const LONGEST_RESULT = 40_000;
const LONGEST_SNAPSHOT = 50_000;
const LONGEST_INSTRUCTION = 5000;
/** A document may evaluate hundreds of fields while it lays out its pages, and goes first. */
const SHOW_AFTER_MS = 100;

/** One evaluation of a field's instruction. */
export interface FieldRecord {
  readonly id: number;
  /** As ISO text. */
  readonly time: string;
  readonly status: FieldEvaluation["status"];
  readonly origin: "document" | "sandbox";
  readonly mode?: InstructionEvaluationEvent["source"]["mode"];
  readonly fieldId?: string;
  readonly instruction: string;
  /** The JSON text of a `FieldSnapshot`. */
  readonly snapshot: string;
}

/** The evaluation as plain data. */
export type EvaluationData = Pick<FieldEvaluation, "status" | "diagnostics" | "ast"> & {
  readonly result?: unknown;
  readonly failureStage?: "parse" | "evaluation";
  readonly reason?: NotEvaluatedReason;
  readonly error?: { readonly message: string; readonly additional?: Readonly<Record<string, unknown>> };
};
export type NotEvaluatedReason = Extract<FieldEvaluation, { reason: unknown }>["reason"];

export type FieldSnapshot =
  | {
      readonly truncated?: undefined;
      readonly evaluation: EvaluationData;
      readonly source: { readonly instruction: string; readonly contextOverrides?: FieldContextOverrides };
    }
  /** Stands for one that is too long, with some of what it held. */
  | { readonly truncated: true };

/** Notes down how fields are evaluated, from `start` until the function that it returns is called. */
export class FieldInspector {
  /** The newest comes first. */
  @observable.ref accessor history: readonly FieldRecord[] = [];
  /** What the developer tries out. */
  @observable.ref accessor sandbox = { instruction: "PAGE \\* roman", context: '{\n  "pageNumber": 4\n}' };
  #fresh: FieldRecord[] = [];
  #cancelShowing: (() => void) | undefined;
  #nextId = 1;

  start(): () => void {
    const listen = ({ instruction, evaluation, source }: InstructionEvaluationEvent) => {
      this.#add(instruction, evaluation, source);
      this.#cancelShowing ??= startTimer(() => this.#show(), SHOW_AFTER_MS);
    };
    instructionEvaluationEvents.add(listen);
    return () => {
      instructionEvaluationEvents.delete(listen);
      this.#cancelShowing?.();
    };
  }

  /** Evaluates an instruction that stands in no document, but may ask for the bookmarks of this one. */
  evaluate(instruction: string, contextOverrides: FieldContextOverrides): FieldRecord {
    const evaluation = evaluateInstruction(instruction, fieldEvaluationContext(undefined, contextOverrides));
    const record = this.#add(instruction, evaluation, { origin: "sandbox", contextOverrides });
    this.#show();
    return record;
  }

  clear(): void {
    this.#fresh = [];
    this.history = [];
  }

  /** It is called while pages are laid out, when nothing observable may change. */
  #add(
    instruction: string,
    evaluation: FieldEvaluation,
    source: Pick<FieldRecord, "origin" | "mode" | "fieldId"> & { contextOverrides?: FieldContextOverrides },
  ): FieldRecord {
    const { origin, mode, fieldId } = source;
    const record: FieldRecord = {
      id: this.#nextId++,
      time: new Date().toISOString(),
      status: evaluation.status,
      origin,
      mode,
      fieldId,
      instruction: instruction.slice(0, LONGEST_INSTRUCTION),
      snapshot: takeSnapshot({
        evaluation: { ...evaluation, error: "error" in evaluation ? describeError(evaluation.error) : undefined },
        source: { ...source, instruction },
      }),
    };
    this.#fresh.push(record);
    if (this.#fresh.length > 2 * LIMIT) this.#fresh = this.#fresh.slice(-LIMIT);
    return record;
  }

  #show(): void {
    this.#cancelShowing?.();
    this.#cancelShowing = undefined;
    const counts = new Map<string | undefined, number>();
    const isKept = ({ fieldId }: FieldRecord) => {
      const count = counts.get(fieldId) ?? 0;
      counts.set(fieldId, count + 1);
      return count < MOST_OF_FIELD;
    };
    const history = [...this.#fresh.reverse(), ...this.history].filter(isKept).slice(0, LIMIT);
    runInAction(() => (this.history = history));
    this.#fresh = [];
  }
}

/** If something is too long, it is nearly always the result; then the rest stays whole. */
function takeSnapshot(snapshot: Exclude<FieldSnapshot, { truncated: true }>): string {
  const { evaluation, source } = snapshot;
  const result = evaluation.result && JSON.parse(boundedJson(evaluation.result, LONGEST_RESULT));
  return boundedJson({ evaluation: { ...evaluation, result }, source }, LONGEST_SNAPSHOT);
}

function describeError(error: unknown): EvaluationData["error"] {
  if (!(error instanceof VError)) return { message: String(error) };
  const { message, additional } = error;
  return { message: fillMessage(message, additional), additional };
}
