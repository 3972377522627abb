import { randomUUID } from "node:crypto";

/** A short name for a document in the log; always the same for the same UUID. */
export function uniqId(uuid: string = randomUUID()): string {
  const LENGTH = 6;
  return Buffer.from(uuid.replaceAll("-", ""), "hex").toString("base64url").slice(0, LENGTH);
}
