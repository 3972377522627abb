import { observable, service } from "@zorvy/signals";
import { isEqual, toError } from "@zorvy/utils";

/** The errors that the developer tools themselves can report, and the stage in which each occurs. */
const STAGES = {
  "load-failed": "bootstrap/load",
  "dispose-failed": "lifecycle/dispose",
  "enabled-state-load-failed": "transport/load-enabled-state",
  "enabled-state-apply-failed": "transport/apply-enabled-state",
} as const;

export type DiagnosticCode = keyof typeof STAGES;

export interface Diagnostic {
  readonly code: DiagnosticCode;
  readonly stage: string;
  readonly error: Error;
  /** The number of times that it was reported. */
  readonly count: number;
}

/**
 * Collects errors of the developer tools themselves, which `DiagnosticsBanner` shows. Errors of plugins are kept by
 * `DevtoolsHost`.
 */
export class DevtoolsLogger {
  @observable.ref accessor diagnostics: readonly Diagnostic[] = [];

  report(code: DiagnosticCode, reason: unknown): void {
    const stage = STAGES[code];
    const error = toError(reason);
    console.error(`[devtools][error][${stage}][${code}]`, reason);
    const isSame = (known: Diagnostic) => isEqual(keyOf(known), keyOf({ code, error }));
    const known = this.diagnostics.find(isSame);
    if (known)
      this.diagnostics = this.diagnostics.map((entry) =>
        entry === known ? { ...known, error, count: known.count + 1 } : entry,
      );
    else this.diagnostics = [...this.diagnostics, { code, stage, error, count: 1 }];
  }

  /** Removes the diagnostics whose fields equal all of the given ones. Without an argument, removes all. */
  clear(fields: Partial<Diagnostic> = {}): void {
    const names = Object.keys(fields) as (keyof Diagnostic)[];
    const others = this.diagnostics.filter((entry) => names.some((name) => entry[name] !== fields[name]));
    if (others.length < this.diagnostics.length) this.diagnostics = others;
  }
}

const keyOf = ({ code, error }: Pick<Diagnostic, "code" | "error">) => [code, error.name, error.message];

export const devtoolsLogger = service(DevtoolsLogger);
