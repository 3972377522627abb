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

test("every code has its message, and the title names what failed", () => {
  for (const code of Object.values(FileErrorCode)) {
    const error = new FileOperationError(code);
    const { title, description, buttons } = error.getErrorEntry();
    expect(error.message).toBe(`${title}: ${description}`);
    expect(buttons!.at(-1)!.role).toBe("CANCEL");
  }
  const titleOf = (operation: string) => new FileOperationError("FILE_TOO_LARGE", { operation }).getErrorEntry().title;
  expect(titleOf("read")).toBe("Не удалось открыть файл");
  expect(titleOf("write")).toBe("Не удалось сохранить файл");
});
