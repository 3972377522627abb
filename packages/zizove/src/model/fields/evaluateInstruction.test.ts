/*
 * Tests the path from instruction text to result: parsing, calculation, formatting switches, page
 * numbers, the depth limit, and the logging and events around an evaluation. Most cases are rows
 * of text and expected outcome, run through `outcome`, which reduces success and failure to one
 * string. Contexts are the defaults with a few members replaced, so no document or layout is
 * needed. The last two tests use the shared logger and the shared set of listeners.
 */
import { logger } from "@zorvy/signals";
import { describe, expect, it, vi } from "vitest";
import { createFieldEvaluator, instructionEvaluationEvents } from "./createFieldEvaluator.ts";
import type { EvaluationFunction } from "./EvaluationScope.ts";
import { evaluateInstruction } from "./evaluateInstruction.ts";
import { evaluateWithDepthLimit } from "./evaluateWithDepthLimit.ts";
import { defaultFieldContext, type FieldContext } from "./FieldContext.ts";
import type { InlineResult } from "./FieldResultContent.ts";
import type { FieldArg, FieldNode } from "./FieldSyntax.ts";
import { buildPageReferenceInstruction, validatePageReferenceInstruction } from "./pageReferenceInstruction.ts";
import { parseInstruction } from "./parseInstruction.ts";

function evaluate(text: string, context: Partial<FieldContext> = {}, options = {}) {
  return evaluateInstruction(text, { ...defaultFieldContext, ...context }, options);
}

/** Returns the text of the result, or else the reason or message of the failure. */
function outcome(text: string, context?: Partial<FieldContext>, options = {}): string {
  const evaluation = evaluate(text, context, options);
  // The cast only holds for inline results; the block result of a table of contents has no `value`
  // in its first node.
  if (evaluation.status === "success") return (evaluation.result as InlineResult).nodes[0].value;
  // Messages are compared as templates, so expected texts contain placeholders such as {leftType}
  // unfilled.
  return evaluation.status === "notEvaluated" ? evaluation.reason : (evaluation.error as Error).message;
}

/**
 * Only heading level 1 has a chapter number, "2". Other levels return empty text, which covers a
 * chapter style without a number.
 */
const onPage = (page: number, style = {}) => ({
  getPageNumber: () => page,
  getPageNumberStyle: () => ({ fmt: "decimal", ...style }),
  getChapNumbering: (level: number) => (level === 1 ? "2" : ""),
});

describe("evaluateInstruction", () => {
  // The first rows fix the precedence: powers group from the left, (2^3)^2 = 64, and a minus binds
  // more tightly than a power, (-2)^2 = 4. A remainder takes the sign of the dividend, so -7 % 3
  // is -1. `PAGE + 1` gives 2 because the default page is 1 and its formatted number is converted
  // back for the sum.
  it.each([
    ["= 2^3^2", "64"],
    ["= -2^2", "4"],
    ["= 1/3", "0.3333333333333333"],
    ["= -7 % 3", "-1"],
    ["= 1/0", "Division by zero"],
    ["= 7 % 0", "Modulo by zero"],
    ['= 1 + "abc"', "NaN"],
    ['= 1 + ""', "1"],
    ['IF 1 = 1 "yes" "no"', "yes"],
    ['IF "a" = "a" "yes" "no"', "yes"],
    ['IF "a" = "b" "yes" "no"', "no"],
    ['IF "a" <> "b" "yes" "no" \\* Upper', "YES"],
    ['IF 2 > "1" yes no', "Unsupported comparison types: {leftType} and {rightType}"],
    ["= SUM(1,2)", "Function {functionName} not implemented"],
    ["= A1", "Cell ref not implemented"],
    ["= foo", "Unknown field: {fieldName}"],
    ["= PAGE + 1", "2"],
    ["DATE", "unsupportedInstruction"],
    ["= 5 \\h", "unsupportedSwitch"],
  ])("returns for %s: %s", (text, expected) => {
    expect(outcome(text)).toBe(expected);
  });

  it("uses variables and run properties from the caller", () => {
    const evaluation = evaluate(
      "= rate * 2",
      { getVariable: (name) => (name === "rate" ? 4 : undefined) },
      { textProps: { b: true } },
    );
    expect(evaluation).toMatchObject({
      result: { contentShape: "inline", nodes: [{ value: "8", styles: { ownStyles: { rPr: { b: true } } } }] },
    });
  });
});

