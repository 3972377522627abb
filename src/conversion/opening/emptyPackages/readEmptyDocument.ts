import { DocumentKind } from "@zorvy/constants";
import { readParts } from "@zorvy/core-contracts";
import { getLocale, type Locale, localeTag } from "@zorvy/i18n";
import type { ReadPackage } from "../readPackageFile.ts";
import { emptyDocument } from "./emptyDocument.ts";

/** The language tags that files contain for the languages of the interface. */
const languageTags: Readonly<Record<Locale, string>> = { ru: "ru-RU", en: "en-US", tr: "tr-TR", kk: "kk-KZ" };

/** Regions with their own variety of English. Elsewhere, most people write American English. */
const OWN_ENGLISH = /^en-(GB|IE|AU|NZ|ZA|IN|CA)$/;

/** Returns the package of a new text document in the user's language. */
export async function readEmptyDocument(): Promise<ReadPackage> {
  const mainPart = { kind: DocumentKind.DOC, path: "word/document.xml" };
  const language = OWN_ENGLISH.test(localeTag()) ? localeTag() : languageTags[getLocale()];
  const snapshot = await readParts(emptyDocument(language));
  return { mainPart, snapshot, context: {}, assets: [] };
}
