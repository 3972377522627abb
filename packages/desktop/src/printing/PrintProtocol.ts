import { ok, type Result } from "@zorvy/utils";
import * as v from "valibot";
import {
  type PrintFailure,
  type PrintFailureCode,
  type PrintResult,
  type PrintStage,
  printFailure,
} from "./PrintFailure.ts";

const length = v.pipe(v.number(), v.finite(), v.gtValue(0));

const helperEvent = v.variant("event", [
  v.object({
    event: v.literal("prepared"),
    pages: v.pipe(v.array(v.object({ width: length, height: length })), v.nonEmpty()),
  }),
  v.object({ event: v.picklist(["dialog-open", "preparing-output", "submitting", "accepted", "cancelled"]) }),
  v.object({ event: v.literal("failed"), code: v.pipe(v.string(), v.regex(/^[a-z][a-z\d-]{0,63}$/)) }),
]);

/** A message of the print helper: one line of JSON on its standard output. */
export type PrintHelperEvent = v.InferOutput<typeof helperEvent>;

const line = v.pipe(v.string(), v.parseJson(), helperEvent);

/** The messages allowed in each stage. "failed" is allowed in all. */
const EXPECTED: Readonly<Record<PrintStage, readonly PrintHelperEvent["event"][]>> = {
  preparing: ["prepared"],
  "opening-dialog": ["dialog-open", "cancelled"],
  "dialog-open": ["preparing-output", "submitting", "cancelled"],
  "preparing-output": ["submitting", "cancelled"],
  submitting: ["accepted", "cancelled"],
};

/** Tracks the messages of a print helper and determines the result of the job. */
export class PrintProtocol {
  #stage: PrintStage = "preparing";
  #ending: PrintResult | undefined;

  get stage(): PrintStage {
    return this.#stage;
  }

  /** Whether the helper has sent its last message. */
  get complete(): boolean {
    return this.#ending !== undefined;
  }

  receive(text: string): Result<undefined, PrintFailure> {
    const parsed = v.safeParse(line, text);
    if (!parsed.success || this.complete) return this.failure("invalid-protocol");
    const { output } = parsed;
    if (output.event === "failed") this.#ending = this.failure("native-failure", output.code);
    else if (!EXPECTED[this.#stage].includes(output.event)) return this.failure("invalid-protocol");
    else if (output.event === "accepted" || output.event === "cancelled") this.#ending = ok(output.event);
    else this.#stage = output.event === "prepared" ? "opening-dialog" : output.event;
    return ok();
  }

  failure(code: PrintFailureCode, nativeCode?: string) {
    return printFailure(code, this.#stage, nativeCode ? { nativeCode } : undefined);
  }

  /** A success only counts if the helper also exited normally. */
  exited(exitCode: number | null): PrintResult {
    const ending = this.#ending;
    return ending && (!ending.ok || exitCode === 0) ? ending : this.failure("helper-crashed");
  }
}