describe("formatting switches", () => {
  // The case of the argument decides the case of the result, as in `roman` and `Roman`. Letters
  // continue after Z with two characters: 28 = 26 + 2 gives AB. The name `constructor` is
  // inherited by ordinary objects, so a careless lookup of formats would find it. Numbers that
  // can't sensibly be written as letters or Roman numerals stay as they are. 1.005 is stored
  // slightly below its decimal value and so rounds to 1.00, and 10^21 must not appear with an
  // exponent.
  it.each([
    ["= 4 \\* roman", "iv"],
    ["= 4 \\* Roman", "IV"],
    ["= 4 \\* ROMAN", "IV"],
    ["= 4 \\* Alphabetic", "D"],
    ["= 4 \\* Runic", "invalidSwitchArgument"],
    ["= 4 \\* constructor", "invalidSwitchArgument"],
    ["= 28 \\* ALPHABETIC", "AB"],
    ["= 12 \\* Ordinal", "12th"],
    ["= 22 \\* Ordinal", "22nd"],
    ["= 10^400 \\* alphabetic", "Infinity"],
    ["= 10^9 \\* Roman", "1000000000"],
    ["= 4 \\*", "missingSwitchArgument"],
    ["= 4 \\* MERGEFORMAT", "unsupportedFormattingArgument"],
    ['IF 1 "  два слова" \\* FirstCap', "  Два слова"],
    ['IF 1 "один  ещё" \\* Caps', "Один  Ещё"],
    ["= 5 \\# 0.00", "5.00"],
    ["= 5.1 \\# 0.##", "5.1"],
    ["= 5 \\# 0.##", "5"],
    ["= 1.005 \\# 0.00", "1.00"],
    ['= -1234567.6 \\# "#,##0"', "-1,234,568"],
    ["= 10^21 \\# 0.0", "1000000000000000000000.0"],
  ])("format %s as %s", (text, expected) => {
    expect(outcome(text)).toBe(expected);
  });

  it("format dates according to a date picture", () => {
    // Months count from 0 in the constructor, so 2 is March.
    const today = { getVariable: () => new Date(2024, 2, 5, 7, 8, 9) };
    expect(outcome('= today \\@ "dd.MM.yyyy HH:mm:ss, yy"', today)).toBe("05.03.2024 07:08:09, 24");
  });

  it("leave a value of the wrong type unchanged, with a warning", () => {
    // The range covers the switch with its argument: the backslash is at offset 4, and the end,
    // 12, is exclusive.
    const evaluation = evaluate("= 5 \\* Upper");
    expect(evaluation).toMatchObject({ status: "success", result: { nodes: [{ value: "5" }] } });
    expect(evaluation.diagnostics).toEqual([
      {
        code: "inapplicableFormattingSwitch",
        severity: "warning",
        switchCode: "*",
        argument: "Upper",
        range: { start: 4, end: 12 },
      },
    ]);
  });

  it("keep the formatting of the last result only if the caller allows it", () => {
    // The same switch gives a success with a diagnostic if the option is set, and otherwise an
    // error that leaves the field unevaluated.
    const evaluation = evaluate("PAGE \\* MERGEFORMAT", onPage(3), { preserveCachedFormatting: true });
    expect(evaluation).toMatchObject({ status: "success", diagnostics: [{ code: "cachedResultFormatting" }] });
    expect(evaluate("PAGE \\* MERGEFORMAT", onPage(3))).toMatchObject({
      reason: "unsupportedFormattingArgument",
      diagnostics: [{ code: "unsupportedFormattingArgument", severity: "error", instruction: "PAGE" }],
    });
  });
});

describe("the page number", () => {
  // An unknown separator falls back to a hyphen, and an empty chapter number drops the separator
  // too. Switches run in order: 4 becomes "iv" and then "IV", whereas `Upper` alone finds a number
  // and leaves it unchanged.
  it.each([
    ["PAGE", onPage(3, { fmt: "upperRoman" }), "III"],
    ["PAGE", onPage(4, { chapStyle: 1, chapSep: "emDash" }), "2—4"],
    ["PAGE", onPage(4, { chapStyle: 1, chapSep: "other" }), "2-4"],
    ["PAGE", onPage(4, { chapStyle: 2 }), "4"],
    ["PAGE \\* roman", onPage(4), "iv"],
    ["PAGE \\* roman \\* Upper", onPage(4), "IV"],
    ["PAGE \\* Upper", onPage(4), "4"],
    ["PAGE \\h", onPage(4), "unsupportedSwitch"],
  ])("of %s is formatted for its section and switches", (text, context, expected) => {
    expect(outcome(text, context)).toBe(expected);
  });

  it.each([
    ["PAGEREF mark \\h", "vii"],
    ["PAGEREF plain", "7"],
    ["PAGEREF gone", "bookmarkNotFound"],
    ["PAGEREF two words", "invalidFieldArgument"],
    ['PAGEREF ""', "invalidFieldArgument"],
    ["PAGEREF mark \\h \\h", "duplicateSwitch"],
    ["PAGEREF mark \\h x", "unexpectedSwitchArgument"],
    ["PAGEREF mark \\p", "unsupportedSwitch"],
  ])("of %s is %s", (text, expected) => {
    // Only "mark" comes with a style of its own, so the same page 7 is displayed as "vii" there
    // and as "7" for "plain".
    const resolveBookmarkPage = (name: string) =>
      name === "gone"
        ? ({ kind: "bookmarkNotFound" } as const)
        : ({
            kind: "success",
            pageNumber: 7,
            ...(name === "mark" && { pageNumberStyle: { fmt: "lowerRoman" } }),
          } as const);
    expect(outcome(text, { resolveBookmarkPage })).toBe(expected);
  });

  it("isn't available before the layout", () => {
    expect(outcome("PAGEREF _Toc123 \\h")).toBe("layoutUnavailable");
  });

  it("of a reference requires the name of a single bookmark", () => {
    // The arguments of a parsed node are replaced to get none or two. The instruction has 12
    // characters, so a missing argument is reported as an empty range at its end.
    const node = parseInstruction("PAGEREF mark") as FieldNode;
    const codeFor = (...args: FieldNode["args"]) => {
      const result = validatePageReferenceInstruction({ ...node, args });
      return result.kind === "error" && result.diagnostic;
    };
    expect(codeFor()).toMatchObject({ code: "missingFieldArgument", range: { start: 12, end: 12 } });
    expect(codeFor(node.args[0]!, { ...node.args[0]!, text: "b" } as FieldArg)).toMatchObject({
      code: "invalidFieldArgument",
      argument: "b",
    });
  });

  it.each(["_Toc5", "my mark", 'a "b" \\ c', "a,b", "-1", "Раздел_2"])(
    "can be requested with a valid instruction for the bookmark %s",
    (bookmarkName) => {
      // Building, parsing and validating must return the original name, including names with
      // spaces, quotes, backslashes, commas or a leading minus.
      for (const hasHyperlink of [true, false]) {
        const node = parseInstruction(buildPageReferenceInstruction(bookmarkName, hasHyperlink)) as FieldNode;
        expect(validatePageReferenceInstruction(node)).toEqual({ kind: "success", bookmarkName, hasHyperlink });
      }
    },
  );
});

