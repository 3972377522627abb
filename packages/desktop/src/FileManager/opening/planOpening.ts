import type { DocumentKind } from "@zorvy/constants";
import { userFiles } from "@zorvy/desktop-shell";
import { FileOperationError, type FileResult, FileSystem } from "@zorvy/files";
import { err, ok } from "@zorvy/utils";
import type { OpenStages } from "../../openMetrics/OpenStages.ts";

/** The kind of a document, and its bytes if they had to be read to determine it. */
export interface OpenPlan {
  kind: DocumentKind;
  data?: Uint8Array;
}

const SIGNATURES = { zip: "504b0304", compoundFile: "d0cf11e0a1b11ae1" };

/** The name of the stream with the encrypted package, as encoded in the file's directory. */
const PROTECTED_PACKAGE = Buffer.from("EncryptedPackage", "utf16le");

/**
 * Determines whether a file can be opened, and as which kind of document. Reads only its first bytes if these and the
 * name suffice.
 */
export async function planOpening(path: string, stages: OpenStages = {}): Promise<FileResult<OpenPlan>> {
  const { kind } = FileSystem.pathInfo(path);
  stages.probeStart = performance.now();
  const start = await userFiles.ask("readStart", path, 8);
  stages.probeDone = performance.now();
  if (!start.ok) return start;
  const signature = start.payload.toString("hex");
  const refuse = (code: "UNSUPPORTED_FORMAT" | "FILE_PASSWORD_PROTECTED", metadata: Record<string, unknown>) =>
    err(new FileOperationError(code, { path, operation: "read", metadata }));

  if (signature.startsWith(SIGNATURES.compoundFile)) {
    // Office programs store an encrypted package in a file of the older format, whatever its extension.
    const file = await userFiles.ask("read", path);
    if (!file.ok) return file;
    return file.payload.includes(PROTECTED_PACKAGE)
      ? refuse("FILE_PASSWORD_PROTECTED", { detection: "encrypted-package" })
      : refuse("UNSUPPORTED_FORMAT", { reason: "legacy-office-format", actualFormat: "cfb" });
  }
  if (!signature.startsWith(SIGNATURES.zip)) {
    const reason = signature === "" ? "empty-file" : kind === undefined ? undefined : "other-contents";
    return refuse("UNSUPPORTED_FORMAT", { detection: "probe-magic", reason });
  }
  if (kind !== undefined) return ok({ kind });

  stages.sniffStart = performance.now();
  const data = await userFiles.ask("read", path);
  if (!data.ok) return data;
  const { detectKind } = await import("./detectKind.ts");
  const detected = await detectKind(data.payload);
  stages.sniffDone = performance.now();
  return detected === undefined ? refuse("UNSUPPORTED_FORMAT", {}) : ok({ kind: detected, data: data.payload });
}
