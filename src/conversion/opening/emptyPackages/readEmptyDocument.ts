import { DocumentKind } from "@zorvy/constants";
import { readParts } from "@zorvy/core-contracts";
import type { ReadPackage } from "../readPackageFile.ts";
import { emptyDocument } from "./emptyDocument.ts";

/** The package that a new text document begins with. */
export async function readEmptyDocument(): Promise<ReadPackage> {
  const mainPart = { kind: DocumentKind.DOC, path: "word/document.xml" };
  return { mainPart, snapshot: await readParts(emptyDocument), context: {}, assets: [] };
}