describe("evaluateWithDepthLimit", () => {
  const nested =
    (depth: number): EvaluationFunction =>
    (scope) => {
      // One diagnostic per level shows how deep the evaluation got and that those of nested levels
      // are collected in the outcome.
      scope.reportDiagnostic({ code: "unsupportedSwitch", severity: "warning", range: { start: depth, end: depth } });
      if (depth) scope.evaluateChild(nested(depth - 1));
      return scope.inline(depth);
    };

  it("fails if fields are nested too deeply", () => {
    // Depths 32 down to 0 make 33 evaluations, hence 33 diagnostics. One more level exceeds the
    // maximum of 32.
    const { diagnostics, ...outcome } = evaluateWithDepthLimit(defaultFieldContext, nested(32));
    expect([outcome.status, diagnostics.length]).toEqual(["success", 33]);
    expect(evaluateWithDepthLimit(defaultFieldContext, nested(33))).toMatchObject({
      status: "notEvaluated",
      reason: "maxEvaluationDepthExceeded",
      error: { additional: { depth: 33, maximum: 32 } },
    });
  });

  it("only accepts plain data as a result", () => {
    // The cast gets a function past the type check, so that the check at run time is what rejects
    // it.
    const evaluate = () => ({ contentShape: "inline", nodes: [() => {}] }) as never;
    expect(evaluateWithDepthLimit(defaultFieldContext, evaluate).status).toBe("error");
  });
});

it("logs the same error of a field only once", () => {
  const error = vi.spyOn(logger, "error").mockImplementation(() => {});
  const evaluate = createFieldEvaluator({ _id: "7" }, defaultFieldContext);
  // The first two entries join to the same instruction, so the second error isn't logged. The
  // success of PAGE resets the reporter, and the last error is logged again: two calls for three
  // errors.
  const statuses = [["= 1", "/0"], ["= 1/0"], ["PAGE"], ["= 1/0"]].map(
    (pieces) => evaluate(pieces, {}, "render").status,
  );
  expect(statuses).toEqual(["error", "error", "success", "error"]);
  expect(error).toHaveBeenCalledTimes(2);
  const { stack } = error.mock.calls[0]![2]!.error as Error;
  // The first frame must be the function that threw, not the reporter that created the logged
  // error.
  expect(stack).toMatch(/^\w+: Computed field evaluation failed\n\s+at calculate/);
});

it("notifies listeners of evaluations, and removes a listener that throws", () => {
  const heard: string[] = [];
  const failing = vi.fn(() => {
    throw new Error("broken");
  });
  // A set is iterated in insertion order, so the failing listener runs first. That the second one
  // still hears both evaluations shows that an exception doesn't stop the others.
  instructionEvaluationEvents
    .add(failing)
    .add(({ instruction, source }) => heard.push(`${source.mode} ${instruction}`));
  const evaluate = createFieldEvaluator({ _id: "7" }, defaultFieldContext);
  evaluate(["= 1", "+ 1"], {}, "render");
  evaluate(["PAGE"], {}, "apply");
  // The set is shared by the whole module, so the remaining listener would otherwise stay
  // registered after this test.
  instructionEvaluationEvents.clear();
  // The parts are joined without a separator, hence "= 1+ 1".
  expect(heard).toEqual(["render = 1+ 1", "apply PAGE"]);
  expect(failing).toHaveBeenCalledOnce();
});
