import { pickDefined } from "@zorvy/utils";
import type { SwitchNode } from "./FieldSyntax.ts";

export type FieldDiagnosticCode =
  | "unexpectedTrailingInput"
  | "inapplicableFormattingSwitch"
  | "cachedResultFormatting"
  | "presentationSwitchIgnored"
  | "unsupportedSwitch"
  | "missingSwitchArgument"
  | "unsupportedFormattingArgument"
  | "invalidSwitchArgument"
  | "unexpectedSwitchArgument"
  | "duplicateSwitch"
  | "missingFieldArgument"
  | "invalidFieldArgument"
  | "unsupportedInstruction";

/** Something to tell about an instruction, beside its result. */
export interface FieldDiagnostic {
  readonly code: FieldDiagnosticCode;
  readonly severity: "error" | "warning";
  /** The field's name, where it is known. */
  readonly instruction?: string;
  readonly switchCode?: string;
  readonly argument?: string;
  /** Offsets into the instruction's text. */
  readonly range: { readonly start: number; readonly end: number };
}

export function createSwitchDiagnostic(
  code: FieldDiagnosticCode,
  severity: FieldDiagnostic["severity"],
  node: SwitchNode,
  instruction?: string,
): FieldDiagnostic {
  const range = { start: node.start.offset, end: node.end.offset };
  const named = pickDefined({ instruction, switchCode: node.code, argument: node.argument?.text });
  return { code, severity, ...named, range };
}
