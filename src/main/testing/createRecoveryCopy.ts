import { createHash, randomUUID } from "node:crypto";
import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { config } from "../config.ts";
import { makeDocument } from "./makeDocument.ts";

/**
 * Creates the recovery copy of a file or a new document, like after a crash. `offeredDaysAgo` is the age of its first
 * offer, if there was one. Returns its folder.
 */
export function createRecoveryCopy(
  userFolder: string,
  { path, offeredDaysAgo }: { path?: string; offeredDaysAgo?: number } = {},
): string {
  const resourceId = randomUUID();
  const source = path ? { kind: "file", path } : { kind: "draft", resourceId };
  const key = path ? `file-${createHash("sha256").update(path).digest("hex")}` : `draft-${resourceId}`;
  const createdAt = Date.now() - (offeredDaysAgo ?? 0) * 24 * 60 * 60 * 1000;
  const offeredAt = offeredDaysAgo === undefined ? undefined : createdAt;
  const copy = join(userFolder, config.identity.installerName, "AutoRecover", key);
  mkdirSync(copy, { recursive: true });
  writeFileSync(join(copy, "document.docx"), makeDocument(["Черновик"]));
  const metadata = { version: 1, source, format: "docx", displayName: "Письмо.docx", createdAt, offeredAt };
  writeFileSync(join(copy, "metadata.json"), JSON.stringify(metadata));
  return copy;
}
