import { randomUUID } from "node:crypto";

/** Returns a short name for a document in the log. The same UUID always gives the same name. */
export function uniqId(uuid: string = randomUUID()): string {
  const LENGTH = 6;
  return Buffer.from(uuid.replaceAll("-", ""), "hex").toString("base64url").slice(0, LENGTH);
}
