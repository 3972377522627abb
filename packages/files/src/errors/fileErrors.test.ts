/*
 * Checks the path from a system error to the message that the user sees. The first tests convert
 * errors with a system code and compare the resulting code and context. The later ones create
 * errors directly, to check the buttons, titles and reasons chosen for an operation. The expected
 * texts are Russian except where a test switches the locale.
 */
import { setLocale } from "@zorvy/i18n";
import { expect, test } from "vitest";
import { FileErrorCode } from "./FileErrorCode.ts";
import { FileOperationError } from "./FileOperationError.ts";
import { toFileOperationError } from "./toFileOperationError.ts";

/**
 * Imitates an error of Node, which carries a code and a path. This path is used if the context
 * names none.
 */
const systemError = (code: string) => Object.assign(new Error(code), { code, path: "/named/by/system" });

// One system code can stand for several failures: `EACCES` means denied reading during "stat", but
// denied writing if no operation is given.
test.each([
  ["EACCES", "stat", "PERMISSION_DENIED_READ"],
  ["EPERM", "delete", "PERMISSION_DENIED_WRITE"],
  ["EACCES", undefined, "PERMISSION_DENIED_WRITE"],
  ["EIO", "read", "FILE_CORRUPTED"],
  ["EIO", "stat", "WRITE_ERROR"],
  ["ENOENT", "read", "FILE_NOT_FOUND"],
  ["ENOTCONN", "stat", "OPERATION_TIMEOUT"],
  ["ESOMETHING", "read", "UNKNOWN"],
])("%s during %s is reported as %s", (systemCode, operation, code) => {
  const error = toFileOperationError(systemError(systemCode), { operation });
  expect(error).toMatchObject({ code, context: { path: "/named/by/system", systemErrorCode: systemCode } });
});

test("distinguishes a disk that fills up during a write from one that was full before", () => {
  const context = { path: "/mine", operation: "write", metadata: { kept: 1 } };
  const error = toFileOperationError(systemError("ENOSPC"), context);
  // The caller's path wins over that of the system, and `detection` is added to the metadata
  // without losing `kept`.
  expect(error.context).toMatchObject({ path: "/mine", metadata: { kept: 1, detection: "post-write" } });
  // An error that is already converted is returned as the same object, so the new path isn't
  // applied.
  expect(toFileOperationError(error, { path: "/other" })).toBe(error);
  expect(toFileOperationError("thrown text", { operation: "read" }).code).toBe("READ_ERROR");
});

test("every error code has a message, and only failed saves offer another file name", () => {
  for (const code of Object.values(FileErrorCode)) {
    // Without an operation the failure doesn't count as a save, so `save_as` must be filtered out
    // even where the catalogue lists it.
    const error = new FileOperationError(code);
    const { title, description, buttons } = error.getErrorEntry();
    expect(error.message).toBe(`${title}: ${description}`);
    expect(buttons!.at(-1)!.role).toBe("CANCEL");
    expect(buttons!.map(({ role }) => role)).not.toContain("SAVE_AS");
  }
  const offered = (["PERMISSION_DENIED_WRITE", "DISK_FULL", "FILE_IS_LOCKED", "OPERATION_TIMEOUT"] as const).map(
    (code) =>
      new FileOperationError(code, { operation: "write" })
        .getErrorEntry()
        .buttons!.some(({ role }) => role === "SAVE_AS"),
  );
  expect(offered).toEqual([true, true, true, true]);
});

test("the message contains the failed operation and the reason, in the current language", () => {
  const messageOf = (code: FileErrorCode, operation: string, reason?: string) =>
    new FileOperationError(code, { operation, metadata: { reason } }).message;
  // The catalogue has only the title for saving here, so this one must come from the operation.
  expect(messageOf("FILE_TOO_LARGE", "read")).toMatch(/^Не удалось открыть файл/);
  expect(messageOf("FILE_TOO_LARGE", "write")).toMatch(/^Не удалось сохранить файл/);
  expect(messageOf("FILE_ALREADY_EXISTS", "write")).toMatch(/^Имя занято/);
  expect(messageOf("FILE_ALREADY_EXISTS", "write", "open-in-other-window")).toMatch(/^Этот файл открыт в другом окне/);
  // The message is translated when an error is constructed, so only errors created from here on
  // are in English.
  setLocale("en");
  expect(messageOf("FILE_ALREADY_EXISTS", "write")).toMatch(/^The name is taken/);
  setLocale("ru");
});
