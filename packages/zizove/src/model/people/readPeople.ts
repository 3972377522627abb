import type { ContentFile } from "@zorvy/core-contracts";
import { logger } from "@zorvy/signals";
import { findPart } from "../../elements/parts.ts";

/** The account of an author. */
export interface Account {
  userId: string;
  providerId: string;
}

/** Reads the authors with an account, by name. */
export function readPeople(mainFile: ContentFile): Map<string, Account> {
  const accounts = new Map<string, Account>();
  for (const { author, presenceInfo } of findPart(mainFile, "w15:CT_People")?.content.children ?? []) {
    const { userId, providerId } = (presenceInfo ?? {}) as Partial<Account>;
    if (typeof author !== "string" || !userId || !providerId) continue;
    if (accounts.has(author)) {
      const cause = "likely have conflicting files with people";
      logger.warn(`multiple persons with same author field during transformation; ${cause}`, "transformator");
      continue;
    }
    accounts.set(author, { userId, providerId });
  }
  return accounts;
}
