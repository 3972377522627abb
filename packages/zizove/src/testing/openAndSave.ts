import {
  contentTypes,
  documentContentTypes,
  type PackageSnapshot,
  packageSnapshot,
  relationshipsPathFor,
  relationshipTypes,
} from "@zorvy/core-contracts";
import { namespaceByPrefix, type OOJSON, OoxmlTransformer } from "@zorvy/ooxml-transformer";
import { readChunk } from "../chunk/readChunk.ts";
import { writeChunk } from "../chunk/writeChunk.ts";
import { ZizoveModel } from "../common/ZizoveModel.ts";
import type { DocumentNode } from "../model/document/DocumentNode.ts";
import type { ExportOptions } from "../transforms/contexts/ExportContext.ts";
import type { ImportOptions } from "../transforms/contexts/ImportContext.ts";
import { TextDocumentStructure } from "../transforms/TextDocumentStructure.ts";

const declarations = [...namespaceByPrefix].map(([prefix, namespace]) => ` xmlns:${prefix}="${namespace}"`).join("");

/**
 * Parts of the XML that tests don't compare: the XML declaration, namespaces, and the value of switches that are on.
 */
const withoutMeaning = /<\?.*?\?>| (xmlns:\w+|mc:Ignorable)="[^"]*"| w:val="1"(?=\/>)/g;

const partTypes = { ...contentTypes, ...documentContentTypes };

type PartKind = keyof typeof partTypes & keyof typeof relationshipTypes;

/**
 * Parts other than the main one, as XML by kind: `{ styles: "<w:styles>…</w:styles>" }`. Further parts of the same kind
 * have a number after the name. The name is also the id of the part's relationship.
 */
export type AdditionalParts = { [name in `${PartKind}${"" | 2 | 3 | 4}`]?: string };

const kindOf = (name: string) => name.replace(/\d$/, "") as PartKind;

/** Text elements with spaces or line breaks at the start or end. They need `xml:space`. */
const outerBlanks = /<w:(t|delText)>(?=[ \n]|[^<]*[ \n]<)/g;

/** Creates the package of a text document with this body. Namespaces and `xml:space` are added. */
export async function documentPackage(body: string, parts: AdditionalParts = {}): Promise<PackageSnapshot> {
  const kinds = Object.keys(parts) as (keyof AdditionalParts)[];
  const relationships = kinds.map(
    (kind) => `<rel:Relationship Id="${kind}" Type="${relationshipTypes[kindOf(kind)]}" Target="${kind}.xml"/>`,
  );
  const types = kinds.map(
    (kind) => `<ct:Override PartName="/word/${kind}.xml" ContentType="${partTypes[kindOf(kind)]}"/>`,
  );
  const main = `<ct:Override PartName="/word/document.xml" ContentType="${documentContentTypes.document}"/>`;
  const root = `<rel:Relationship Id="main" Type="${relationshipTypes.officeDocument}" Target="word/document.xml"/>`;
  const texts: Record<string, string> = {
    "[Content_Types].xml": `<ct:Types>${main}${types.join("")}</ct:Types>`,
    "_rels/.rels": `<rel:Relationships>${root}</rel:Relationships>`,
    "word/document.xml": `<w:document><w:body>${body}</w:body></w:document>`,
    [relationshipsPathFor("word/document.xml")]: `<rel:Relationships>${relationships.join("")}</rel:Relationships>`,
  };
  for (const kind of kinds) texts[`word/${kind}.xml`] = parts[kind]!;
  const transformer = new OoxmlTransformer();
  const snapshot = packageSnapshot();
  for (const path in texts) {
    snapshot[path] = await transformer.parseXML(
      texts[path]!.replace(/^<[^\s/>]+/, `$&${declarations}`).replace(outerBlanks, '<w:$1 xml:space="preserve">'),
    );
  }
  return snapshot;
}

export function openPackage(snapshot: PackageSnapshot): TextDocumentStructure {
  const structure = new TextDocumentStructure();
  structure.init(snapshot);
  return structure;
}

/**
 * Reads a package in a model without reactivity, as the worker does, and returns the chunk that it sends to the
 * renderer.
 */
export function importWithoutReactivity(snapshot: PackageSnapshot, options?: ImportOptions) {
  return new ZizoveModel({ reactive: false }).run(() => writeChunk(openPackage(snapshot).toDocumentModel(options)));
}

/**
 * Opens a document in a model without reactivity, sends it to a reactive one, applies `change`, and saves it. Returns
 * the XML of the body, and of other parts by their paths within "word/".
 */
export async function openAndSave(
  body: string,
  {
    parts,
    prepare,
    options,
    change,
    exportOptions,
  }: {
    parts?: AdditionalParts;
    prepare?: (snapshot: PackageSnapshot) => void;
    options?: ImportOptions;
    change?: (document: DocumentNode) => void;
    exportOptions?: ExportOptions;
  } = {},
): Promise<{ body: string; part(path: string): string | undefined }> {
  const snapshot = await documentPackage(body, parts);
  prepare?.(snapshot);
  const chunk = JSON.stringify(importWithoutReactivity(snapshot, options));
  const saved = new ZizoveModel().run(() => {
    const structure = openPackage(snapshot);
    const document = readChunk(JSON.parse(chunk)) as DocumentNode;
    change?.(document);
    return structure.updateFromDocumentModel(document, exportOptions).deserialize()["main.json"] as PackageSnapshot;
  });
  const part = (path: string) => {
    const element = saved[`word/${path}`] as OOJSON | undefined;
    return element && new OoxmlTransformer().parseOOJSON(element).replace(withoutMeaning, "");
  };
  return { body: /<w:body[^>]*>(.*)<\/w:body>/s.exec(part("document.xml")!)![1]!, part };
}
