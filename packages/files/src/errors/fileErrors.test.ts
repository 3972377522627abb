import { setLocale } from "@zorvy/i18n";
import { expect, test } from "vitest";
import { FileErrorCode } from "./FileErrorCode.ts";
import { FileOperationError } from "./FileOperationError.ts";
import { toFileOperationError } from "./toFileOperationError.ts";

const systemError = (code: string) => Object.assign(new Error(code), { code, path: "/named/by/system" });

test.each([
  ["EACCES", "stat", "PERMISSION_DENIED_READ"],
  ["EPERM", "delete", "PERMISSION_DENIED_WRITE"],
  ["EACCES", undefined, "PERMISSION_DENIED_WRITE"],
  ["EIO", "read", "FILE_CORRUPTED"],
  ["EIO", "stat", "WRITE_ERROR"],
  ["ENOENT", "read", "FILE_NOT_FOUND"],
  ["ENOTCONN", "stat", "OPERATION_TIMEOUT"],
  ["ESOMETHING", "read", "UNKNOWN"],
])("%s while doing %s is %s", (systemCode, operation, code) => {
  const error = toFileOperationError(systemError(systemCode), { operation });
  expect(error).toMatchObject({ code, context: { path: "/named/by/system", systemErrorCode: systemCode } });
});

test("a disk that fills up during a write is told from one that was full before", () => {
  const context = { path: "/mine", operation: "write", metadata: { kept: 1 } };
  const error = toFileOperationError(systemError("ENOSPC"), context);
  expect(error.context).toMatchObject({ path: "/mine", metadata: { kept: 1, detection: "post-write" } });
  expect(toFileOperationError(error, { path: "/other" })).toBe(error);
  expect(toFileOperationError("thrown text", { operation: "read" }).code).toBe("READ_ERROR");
});

test("every code has its message, and nobody is offered to cancel what has ended", () => {
  for (const code of Object.values(FileErrorCode)) {
    const error = new FileOperationError(code);
    const { title, description, buttons } = error.getErrorEntry();
    expect(error.message).toBe(`${title}: ${description}`);
    expect(buttons!.at(-1)!.role).toBe("CANCEL");
    for (const operation of ["read", "write"]) {
      const offered = new FileOperationError(code, { operation }).getErrorEntry().buttons!;
      expect(offered.at(-1)!.text).not.toBe(offered.length === 1 ? "Отмена" : "Закрыть");
      if (operation === "read") expect(offered.map(({ role }) => role)).not.toContain("SAVE_AS");
    }
  }
});

test("the message names what failed and why, in the language of the moment", () => {
  const messageOf = (code: FileErrorCode, operation: string, reason?: string) =>
    new FileOperationError(code, { operation, metadata: { reason } }).message;
  expect(messageOf("FILE_TOO_LARGE", "read")).toMatch(/^Не удалось открыть файл/);
  expect(messageOf("FILE_TOO_LARGE", "write")).toMatch(/^Не удалось сохранить файл/);
  expect(messageOf("FILE_ALREADY_EXISTS", "write")).toMatch(/^Имя занято/);
  expect(messageOf("FILE_ALREADY_EXISTS", "write", "open-in-other-window")).toMatch(/^Этот файл открыт в другом окне/);
  setLocale("en");
  expect(messageOf("FILE_ALREADY_EXISTS", "write")).toMatch(/^The name is taken/);
  setLocale("ru");
});

test("what can't be written may be saved elsewhere", () => {
  const rolesOf = (code: FileErrorCode, operation?: string) =>
    new FileOperationError(code, { operation }).getErrorEntry().buttons!.map(({ role }) => role);
  expect(rolesOf("PERMISSION_DENIED_WRITE", "write")).toEqual(["SAVE_AS", "CANCEL"]);
  expect(rolesOf("OPERATION_TIMEOUT", "write")).toEqual(["PLAIN", "SAVE_AS", "CANCEL"]);
  expect(rolesOf("WRITE_ERROR", "write")).toEqual(["SAVE_AS", "CANCEL"]);
  expect(rolesOf("PERMISSION_DENIED_WRITE", "delete")).toEqual(["CANCEL"]);
});
