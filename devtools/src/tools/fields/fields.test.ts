/*
 * Tests the path of a field's instruction through the field tools: it is cut into segments at its
 * diagnostics, its errors are described with their ranges, a sandbox context is parsed, and
 * evaluations are kept in a history. The first three tests call plain functions on short inputs,
 * while the last one listens to evaluations and has to stop listening at its end.
 */
import { defaultFieldContext, evaluateInstruction, instructionEvaluationEvents, PageNumber } from "@zorvy/zizove";
import { expect, it } from "vitest";
import { describeDiagnostics } from "./describeDiagnostics.ts";
import { type EvaluationData, FieldInspector } from "./FieldInspector.ts";
import { parseSandboxContext } from "./parseSandboxContext.ts";
import { segmentInstruction } from "./segmentInstruction.ts";

it("splits an instruction where its diagnostics start and end", () => {
  const at = (start: number, end: number) => ({ severity: "error" as const, message: "", range: { start, end } });
  // Writes each segment as its text followed by the number of its diagnostics, or by nothing if it
  // has none, so "t1" is a "t" with one diagnostic.
  const cut = (...ranges: [number, number][]) =>
    segmentInstruction(
      "PAGE \\q text",
      ranges.map((range) => at(...range)),
    ).map(({ text, diagnostics }) => `${text}${diagnostics.length || ""}`);
  expect(cut()).toEqual(["PAGE \\q text"]);
  expect(cut([8, 9])).toEqual(["PAGE \\q ", "t1", "ext"]);
  expect(cut([4, 4])).toEqual(["PAGE", "▏1", " \\q text"]);
  // The cuts fall at 0, 5, 6, 7 and 12. At 6 the caret counts the two ranges open there plus its
  // own, hence 3. At 12 no text follows, so only the caret is left.
  expect(cut([0, 7], [5, 12], [6, 6], [12, 12])).toEqual(["PAGE 1", "\\2", "▏3", "q2", " text1", "▏1"]);
});

it("describes the errors of an instruction", () => {
  const describe = (instruction: string) =>
    describeDiagnostics(instruction, evaluateInstruction(instruction, defaultFieldContext) as EvaluationData).map(
      ({ severity, message, range }) => `${severity} ${range?.start}-${range?.end} ${message}`,
    );
  expect(describe("PAGE")).toEqual([]);
  // Positions 5 to 10 cover the switch together with its argument, as the end is exclusive.
  expect(describe("PAGE \\q no")).toEqual([
    'error 5-10 unsupportedSwitch \\q: Ключ не поддерживается. Аргумент: "no".',
  ]);
  expect(describe("= 1 + )")).toEqual([expect.stringMatching(/^error 6-6 Unexpected token/)]);
  // An error may come without a range, and `segmentInstruction` then makes no cut for it.
  expect(describe("PAGEREF lost")).toEqual([
    "error undefined-undefined Страницы ещё не рассчитаны. Page reference layout is unavailable",
  ]);
});

it("parses the context of a field, and throws an error with the path of an invalid value", () => {
  const context = {
    pageNumber: 4,
    locale: "en-US",
    pageNumberStyle: { fmt: "upperRoman", start: 3 },
    bookmarks: { "a.b": { kind: "success", pageNumber: 2 }, c: { kind: "bookmarkNotFound" } },
  };
  expect(parseSandboxContext(JSON.stringify(context))).toEqual(context);
  // `toThrow` looks for a substring, so the colon after a path proves that the path ends there.
  const mistakes = [
    ["1", "context: "],
    ["[]", "context: "],
    ['{"bookmarks":[]}', "context.bookmarks: "],
    ['{"page":1}', "context.page: "],
    ['{"pageNumber":"1"}', "context.pageNumber: "],
    ['{"pageNumberStyle":{"fmt":1}}', "context.pageNumberStyle.fmt: "],
    ['{"bookmarks":{"b":1}}', "context.bookmarks.b: "],
    ['{"bookmarks":{"b":{"kind":"success"}}}', "context.bookmarks.b.pageNumber: required for success"],
    [
      '{"bookmarks":{"b":{"kind":"lost"}}}',
      "context.bookmarks.b.kind: expected success, bookmarkNotFound or layoutUnavailable",
    ],
    ['{"bookmarks":{"b":{}}}', "context.bookmarks.b.kind: expected"],
    ['{"bookmarks":{"b":{"kind":"bookmarkNotFound","pageNumber":1}}}', "context.bookmarks.b.pageNumber: "],
  ] as const;
  for (const [text, message] of mistakes) expect(() => parseSandboxContext(text)).toThrow(message);
  expect(() => parseSandboxContext("{")).toThrow(SyntaxError);
});

it("keeps the latest evaluations of the document's fields", async () => {
  const inspector = new FieldInspector();
  const end = inspector.start();
  const first = PageNumber.new({ _instrText: ["PAGE \\* lost"] });
  first.getFieldEvaluation();
  const fields = Array.from({ length: 30 }, () => PageNumber.new({ _instrText: ["PAGE"] }));
  for (let page = 1; page <= 60; page++) {
    for (const field of fields) field.getFieldEvaluation({ getPageNumber: () => page });
  }
  const long = PageNumber.new({ _instrText: [`PAGE \\* ${"x".repeat(100_000)}`] });
  long.getFieldEvaluation({}, "apply");
  // Each of the 30 fields was evaluated 60 times, but 50 records per field are kept. The limit
  // applies to each field separately, so the single record of the first field survives, at the end
  // because the newest come first.
  await expect.poll(() => inspector.history.length).toBe(1 + 30 * 50 + 1);
  const [latest, last] = inspector.history;
  expect(latest).toMatchObject({ status: "notEvaluated", mode: "apply", fieldId: long._id });
  expect(latest!.snapshot.length).toBeLessThan(50_000);
  expect(JSON.parse(latest!.snapshot).truncated).toBe(true);
  expect(JSON.parse(last!.snapshot).evaluation.result.nodes[0].value).toBe("60");
  expect(inspector.history.at(-1)!.fieldId).toBe(first._id);
  end();
  expect(instructionEvaluationEvents.size).toBe(0);
});
