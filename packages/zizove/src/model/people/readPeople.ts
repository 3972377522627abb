import type { ContentFile } from "@zorvy/core-contracts";
import { findPart } from "../../elements/parts.ts";

/** Whose account stands behind the name of an author. */
export interface Account {
  userId: string;
  providerId: string;
}

/** The authors in a file whose accounts it knows, by their names. */
export function readPeople(mainFile: ContentFile): Map<string, Account> {
  const accounts = new Map<string, Account>();
  for (const { author, presenceInfo } of findPart(mainFile, "w15:CT_People")?.content.children ?? []) {
    const { userId, providerId } = (presenceInfo ?? {}) as Partial<Account>;
    if (typeof author !== "string" || !userId || !providerId || accounts.has(author)) continue;
    accounts.set(author, { userId, providerId });
  }
  return accounts;
}
