/*
 * Turns the diagnostics and the final error of an evaluation into messages with ranges that can be
 * marked in the instruction. Diagnostics come first, in their own order, and the error is added
 * last if it is needed.
 */
import { clamp } from "@zorvy/utils";
import type { EvaluationData, NotEvaluatedReason } from "./FieldInspector.ts";

export interface ShownDiagnostic {
  readonly severity: "error" | "warning";
  readonly message: string;
  /** Offsets in the instruction, if known. */
  readonly range?: { readonly start: number; readonly end: number };
}

/**
 * The same table describes diagnostic codes and the reason of a failed evaluation. Its type
 * demands a text for each reason, so a new one doesn't compile until it is described here.
 */
const DESCRIPTIONS: Readonly<Record<NotEvaluatedReason, string>> = {
  unexpectedTrailingInput: "Лишний текст после инструкции не учитывается.",
  inapplicableFormattingSwitch: "Формат не подходит к значению, оно осталось как есть.",
  cachedResultFormatting: "Формат берётся из прежнего результата.",
  presentationSwitchIgnored: "Ключ касается только показа и не учитывается.",
  unsupportedSwitch: "Ключ не поддерживается.",
  missingSwitchArgument: "У ключа нет аргумента.",
  unsupportedFormattingArgument: "Такой формат здесь не поддерживается.",
  invalidSwitchArgument: "Неверный аргумент ключа.",
  unexpectedSwitchArgument: "У ключа не бывает аргумента.",
  duplicateSwitch: "Ключ повторяется.",
  missingFieldArgument: "У поля нет аргумента.",
  invalidFieldArgument: "Неверный аргумент поля.",
  unsupportedInstruction: "Поле не поддерживается.",
  maxEvaluationDepthExceeded: "Поля вложены слишком глубоко.",
  bookmarkNotFound: "Закладка не найдена.",
  layoutUnavailable: "Страницы ещё не рассчитаны.",
  documentUnavailable: "Поле не стоит в документе.",
};

/**
 * Returns the errors and warnings of an instruction. The error that ended the evaluation is included only if no
 * diagnostic describes it.
 */
export function describeDiagnostics(
  instruction: string,
  { diagnostics, error, reason }: Pick<EvaluationData, "diagnostics" | "error" | "reason">,
): ShownDiagnostic[] {
  // Keeps ranges inside the text. Without an end the range is empty and marks a place: in a text
  // of 4 characters, offset 10 gives 4 to 4.
  const within = (start: number, end = start) => ({
    start: clamp(start, 0, instruction.length),
    end: clamp(end, 0, instruction.length),
  });
  // For example, `unsupportedSwitch` with the switch code "x" starts with "unsupportedSwitch \x:".
  // The argument is quoted as JSON, so that spaces and an empty argument remain visible.
  const shown: ShownDiagnostic[] = diagnostics.map(({ code, severity, switchCode, argument, range }) => {
    const subject = switchCode === undefined ? code : `${code} \\${switchCode}`;
    const value = argument === undefined ? "" : ` Аргумент: ${JSON.stringify(argument)}.`;
    return { severity, message: `${subject}: ${DESCRIPTIONS[code]}${value}`, range: within(range.start, range.end) };
  });
  // Warnings alone don't hold the error back, as they don't explain why the evaluation failed.
  if (!error || shown.some(({ severity }) => severity === "error")) return shown;
  // The offset may be under either name; `position` wins if both exist. With neither, the message
  // has no range.
  const { pos, position = pos } = (error.additional ?? {}) as Record<string, { offset: number } | undefined>;
  const message = reason ? `${DESCRIPTIONS[reason]} ${error.message}` : error.message;
  return [...shown, { severity: "error", message, range: position && within(position.offset) }];
}
