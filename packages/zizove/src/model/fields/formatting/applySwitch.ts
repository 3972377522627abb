/*
 * Applies the formatting switches of a field to its value, one after the other. The code of a
 * switch selects a number picture, a date picture or a general format, and the general formats are
 * cached formatting, text cases and number formats, tried in that order. A switch that doesn't
 * suit the type of the value leaves it unchanged with a warning, whereas one that can't be used at
 * all throws. Diagnostics go through the scope, whose `instruction` names the field.
 */
import { formatNumber } from "../../numbering/formatNumber.ts";
import type { EvaluationScope } from "../EvaluationScope.ts";
import type { FieldValue } from "../FieldContext.ts";
import { createSwitchDiagnostic, type FieldDiagnosticCode } from "../FieldDiagnostic.ts";
import { FieldNotEvaluatedError } from "../FieldNotEvaluatedError.ts";
import type { SwitchNode } from "../FieldSyntax.ts";
import { formatDatePicture } from "./formatDatePicture.ts";
import { formatNumericPicture } from "./formatNumericPicture.ts";
import { isNumberFormat, resolveNumberFormat } from "./numberFormats.ts";

const CACHED_FORMATTING = ["MERGEFORMAT", "CHARFORMAT"];

/**
 * `FIRSTCAP` changes the first character that isn't a space, `CAPS` each one at the start or after
 * a space: "a bc" becomes "A bc" and "A Bc". The other letters keep their case.
 */
const TEXT_CASES = new Map<string, (text: string) => string>([
  ["UPPER", (text) => text.toUpperCase()],
  ["LOWER", (text) => text.toLowerCase()],
  ["FIRSTCAP", (text) => text.replace(/[^ ]/u, capital)],
  ["CAPS", (text) => text.replace(/(?<=^| )[^ ]/gu, capital)],
]);

/** Whether the argument of a `\*` switch requests the formatting of the last result. */
export function isCachedFormatting(argument: string | undefined): boolean {
  return argument !== undefined && CACHED_FORMATTING.includes(argument.toUpperCase());
}

/** Whether an argument of a `\*` switch is valid for any field. */
export function isGeneralFormat(argument: string): boolean {
  return isCachedFormatting(argument) || TEXT_CASES.has(argument.toUpperCase()) || isNumberFormat(argument);
}

/** Applies formatting switches in order. */
export function applySwitches(switches: readonly SwitchNode[], value: FieldValue, scope: EvaluationScope): FieldValue {
  // The order matters, since a switch can change the type of the value. With 5, `\# 0.00` returns
  // the text "5.00", so a `\* roman` behind it finds no number and only causes a warning.
  return switches.reduce((result, node) => applySwitch(node, result, scope), value);
}

/**
 * Formats a value according to a switch: `\* roman`, `\# 0.00`, `\@ dd.MM.yyyy`. A value of the wrong type is returned
 * unchanged, with a warning. An unsupported switch throws a `FieldNotEvaluatedError`.
 */
export function applySwitch(node: SwitchNode, value: FieldValue, scope: EvaluationScope): FieldValue {
  // Without an argument the picture is empty, and both picture functions then return the value
  // itself.
  const picture = node.argument?.text ?? "";
  if (node.code === "*") return applyGeneralSwitch(node, value, scope);
  if (node.code === "#") {
    if (typeof value === "number") return formatNumericPicture(value, picture);
  } else if (node.code === "@") {
    if (value instanceof Date) return formatDatePicture(value, picture);
  } else throw notApplicable(node, "unsupportedSwitch", "Unsupported field switch: {switchCode} {argument}", scope);
  // Reached by `#` with a value that isn't a number, and by `@` with one that isn't a `Date`.
  return unchanged(node, value, scope);
}

function applyGeneralSwitch(node: SwitchNode, value: FieldValue, scope: EvaluationScope): FieldValue {
  if (!node.argument) throw notApplicable(node, "missingSwitchArgument", "Field switch requires an argument", scope);
  const { text } = node.argument;
  if (isCachedFormatting(text)) {
    // The last result's formatting isn't reproduced here. The option only decides whether the
    // switch is skipped with a warning or makes the evaluation fail.
    if (!scope.options?.preserveCachedFormatting) {
      const message = "Field formatting requires cached formatting compatibility";
      throw notApplicable(node, "unsupportedFormattingArgument", message, scope);
    }
    scope.reportDiagnostic(createSwitchDiagnostic("cachedResultFormatting", "warning", node, scope.instruction));
    return value;
  }
  const changeCase = TEXT_CASES.get(text.toUpperCase());
  // Numbers and dates aren't converted to text for a change of case, so `\* Upper` needs a string,
  // such as the result of an earlier switch.
  if (changeCase) return typeof value === "string" ? changeCase(value) : unchanged(node, value, scope);
  if (!isNumberFormat(text))
    throw notApplicable(node, "invalidSwitchArgument", "Unknown field formatting argument", scope);
  if (typeof value !== "number") return unchanged(node, value, scope);
  return formatNumber(value, resolveNumberFormat(text, scope.context.getLocale(scope.context)));
}

function unchanged(node: SwitchNode, value: FieldValue, scope: EvaluationScope): FieldValue {
  scope.reportDiagnostic(createSwitchDiagnostic("inapplicableFormattingSwitch", "warning", node, scope.instruction));
  return value;
}

/**
 * Returns the error instead of throwing it, so that the `throw` stays visible in the callers. The
 * diagnostic needs the name of a field and is left out if the scope has none, but the error is
 * created in both cases.
 */
function notApplicable(
  node: SwitchNode,
  code: FieldDiagnosticCode,
  message: string,
  { instruction, reportDiagnostic }: EvaluationScope,
): FieldNotEvaluatedError {
  if (instruction) reportDiagnostic(createSwitchDiagnostic(code, "error", node, instruction));
  return new FieldNotEvaluatedError(code, message, {
    additional: { switchCode: node.code, argument: node.argument?.text, position: node.start },
  });
}

function capital(character: string): string {
  return character.toUpperCase();
}
