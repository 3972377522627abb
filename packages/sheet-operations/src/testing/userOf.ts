import { SharingUser } from "@zorvy/instructions/testing";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { doAgain } from "../sheets/doAgain.ts";
import { mendWorkbook } from "../sheets/mendWorkbook.ts";
import { testHost } from "./runOperation.ts";

/** One of several users who share a workbook. His workbook is put right as the editor does it. */
export function userOf(start: SpreadsheetModel): SharingUser {
  return new SharingUser(
    start,
    (model, steps) => doAgain(model, testHost, steps),
    undefined,
    (...change) => mendWorkbook(testHost, ...change),
  );
}
