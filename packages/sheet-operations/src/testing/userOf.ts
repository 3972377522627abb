import { SharingUser } from "@zorvy/instructions/testing";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { doAgain } from "../sheets/doAgain.ts";
import { mendWorkbook } from "../sheets/mendWorkbook.ts";
import { testHost } from "./runOperation.ts";

/** Somebody who shares a workbook, and puts it right as the editor does. */
export function userOf(start: SpreadsheetModel): SharingUser {
  return new SharingUser(
    start,
    (model, steps) => doAgain(model, testHost, steps),
    undefined,
    (...change) => mendWorkbook(testHost, ...change),
  );
}
