/*
 * Collects the accounts from the people part into a map by author name, and gives an empty map
 * when there is no such part.
 */
import type { ContentFile } from "@zorvy/core-contracts";
import { logger } from "@zorvy/signals";
import { findPart } from "../../elements/parts.ts";

export interface AuthorAccount {
  userId: string;
  providerId: string;
}

/** Reads the authors with an account, by name. */
export function readPeople(mainFile: ContentFile): Map<string, AuthorAccount> {
  const accounts = new Map<string, AuthorAccount>();
  for (const { author, presenceInfo } of findPart(mainFile, "w15:CT_People")?.content.children ?? []) {
    const { userId, providerId } = (presenceInfo ?? {}) as Partial<AuthorAccount>;
    // Both ids are required, so people without `presenceInfo` are left out.
    if (typeof author !== "string" || !userId || !providerId) continue;
    // The first account with a name wins; later ones are only logged.
    if (accounts.has(author)) {
      const cause = "likely have conflicting files with people";
      logger.warn(`multiple persons with same author field during transformation; ${cause}`, "transformator");
      continue;
    }
    accounts.set(author, { userId, providerId });
  }
  return accounts;
}
