import { observable, service } from "@zorvy/signals";
import { isEqual, toError } from "@zorvy/utils";

/** What can fail in the tools themselves, and where it happens. */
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
  /** How often it has been reported. */
  readonly count: number;
}

/** Failures of the tools' own machinery, which `DiagnosticsBanner` shows. A plugin's failure is known to the host. */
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

  /**
   * Takes back what was reported with all of these fields, as `{ code }` of what works again. Without any, that is
   * everything.
   */
  clear(fields: Partial<Diagnostic> = {}): void {
    const names = Object.keys(fields) as (keyof Diagnostic)[];
    const others = this.diagnostics.filter((entry) => names.some((name) => entry[name] !== fields[name]));
    if (others.length < this.diagnostics.length) this.diagnostics = others;
  }
}

const keyOf = ({ code, error }: Pick<Diagnostic, "code" | "error">) => [code, error.name, error.message];

export const devtoolsLogger = service(DevtoolsLogger);
