import { randomUUID } from "node:crypto";
import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { config } from "../config.ts";
import { makeDocument } from "./makeDocument.ts";

/** Gives a user the recovery copy of a new document, as it was first offered so many days ago. Returns its folder. */
export function leaveDraft(userFolder: string, days: number): string {
  const source = { kind: "draft", resourceId: randomUUID() };
  const createdAt = Date.now() - days * 24 * 60 * 60 * 1000;
  const copy = join(userFolder, config.identity.installerName, "AutoRecover", `draft-${source.resourceId}`);
  mkdirSync(copy, { recursive: true });
  writeFileSync(join(copy, "document.docx"), makeDocument(["Черновик"]));
  const metadata = { version: 1, source, format: "docx", displayName: "Письмо.docx", createdAt, offeredAt: createdAt };
  writeFileSync(join(copy, "metadata.json"), JSON.stringify(metadata));
  return copy;
}
