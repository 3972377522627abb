import { DocumentKind } from "@zorvy/constants";
import type { ReadPackage } from "../readPackageFile.ts";
import { emptyDocument } from "./emptyDocument.ts";
import { emptySpreadsheet } from "./emptySpreadsheet.ts";
import { readParts } from "./readParts.ts";

/** The package that a new document begins with. */
export async function readEmptyPackage(kind: DocumentKind): Promise<ReadPackage> {
  const isDocument = kind === DocumentKind.DOC;
  return {
    mainPart: { kind, path: isDocument ? "word/document.xml" : "xl/workbook.xml" },
    snapshot: await readParts(isDocument ? emptyDocument : emptySpreadsheet),
    context: {},
    assets: [],
  };
}
