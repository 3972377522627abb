import {
  ArchiveReader,
  type AssetStub,
  archiveOfParts,
  contentTypeTable,
  type EncodedPackage,
  joinBytes,
  type PackageFailure,
  relationshipsPart,
  relationshipsPathFor,
  relationshipTypes,
  spreadsheetTargetContentTypes,
  writePackage,
} from "@zorvy/core-contracts";
import { ok, type Result, runToEnd, unwrap, VError } from "@zorvy/utils";
import type { SpreadsheetModel } from "../model/SpreadsheetModel.ts";
import { defaultStyles } from "../package/createEmptySpreadsheet.ts";
import { readSpreadsheetPackage } from "../package/readSpreadsheetPackage.ts";
import { SpreadsheetPackage } from "../package/SpreadsheetPackage.ts";

/**
 * A small workbook. In its XML, elements without a prefix are spreadsheet elements, and standard prefixes need no
 * declaration.
 */
export interface WorkbookFixture {
  /**
   * The content of each worksheet's root element, by the sheet's name. The parts are "xl/worksheets/sheet1.xml" and so
   * on.
   */
  sheets?: Record<string, string>;
  /** The content of the workbook's root element, except `sheets`. */
  workbook?: string;
  /** The content of the styles' root element. By default, the styles of a new workbook. */
  styles?: string;
  /** The shared strings: plain text, or the XML of an `si`. */
  strings?: readonly string[];
  /** Additional parts by path, and links by address. */
  parts?: Record<string, FixturePart>;
}

export interface FixturePart {
  /** The complete XML, or bytes. */
  content: string | Uint8Array;
  /** The type of the relationship to the part: its name in `relationshipTypes`, or the type itself. */
  type: keyof typeof relationshipTypes | `http${string}`;
  /** The path of the part that has the relationship. By default, the workbook's main part. */
  from?: string;
  id?: string;
}

const WORKBOOK = "xl/workbook.xml";

/** Creates the file of a fixture. */
export function workbookFile(fixture: WorkbookFixture = {}): Promise<Uint8Array> {
  const { sheets = { Sheet1: "" }, workbook = "", styles, strings } = fixture;
  const entries = Object.keys(sheets).map(
    (name, at) => `<sheet name="${name}" sheetId="${at + 1}" r:id="rId${at + 1}"/>`,
  );
  const parts: Record<string, FixturePart> = {
    [WORKBOOK]: {
      content: `<workbook><sheets>${entries.join("")}</sheets>${workbook}</workbook>`,
      type: "officeDocument",
      from: "",
    },
  };
  for (const [at, content] of Object.values(sheets).entries()) {
    const root = `<worksheet>${content.includes("<sheetData") ? "" : "<sheetData/>"}${content}</worksheet>`;
    parts[`xl/worksheets/sheet${at + 1}.xml`] = { content: root, type: "worksheet" };
  }
  parts["xl/styles.xml"] = { content: styles ? `<styleSheet>${styles}</styleSheet>` : defaultStyles, type: "styles" };
  if (strings) {
    const items = strings.map((item) => (item.startsWith("<") ? item : `<si><t xml:space="preserve">${item}</t></si>`));
    parts["xl/sharedStrings.xml"] = { content: `<sst>${items.join("")}</sst>`, type: "sharedStrings" };
  }
  return archiveOfParts(withRelationships({ ...parts, ...fixture.parts }));
}

function withRelationships(parts: Record<string, FixturePart>): Record<string, string | Uint8Array> {
  const contents: Record<string, string | Uint8Array> = {};
  const types: Record<string, string> = {};
  const targets: Record<string, Record<string, [string, string]>> = {};
  for (const [path, { content, type, from = WORKBOOK, id }] of Object.entries(parts)) {
    const relationship = (relationshipTypes as Record<string, string>)[type] ?? type;
    const ids = (targets[relationshipsPathFor(from)] ??= {});
    const isLink = type === "hyperlink";
    ids[id ?? `rId${Object.keys(ids).length + 1}`] = [relationship, isLink ? path : `/${path}`];
    if (isLink) continue;
    const contentType = spreadsheetTargetContentTypes.get(relationship);
    if (contentType) types[path] = contentType;
    const isText = typeof content === "string" && !path.endsWith(".vml");
    contents[path] = isText ? content.replace(/<(\/?)(?=\w+[\s/>])/g, "<$1s:") : content;
  }
  for (const [path, ids] of Object.entries(targets)) contents[path] = relationshipsPart(ids);
  return { "[Content_Types].xml": contentTypeTable(types), ...contents };
}

/** The file of each opened model. All states of a workbook share its `info`. */
const files = new WeakMap<object, { archive: ArchiveReader; spreadsheet: SpreadsheetPackage }>();

/** Opens a file like the application does. `saveWorkbook` can then save any later state of its model. */
export async function readWorkbook(bytes: Uint8Array): Promise<Result<SpreadsheetModel, PackageFailure>> {
  const archive = ArchiveReader.open(bytes);
  if (!archive.ok) return archive;
  const read = await readSpreadsheetPackage(archive.payload);
  if (!read.ok) return read;
  const { model, source } = read.payload;
  const spreadsheet = new SpreadsheetPackage(model, JSON.parse(JSON.stringify(source)));
  files.set(model.info, { archive: archive.payload, spreadsheet });
  return ok(model);
}

/** Returns the model of a fixture or a file. */
export async function openWorkbook(fixture: WorkbookFixture | Uint8Array = {}): Promise<SpreadsheetModel> {
  const read = await readWorkbook(fixture instanceof Uint8Array ? fixture : await workbookFile(fixture));
  return unwrap(read, (failure) => new VError("The workbook was refused", { additional: failure }));
}

type SaveOptions = Parameters<SpreadsheetPackage["fromModelDeferred"]>[1];

/** Saves a model that was opened with these functions, or a later state of it. New pictures must be embedded. */
export function saveWorkbook(model: SpreadsheetModel, options?: SaveOptions): Uint8Array {
  const file = files.get(model.info);
  if (!file) throw new VError("Only a workbook that was opened from a file can be saved");
  const { archive, spreadsheet } = file;
  const parts: EncodedPackage = Object.create(null);
  for (const [path, part] of Object.entries(runToEnd(spreadsheet.fromModelDeferred(model, options)))) {
    parts[path] = Symbol.iterator in part ? joinBytes([...part]) : part;
  }
  const bytesOf = ({ index }: AssetStub) => {
    const entry = archive.entries[index!]!;
    const packed = archive.readPacked(entry);
    return packed.ok ? packed.payload : unwrap(archive.readUnchecked(entry), () => new VError("A part is damaged"));
  };
  return joinBytes([...writePackage(parts, bytesOf)]);
}

export function saveAndReopen(model: SpreadsheetModel, options?: SaveOptions): Promise<SpreadsheetModel> {
  return openWorkbook(saveWorkbook(model, options));
}

/** Returns the text of a file's parts, by path. */
export function partTextsOf(bytes: Uint8Array): Record<string, string> {
  const archive = unwrap(ArchiveReader.open(bytes), () => new VError("This is no archive"));
  const textOf = (read: Result<Uint8Array, unknown>) => (read.ok ? new TextDecoder().decode(read.payload) : "");
  return Object.fromEntries(archive.entries.map((entry) => [entry.path, textOf(archive.read(entry))]));
}

/** Returns the text of the parts that a save of a model contains, by path. */
export function savedPartTexts(model: SpreadsheetModel, options?: SaveOptions): Record<string, string> {
  return partTextsOf(saveWorkbook(model, options));
}
