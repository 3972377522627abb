import { type AppliedBundle, applyBundle, type InstructionCommand } from "@zorvy/instructions";
import { isPlainObject, unwrap } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { InstructionContext } from "../context/InstructionContext.ts";
import type { SheetContext } from "../context/SheetContext.ts";
import { storedTextAt } from "../values/storedTextAt.ts";
import { differenceOf } from "./differenceOf.ts";

let lastId = 0;

/** A user whose clock never advances. Cells show their values without number formats. */
export const testHost: SheetContext = {
  author: { name: "Анна", userId: "anna" },
  isOwner: true,
  newNames: { sheet: "Sheet", column: "Column" },
  locale: "ru",
  now: () => new Date("2026-03-15T09:30:00Z"),
  newId: () => `{00000000-0000-4000-8000-${`${++lastId}`.padStart(12, "0")}}`,
  displayedText: storedTextAt,
};

/**
 * Runs an operation as one bundle. Returns `undefined` if the operation was refused or changed nothing. Throws an error
 * unless the bundle, sent as JSON, changes another copy in the same way, and its rollback restores the original
 * workbook.
 */
export function runOperation(
  model: SpreadsheetModel,
  operate: (context: InstructionContext) => unknown,
  host = testHost,
): AppliedBundle | undefined {
  const context = new InstructionContext(model, host);
  const answer = operate(context);
  const applied = isPlainObject(answer) && answer.ok === false ? undefined : context.finish();
  if (!applied) return undefined;
  assertSame(applyAsJson(model, applied.cmd).model, applied.model, "In another copy");
  assertSame(applyAsJson(applied.model, applied.rollback).model, model, "After undoing");
  return applied;
}

export function applyAsJson(model: SpreadsheetModel, command: InstructionCommand): AppliedBundle {
  return unwrap(applyBundle(model, JSON.parse(JSON.stringify(command))), (error) => error);
}

export function assertSame(actual: unknown, expected: unknown, when: string, ignored?: RegExp): void {
  const difference = differenceOf(actual, expected, ignored);
  if (difference) throw new Error(`${when}, ${difference}`);
}
