import { DocumentKind } from "@zorvy/constants";
import { decodeXmlText, OoxmlTransformer } from "@zorvy/ooxml-transformer";
import type { ArchiveReader } from "../archive/ArchiveReader.ts";
import { normalizePartPath } from "../paths/paths.ts";

/** The main part of a package and the kind of document that it contains. */
export interface MainPart {
  kind: DocumentKind;
  path: string;
}

const usualMainParts: readonly MainPart[] = [
  { kind: DocumentKind.DOC, path: "word/document.xml" },
  { kind: DocumentKind.XLS, path: "xl/workbook.xml" },
];

const CONTENT_TYPES = "[Content_Types].xml";

/** Finds the main part by its usual path, or else by its content type, because some programs use other paths. */
export async function findMainPart(archive: ArchiveReader): Promise<MainPart | undefined> {
  const paths = new Set(archive.entries.map(({ path }) => path));
  return usualMainParts.find(({ path }) => paths.has(path)) ?? (await findByContentType(archive));
}

async function findByContentType(archive: ArchiveReader): Promise<MainPart | undefined> {
  const entry = archive.entries.find(({ path }) => path === CONTENT_TYPES);
  const table = entry && archive.read(entry);
  if (!table?.ok) return;
  const types = await new OoxmlTransformer().parseXML(decodeXmlText(table.payload)).catch(() => undefined);
  for (const { PartName, ContentType } of types?.c_ ?? []) {
    const kind = kindOf(String(ContentType));
    if (kind !== undefined && typeof PartName === "string") return { kind, path: normalizePartPath(PartName) };
  }
}

/** The main parts of templates and of documents with macros have other content types than those of plain documents. */
function kindOf(contentType: string): DocumentKind | undefined {
  if (/(wordprocessingml|ms-word)\..*\.main\+xml$/.test(contentType)) return DocumentKind.DOC;
  if (/(spreadsheetml|ms-excel)\..*\.main\+xml$/.test(contentType)) return DocumentKind.XLS;
}
