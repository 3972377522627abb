/*
 * Describes problems found in an instruction and builds the messages about switches, taking the
 * code and argument from the syntax node and reducing its positions to plain offsets.
 */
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

/** An error or warning about an instruction. */
export interface FieldDiagnostic {
  readonly code: FieldDiagnosticCode;
  readonly severity: "error" | "warning";
  /** The name of the field, if known. */
  readonly instruction?: string;
  readonly switchCode?: string;
  readonly argument?: string;
  /** Offsets in the text of the instruction. */
  readonly range: { readonly start: number; readonly end: number };
}

export function createSwitchDiagnostic(
  code: FieldDiagnosticCode,
  severity: FieldDiagnostic["severity"],
  node: SwitchNode,
  instruction?: string,
): FieldDiagnostic {
  // The range runs from the backslash to the end of the argument, or of the code if there is none.
  // In `TOC \o "1-3"` it is 4 to 12, quotes included, while `argument` is `1-3` without them.
  const range = { start: node.start.offset, end: node.end.offset };
  const named = pickDefined({ instruction, switchCode: node.code, argument: node.argument?.text });
  return { code, severity, ...named, range };
}
