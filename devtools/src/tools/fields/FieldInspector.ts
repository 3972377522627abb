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

/** The maximum number of evaluations that are kept. */
const MAX_RECORDS = 2000;
/** The maximum number of evaluations per field. Each layout evaluates the page number in a header once per page. */
const MAX_RECORDS_PER_FIELD = 50;
/** In characters. The result for a long table of contents can take megabytes. */
const MAX_RESULT_LENGTH = 40_000;
const MAX_SNAPSHOT_LENGTH = 50_000;
const MAX_INSTRUCTION_LENGTH = 5000;
/** The view updates with a delay, as a layout may evaluate hundreds of fields. */
const SHOW_AFTER_MS = 100;

/** One evaluation of a field's instruction. */
export interface FieldRecord {
  readonly id: number;
  /** An ISO date string. */
  readonly time: string;
  readonly status: FieldEvaluation["status"];
  readonly origin: "document" | "sandbox";
  readonly mode?: InstructionEvaluationEvent["source"]["mode"];
  readonly fieldId?: string;
  readonly instruction: string;
  /** A `FieldSnapshot` as JSON. */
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
  /** Replaces a snapshot that is too long. It also contains the beginning of the JSON text. */
  | { readonly truncated: true };

/** Records evaluations of fields, from `start` until the function that it returns is called. */
export class FieldInspector {
  /** The newest comes first. */
  @observable.ref accessor history: readonly FieldRecord[] = [];
  /** The developer's input in the sandbox. */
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

  /** Evaluates an instruction that belongs to no document. It can refer to bookmarks of the open document. */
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

  /** This is called during layout, when observable values must not change. */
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
      instruction: instruction.slice(0, MAX_INSTRUCTION_LENGTH),
      snapshot: takeSnapshot({
        evaluation: { ...evaluation, error: "error" in evaluation ? describeError(evaluation.error) : undefined },
        source: { ...source, instruction },
      }),
    };
    this.#fresh.push(record);
    if (this.#fresh.length > 2 * MAX_RECORDS) this.#fresh = this.#fresh.slice(-MAX_RECORDS);
    return record;
  }

  #show(): void {
    this.#cancelShowing?.();
    this.#cancelShowing = undefined;
    const counts = new Map<string | undefined, number>();
    const isKept = ({ fieldId }: FieldRecord) => {
      const count = counts.get(fieldId) ?? 0;
      counts.set(fieldId, count + 1);
      return count < MAX_RECORDS_PER_FIELD;
    };
    const history = [...this.#fresh.reverse(), ...this.history].filter(isKept).slice(0, MAX_RECORDS);
    runInAction(() => (this.history = history));
    this.#fresh = [];
  }
}

/** Shortens the result first, as it is nearly always the longest part. */
function takeSnapshot(snapshot: Exclude<FieldSnapshot, { truncated: true }>): string {
  const { evaluation, source } = snapshot;
  const result = evaluation.result && JSON.parse(boundedJson(evaluation.result, MAX_RESULT_LENGTH));
  return boundedJson({ evaluation: { ...evaluation, result }, source }, MAX_SNAPSHOT_LENGTH);
}

function describeError(error: unknown): EvaluationData["error"] {
  if (!(error instanceof VError)) return { message: String(error) };
  const { message, additional } = error;
  return { message: fillMessage(message, additional), additional };
}
