/*
 * Runs `overwriteDocument` on real files in a temporary folder, with a fake document whose
 * `writeCopy` puts three bytes into the recovery copy. One successful save and one failing save
 * follow each other on the same file, so the second starts from the result of the first.
 */
import { readFileSync, statSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { DocumentKind } from "@zorvy/constants";
import { app } from "@zorvy/desktop-shell";
import { temporaryFolder } from "@zorvy/desktop-shell/testing";
import { atomicWrite, FileOperationError } from "@zorvy/files";
import { err, ok } from "@zorvy/utils";
import { expect, test, vi } from "vitest";
import { autoRecoverManager } from "../../AutoRecoverManager/AutoRecoverManager.ts";
import { overwriteDocument } from "./overwriteDocument.ts";

/**
 * Can stay empty, as the fake `writeCopy` ignores it.
 */
const captured = { snapshot: {}, assets: [] };

test("a file is overwritten in place only after its new contents were stored elsewhere", async () => {
  const folder = temporaryFolder();
  vi.spyOn(app, "path").mockReturnValue(folder);
  const path = join(folder, "shared.docx");
  writeFileSync(path, "long old contents");
  const { ino } = statSync(path);
  const takeCopyAsSaved = vi.fn(async () => {});
  const writeCopy = vi.fn(async (copy: string) => {
    const written = await atomicWrite(copy, Buffer.from("new"));
    const { version, bytesWritten } = written.ok ? written.payload : { bytesWritten: 0 };
    return ok({ bytesWritten, buildMs: 1, contents: { digest: "digest", version } });
  });
  const document = { checkCopy: async () => ok(true), writeCopy, takeCopyAsSaved };

  const saved = await overwriteDocument({ kind: DocumentKind.DOC }, document, path, captured);
  const status = statSync(path, { bigint: true });
  // An unchanged inode shows that the file was written in place, not replaced by another one.
  expect([readFileSync(path, "utf8"), Number(status.ino)]).toEqual(["new", ino]);
  // The version must be that of the target after the overwrite, not the one `writeCopy` returned
  // for the copy.
  const contents = { digest: "digest", version: { ino: status.ino, mtimeNs: status.mtimeNs, size: 3n } };
  expect(saved).toMatchObject(ok({ bytesWritten: 3, contents }));
  // The copy can still be found because the mocked `takeCopyAsSaved` does nothing with it.
  const copy = await autoRecoverManager.findFileCopy(path);
  expect(takeCopyAsSaved).toHaveBeenCalledWith(copy.ok && copy.payload!.path);
  expect(copy.ok && readFileSync(copy.payload!.path, "utf8")).toBe("new");

  // If the copy can't be written, the target must stay untouched, so it still holds "new" from the
  // first save.
  writeCopy.mockResolvedValueOnce(err(new FileOperationError("DISK_FULL")) as any);
  const failed = await overwriteDocument({ kind: DocumentKind.DOC }, document, path, captured);
  expect([failed.ok, readFileSync(path, "utf8")]).toEqual([false, "new"]);
});
