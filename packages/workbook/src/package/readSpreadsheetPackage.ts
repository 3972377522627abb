import {
  type ArchiveReader,
  type AssetStub,
  collectRelationshipIds,
  defaultTheme,
  extensionOf,
  isAssetStub,
  type PackageFailure,
  packageSnapshot,
  readParts,
} from "@zorvy/core-contracts";
import { decodeXmlText, isStrictXml, type OOJSON, OoxmlTransformer } from "@zorvy/ooxml-transformer";
import { err, ok, type Result, runToEnd } from "@zorvy/utils";
import type { NodeTypeName, StyleSheetNode, WorksheetNode } from "../model/PartNode.ts";
import type { SpreadsheetModel } from "../model/SpreadsheetModel.ts";
import { createFromObject } from "../nodes/createFromObject.ts";
import type { AnyNode } from "../nodes/NodePlan.ts";
import { fromRaw } from "../nodes/rawNodes.ts";
import { readSharedStringsXml } from "../xml/readSharedStringsXml.ts";
import { readWorksheetXml } from "../xml/readWorksheetXml.ts";
import { readCellPictures } from "./cellPictures.ts";
import { defaultStyles } from "./createEmptySpreadsheet.ts";
import {
  type PartField,
  type PartKind,
  partKinds,
  pictureAttributes,
  referencedPartFields,
  workbookFields,
} from "./partKinds.ts";
import {
  addMissingFormat,
  addMissingStrings,
  addMissingView,
  addSeriesNumbers,
  convertIsoDates,
  repairColumns,
  repairPageScale,
  repairSheet,
  repairSheetEntries,
  repairStyles,
} from "./repairs.ts";
import {
  type ModelPart,
  type PartFile,
  relationshipOf,
  type SpreadsheetSource,
  SpreadsheetStructure,
  targetsOfType,
} from "./SpreadsheetSource.ts";
import { visitNodes } from "./visitNodes.ts";
import { readVmlXml } from "./vmlPart.ts";

/** An opened workbook, and the data of its file that saving needs. */
export interface OpenedWorkbook {
  readonly model: SpreadsheetModel;
  readonly source: SpreadsheetSource;
}

export interface SpreadsheetReadingOptions {
  /** Can change the tree of the workbook's main part before it is converted. The next save then rewrites this part. */
  prepareWorkbook?: (root: OOJSON, part: PartFile) => unknown;
  /** Returns XML that replaces that of a part, or `undefined`. */
  substitute?: (path: string, kind: PartKind) => string | undefined;
  /** Called at the beginning of a stage that is measured. Returns a function that is called at its end. */
  beginStage?: (stage: "parseXml" | "hashAssets") => () => void;
}

/**
 * Reads a workbook without pauses, so it must not run in the renderer. Only the parts in the model and its pictures are
 * decompressed. The `index` of a stub is that of its entry in the archive.
 */
export async function readSpreadsheetPackage(
  archive: ArchiveReader,
  options: SpreadsheetReadingOptions = {},
): Promise<Result<OpenedWorkbook, PackageFailure>> {
  try {
    return ok(await new PackageReader(archive, options).read());
  } catch (error) {
    if (error instanceof Refusal) return err(error.failure);
    throw error;
  }
}

/** Thrown to stop reading from within a nested part. */
class Refusal extends Error {
  constructor(readonly failure: PackageFailure) {
    super(failure.reason);
  }
}

/** The XML of a part, and the fields that were read without creating a tree. */
interface ParsedPart {
  root: OOJSON | undefined;
  fields?: AnyNode;
}

const CONTENT_TYPES = "[Content_Types].xml";

class PackageReader {
  readonly #transformer = new OoxmlTransformer();
  readonly #structure = new SpreadsheetStructure();
  readonly #snapshot = packageSnapshot();
  readonly #modelParts: Record<string, ModelPart> = Object.create(null);
  readonly #nodes = new Map<PartFile, AnyNode | undefined>();
  readonly #pictures = new Set<AssetStub>();
  #isStrict = false;
  #hasDate1904 = false;

  constructor(
    private readonly archive: ArchiveReader,
    private readonly options: SpreadsheetReadingOptions,
  ) {}

