import { randomUUID } from "node:crypto";
import { DocumentKind } from "@zorvy/constants";
import {
  documentContentTypes,
  isPackageStub,
  type MainPart,
  newRelationshipId,
  type PackageSnapshot,
  readParts,
  relationshipsPathFor,
  relationshipTypes,
  resolveRelationshipTarget,
} from "@zorvy/core-contracts";
import type { OOJSON } from "@zorvy/ooxml-transformer";
import { VError } from "@zorvy/utils";

export interface DocumentIdOptions {
  /** Replaces the id of the file. */
  replaceId?: string;
  /** The id of a file without one. */
  fallbackId?: string;
}

const ID_ELEMENT = "qix:docId";
const SETTINGS = "word/settings.xml";

/**
 * The id is the name of the folder with the application's data about a document, so not every id from a file is
 * allowed.
 */
const usableId = /^[\da-z-]{1,64}$/i;

/**
 * Returns the id by which the application recognizes a document, even after its file was moved. If a file has no valid
 * id, one is added to the snapshot, so the next save writes it.
 */
export async function ensureDocumentId(
  snapshot: PackageSnapshot,
  { kind, path }: MainPart,
  { replaceId, fallbackId }: DocumentIdOptions,
): Promise<string> {
  const container = kind === DocumentKind.DOC ? await settingsOf(snapshot, path) : workbookOf(snapshot, path);
  addIgnorablePrefix(container, "qix");
  const children = container.c_!;
  const stored = children.find(({ t_ }) => t_ === ID_ELEMENT)?.["qix:val"];
  const storedId = String(stored ?? "").replace(/^\{|\}$/g, "");
  if (replaceId === undefined && usableId.test(storedId)) return storedId;

  const id = replaceId ?? (fallbackId && usableId.test(fallbackId) ? fallbackId : randomUUID());
  container.c_ = [...children.filter(({ t_ }) => t_ !== ID_ELEMENT), { t_: ID_ELEMENT, "qix:val": `{${id}}` }];
  return id;
}

const defaultSettings = `
  <w:settings mc:Ignorable="w15">
    <w:zoom w:percent="100"/>
    <w:proofState w:grammar="clean"/>
    <w:defaultTabStop w:val="720"/>
    <w:characterSpacingControl w:val="doNotCompress"/>
    <w:decimalSymbol w:val=","/>
    <w:listSeparator w:val=";"/>
    <w15:chartTrackingRefBased/>
  </w:settings>`;

async function settingsOf(snapshot: PackageSnapshot, mainPart: string): Promise<OOJSON> {
  const known = findSettings(snapshot, mainPart);
  const path = known ?? SETTINGS;
  if (!known) linkSettings(snapshot, mainPart);
  const settings = treeAt(snapshot, path);
  if (settings?.c_?.length) return settings;
  const defaults = treeAt(await readParts({ [path]: defaultSettings }), path)!;
  if (!settings) return (snapshot[path] = defaults);
  settings.c_ = defaults.c_;
  return settings;
}

function findSettings(snapshot: PackageSnapshot, mainPart: string): string | undefined {
  const relationships = treeAt(snapshot, relationshipsPathFor(mainPart))?.c_;
  const target = relationships?.find(({ Type }) => Type === relationshipTypes.settings)?.Target;
  return typeof target === "string" ? resolveRelationshipTarget(target, mainPart) : undefined;
}

/** Adds a relationship to the settings. Without one, the part would neither be found nor saved. */
function linkSettings(snapshot: PackageSnapshot, mainPart: string): void {
  const path = relationshipsPathFor(mainPart);
  const relationships = treeAt(snapshot, path) ?? { t_: "rel:Relationships" };
  const link = { Id: newRelationshipId(), Type: relationshipTypes.settings, Target: `/${SETTINGS}` };
  relationships.c_ = [...(relationships.c_ ?? []), { t_: "rel:Relationship", ...link }];
  snapshot[path] = relationships;
  const types = treeAt(snapshot, "[Content_Types].xml");
  const type = { PartName: `/${SETTINGS}`, ContentType: documentContentTypes.settings };
  types?.c_?.push({ t_: "ct:Override", ...type });
}

function workbookOf(snapshot: PackageSnapshot, path: string): OOJSON {
  const workbook = treeAt(snapshot, path);
  if (!workbook) throw new VError("No workbook in document!");
  if (!workbook.c_?.length) throw new VError("Empty workbook");
  return workbook;
}

function treeAt(snapshot: PackageSnapshot, path: string): OOJSON | undefined {
  const value = snapshot[path];
  return value && !isPackageStub(value) ? value : undefined;
}

function addIgnorablePrefix(element: OOJSON, prefix: string): void {
  const listed = element["mc:Ignorable"];
  const prefixes = typeof listed === "string" ? listed.split(" ") : [];
  if (!prefixes.includes(prefix)) element["mc:Ignorable"] = [...prefixes, prefix].join(" ");
}
