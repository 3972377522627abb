import type { FieldContext } from "./FieldContext.ts";
import type { FieldDiagnostic } from "./FieldDiagnostic.ts";

export interface EvaluationOptions {
  /** Lets a field pass that asks to keep the formatting of its last result; else it is not evaluated. */
  readonly preserveCachedFormatting?: boolean;
}

/** What one evaluation hands down to the nodes of its instruction. */
export interface EvaluationScope {
  readonly context: FieldContext;
  readonly options: EvaluationOptions;
  /** The field whose switches are applied, to be named in what they report. Formulas have no name. */
  readonly instruction?: string;
  readonly report: (diagnostic: FieldDiagnostic) => void;
}