  async read(): Promise<OpenedWorkbook> {
    const main = this.#parsing(() => this.#readStructure());
    const { root } = this.#parsing(() => this.#parse(main, partKinds.workbook));
    const entries = root?.c_?.find(({ t_ }) => t_ === "s:sheets")?.c_?.filter(({ t_ }) => t_ === "s:sheet");
    if (root?.t_ !== partKinds.workbook.tag || !entries?.length)
      throw new Refusal({ reason: "damaged", path: main.path });
    const properties = root.c_!.find(({ t_ }) => t_ === "s:workbookPr");
    this.#hasDate1904 = /^(1|true)$/.test(String(properties?.date1904));
    const asRead = JSON.stringify(root);
    repairSheetEntries(entries);
    await this.options.prepareWorkbook?.(root, main);
    const isRepaired = JSON.stringify(root) !== asRead;
    const workbook = addMissingView(this.#convert(main, partKinds.workbook, { root }, isRepaired));

    const parts: AnyNode = {};
    for (const field of [...workbookFields, "theme"] as const) {
      const node = this.#allOfKind(main, field)[0] ?? (await defaultOf(field));
      if (node) parts[field] = node;
    }
    parts.styleSheet = addMissingFormat(this.#repaired(parts.styleSheet as StyleSheetNode, repairStyles));
    const formats = parts.styleSheet.cellXfs.xf.length;
    const worksheet = workbook.sheets.sheet.map(({ id }: AnyNode) => {
      const sheet = this.#behind(main, id, "worksheet") as WorksheetNode | undefined;
      return sheet && this.#repaired(sheet, () => repairPageScale(repairSheet(sheet, formats)));
    });
    parts.sst = { ...parts.sst, si: addMissingStrings(parts.sst.si, worksheet) };
    const zorvyRichData = readCellPictures(this.#allOfKind(main, "zorvyRichData")[0] as never);
    const content = { info: { type: "spreadsheet" }, workbook, worksheet, ...parts, zorvyRichData };
    const model = { ...content, unsupported_: { hasUnsupported: hasUnsupported(content) } } as SpreadsheetModel;

    await this.#hashPictures();
    if (this.#isStrict) this.#makeTransitional();
    return {
      model,
      source: { snapshot: this.#snapshot, context: this.#transformer.ctx, modelParts: this.#modelParts },
    };
  }

  /** Returns the workbook's main part. */
  #readStructure(): PartFile {
    for (const [index, { path, isEncrypted, inflatedSize: size }] of this.archive.entries.entries()) {
      if (isEncrypted) throw new Refusal({ reason: "encrypted", path });
      this.#snapshot[path] = { t_: "asset", index, size };
      const isTable = path.toLowerCase() === CONTENT_TYPES.toLowerCase();
      if (!isTable && extensionOf(path)?.toLowerCase() !== "rels") continue;
      const text = this.#textOf(path);
      this.#isStrict ||= path === "_rels/.rels" && isStrictXml(text);
      this.#snapshot[path] = this.#refusing(path, () => this.#transformer.parseXMLWith(text));
    }
    const main = this.#refusing(CONTENT_TYPES, () => {
      this.#structure.init(this.#snapshot);
      return targetsOfType(this.#structure, partKinds.workbook.relationship)[0];
    });
    if (!main) throw new Refusal({ reason: "damaged" });
    return main;
  }

  /** Returns the roots of the parts with a type of relationship. For most kinds, only the first one is used. */
  #allOfKind(from: PartFile, field: PartField): AnyNode[] {
    const files = targetsOfType(from, partKinds[field].relationship);
    const wanted = field === "pivotTables" ? files : files.slice(0, 1);
    return wanted.flatMap((file) => this.#rootOf(file, partKinds[field]) ?? []);
  }

  /** Returns the root of the part that a relationship leads to, if it is of this kind. */
  #behind(from: PartFile, id: string | undefined, field: PartField): AnyNode | undefined {
    const file = from.relationships?.targets.get(id!);
    const kind = partKinds[field];
    return file && relationshipOf(from, id)?.Type === kind.relationship ? this.#rootOf(file, kind) : undefined;
  }

  #rootOf(file: PartFile, kind: PartKind): AnyNode | undefined {
    if (this.#nodes.has(file))
      return this.#modelParts[file.path]?.type === kind.type ? this.#nodes.get(file) : undefined;
    // Prevents endless recursion if a part refers to itself.
    this.#nodes.set(file, undefined);
    const parsed = this.#parsing(() => this.#parse(file, kind));
    if (parsed.root?.t_ === kind.tag) this.#nodes.set(file, this.#convert(file, kind, parsed));
    return this.#nodes.get(file);
  }

  #parse({ path }: PartFile, kind: PartKind): ParsedPart {
    if (!isAssetStub(this.#snapshot[path]!)) return { root: undefined };
    const text = this.options.substitute?.(path, kind) ?? this.#textOf(path);
    const transformer = this.#transformer;
    return this.#refusing(path, () => {
      if (kind === partKinds.worksheet) {
        const { root, cells } = readWorksheetXml(text, transformer);
        const hasDates = text.includes(' t="d"');
        return { root, fields: { sheetData: hasDates ? convertIsoDates(cells, this.#hasDate1904) : cells } };
      }
      if (kind === partKinds.sst) {
        const { root, items } = readSharedStringsXml(text, transformer);
        return { root, fields: { si: items } };
      }
      return { root: kind === partKinds.vml ? readVmlXml(text, transformer) : transformer.parseXMLWith(text) };
    });
  }

  #convert(file: PartFile, { type }: PartKind, { root, fields }: ParsedPart, isOutdated = false): AnyNode {
    const namedIds = new Set<string>();
    collectRelationshipIds(root!, namedIds);
    this.#modelParts[file.path] = { type, namedIds: [...namedIds], isOutdated: isOutdated || this.#isStrict };
    const node = fromRaw(type, root!, (type, node) => this.#follow(file, type, node));
    return { ...node, ...fields, part_: file.path };
  }

  /** If a repair has changed a node, its part must be written again. */
  #repaired<Node extends { readonly part_?: string }>(node: Node, repair: (node: Node) => Node): Node {
    const repaired = repair(node);
    const part = this.#modelParts[node.part_ ?? ""];
    if (part && repaired !== node) this.#modelParts[node.part_!] = { ...part, isOutdated: true };
    return repaired;
  }

  /** Sets the fields of a node that contain related parts. */
  #follow(file: PartFile, type: NodeTypeName, node: AnyNode): void {
    const fill = (field: string, value: unknown) => value !== undefined && Object.assign(node, { [field]: value });
    const field = referencedPartFields[type];
    const pictureAttribute = pictureAttributes[type];
    if (field) fill(field, this.#behind(file, node.id, field));
    else if (pictureAttribute)
      Object.assign(node, this.#pictureAt(file.relationships?.targets.get(node[pictureAttribute])));
    else if (type === "a:CT_GraphicalObjectData") {
      const chartSpace = this.#behind(file, node.chartReference?.r_id, "chartSpace");
      addSeriesNumbers(chartSpace?.chart?.plotArea ?? {});
      fill("chartSpace", chartSpace);
    } else if (type === "s:CT_Hyperlink") fill("target", relationshipOf(file, node.id)?.Target);
    else if (type === "s:CT_Sheet") {
      if (!this.#behind(file, node.id, "worksheet")) node.unsupportedSheet_ = true;
      fill("chartsheet", this.#behind(file, node.id, "chartsheet"));
    } else if (type === "s:CT_Worksheet") {
      fill("cols", node.cols && { ...node.cols, col: repairColumns(node.cols.col) });
      fill("comments", this.#allOfKind(file, "comments")[0]);
      fill("threadedComments", this.#allOfKind(file, "threadedComments")[0]);
      fill("pivotTables", this.#allOfKind(file, "pivotTables"));
      fill("singleXmlCells", this.#allOfKind(file, "singleXmlCells")[0]);
    }
  }

  #pictureAt(file: PartFile | undefined): AnyNode | undefined {
    const content = file && this.#snapshot[file.path];
    if (!content || !isAssetStub(content)) return undefined;
    this.#pictures.add(content);
    return { content, contentType: file.contentType, contentExtension: extensionOf(file.path) ?? "" };
  }

  /** A damaged picture gets no hash, so it never equals another one. */
  async #hashPictures(): Promise<void> {
    const end = this.options.beginStage?.("hashAssets");
    for (const stub of this.#pictures) {
      const bytes = this.archive.read(this.archive.entries[stub.index!]!);
      if (!bytes.ok) continue;
      const hash = new Uint8Array(await crypto.subtle.digest("SHA-256", bytes.payload as Uint8Array<ArrayBuffer>));
      stub.hash = Array.from(hash, (byte) => byte.toString(16).padStart(2, "0")).join("");
    }
    end?.();
  }

  /** Packages are saved in the transitional form, and no program accepts a mixture of both forms. */
  #makeTransitional(): void {
    for (const [path, value] of Object.entries(this.#snapshot)) {
      if (!isAssetStub(value) || path in this.#modelParts || extensionOf(path)?.toLowerCase() !== "xml") continue;
      const text = this.#textOf(path);
      if (isStrictXml(text)) this.#snapshot[path] = this.#refusing(path, () => this.#transformer.parseXMLWith(text));
    }
  }

  #textOf(path: string): string {
    const bytes = this.archive.read(this.archive.entries[(this.#snapshot[path] as AssetStub).index!]!);
    if (!bytes.ok) throw new Refusal(bytes.error);
    return this.#refusing(path, () => decodeXmlText(bytes.payload));
  }

  #parsing<Value>(read: () => Value): Value {
    const end = this.options.beginStage?.("parseXml");
    const value = read();
    end?.();
    return value;
  }

  #refusing<Value>(path: string, read: () => Value): Value {
    try {
      return read();
    } catch (error) {
      throw new Refusal({ reason: "damaged-xml", path, error });
    }
  }
}

/** Returns the node for a part that is missing in the file, or `undefined` if the field is optional. */
async function defaultOf(field: PartField): Promise<AnyNode | undefined> {
  const { type } = partKinds[field];
  if (field === "sst" || field === "metadata" || field === "persons") return createFromObject(type);
  if (field !== "styleSheet" && field !== "theme") return undefined;
  const { part } = await readParts({ part: field === "theme" ? defaultTheme() : defaultStyles });
  return fromRaw(type, part as OOJSON);
}

/** Extensions are optional by definition, and elements with the prefix "qix" belong to this program. */
function hasUnsupported(model: object): boolean {
  let found = false;
  runToEnd(
    visitNodes(model, (node) => {
      if (found || "uri" in node) return false;
      found =
        node.unsupportedSheet_ || node.unsupported_?.children_?.some(({ __prefix }: AnyNode) => __prefix !== "qix");
      return true;
    }),
  );
  return Boolean(found);
}
