/*
 * Supplies a new document in the same shape as a package read from a file, so that `openFile` can
 * convert both in the same way.
 */
import { DocumentKind } from "@zorvy/constants";
import { type PackageSnapshot, readOoxmlPackage, readParts } from "@zorvy/core-contracts";
import type { ReadPackage } from "../readPackageFile.ts";
import { emptyDocument } from "./emptyDocument.ts";

/** The package that a new document begins with. */
export async function readEmptyPackage(kind: DocumentKind): Promise<ReadPackage> {
  // Any kind other than DOC gets the empty spreadsheet.
  const isDocument = kind === DocumentKind.DOC;
  return {
    mainPart: { kind, path: isDocument ? "word/document.xml" : "xl/workbook.xml" },
    snapshot: await (isDocument ? readParts(emptyDocument) : readEmptySpreadsheet()),
    context: {},
    assets: [],
  };
}

async function readEmptySpreadsheet(): Promise<PackageSnapshot> {
  // Imported on demand, so a worker doesn't load the workbook library here for a text document.
  const { emptySpreadsheet } = await import("@zorvy/workbook");
  return (await readOoxmlPackage(await emptySpreadsheet()))["main.json"];
}
