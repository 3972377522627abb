/*
 * Runs 300 random steps on each generated workbook. The fixed seed lets a failure be repeated, and
 * comparing with an empty list shows the faults themselves.
 */
import { generatedWorkbooks } from "@zorvy/sheet-operations/testing";
import { openWorkbook } from "@zorvy/workbook/testing";
import { expect, test } from "vitest";
import { findChangedResults } from "./findChangedResults.ts";

test.each(["generated-budget.xlsx", "generated-estimate.xlsx"])(
  "commands that write no values, and undoing them, change no results of %s",
  async (name) => {
    const { faults } = findChangedResults(await openWorkbook(generatedWorkbooks[name]!()), { seed: 1, count: 300 });
    expect(faults).toEqual([]);
  },
);
