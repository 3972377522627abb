import {
  type AssetStub,
  collectRelationshipIds,
  isAssetStub,
  isEmbeddedStub,
  type PackageSnapshot,
  relationshipTypes,
} from "@zorvy/core-contracts";
import { type OOJSON, OoxmlTransformer } from "@zorvy/ooxml-transformer";
import { fromBase64, isEqual, sum, type Task } from "@zorvy/utils";
import { dataDeserializeDeferred, entryOf, type TypedElement } from "@zorvy/xsd-types";
import type { NodeTypeName, SheetNode } from "../model/PartNode.ts";
import type { SpreadsheetModel } from "../model/SpreadsheetModel.ts";
import { resolveCopiedRelationships } from "../nodes/cloneFromPart.ts";
import { fromModelDeferred, type LinkWriter } from "../nodes/fromModel.ts";
import type { AnyNode } from "../nodes/NodePlan.ts";
import { countSharedStrings, writeSharedStringsXml } from "../xml/writeSharedStringsXml.ts";
import { writeWorksheetXml } from "../xml/writeWorksheetXml.ts";
import { writeCellPictures } from "./cellPictures.ts";
import { isCalculationChainOutdated } from "./isCalculationChainOutdated.ts";
import {
  type PartField,
  type PartKind,
  partKinds,
  pictureAttributes,
  referencedPartFields,
  workbookFields,
  worksheetFields,
} from "./partKinds.ts";
import type { OpenedWorkbook } from "./readSpreadsheetPackage.ts";
import { type Picture, SavedFiles } from "./SavedFiles.ts";
import { type PartFile, relationshipOf, targetsOfType } from "./SpreadsheetSource.ts";
import { writeVmlXml } from "./vmlPart.ts";

/**
 * The parts of a saved workbook by path: a stub for a picture or an unchanged part, otherwise its bytes. The bytes are
 * generated while they are iterated, in steps of a few milliseconds, and only once.
 *
 * Sheets and shared strings can be iterated again. Those that haven't changed are the same object in the next save.
 */
export type WrittenParts = Record<string, AssetStub | Iterable<Uint8Array>>;

/** The sheets and shared strings that were written last, by path, and what they were written from. */
export type WrittenLargeParts = Map<
  string,
  { readonly origin: readonly unknown[]; readonly pieces: Iterable<Uint8Array> }
>;

/** A root node and the part that it is written to. */
interface Placed {
  readonly kind: PartKind;
  readonly node: AnyNode;
  readonly file: PartFile;
}

/** The parts whose nodes can be copied within a workbook and contain relationship ids. */
const holdsCopies: ReadonlySet<PartKind> = new Set([partKinds.wsDr, partKinds.vml]);

/** Writes the parts of a workbook for one save. */
export class PackageWriter {
  readonly #files: SavedFiles;
  readonly #transformer = new OoxmlTransformer();
  /** The parts that are already assigned to a node. */
  readonly #taken = new Set<PartFile>();
  readonly #pending: Placed[] = [];
  readonly #written = new Map<string, Iterable<Uint8Array>>();
  /** The index of the next sheet to be written. */
  #sheet = 0;
  #needsTheme = false;

  /** `roots` are the root nodes of the opened model, by path. */
  constructor(
    private readonly model: SpreadsheetModel,
    private readonly opened: OpenedWorkbook,
    private readonly roots: ReadonlyMap<string | undefined, AnyNode>,
    private readonly rewritesAll: boolean,
    private readonly largeParts: WrittenLargeParts,
  ) {
    this.#files = new SavedFiles(opened.source, opened.model.workbook.part_!.replace(/[^/]*$/, ""));
    this.#transformer.ctx = opened.source.context;
  }

  *write(): Task<WrittenParts> {
    const model: AnyNode = this.model;
    const opened: AnyNode = this.opened.model;
    yield* this.#files.initDeferred();
    const main = this.#files.structure.findFile(opened.workbook.part_)!;
    const isDefault = (field: PartField) => !model[field]?.part_ && isEqual(model[field], opened[field]);

    yield* this.#writePart({ kind: partKinds.workbook, node: model.workbook, file: main });
    for (const field of workbookFields) if (!isDefault(field)) this.#placeAll(main, field, model[field]);
    this.#placeCellPictures(main);
    yield* this.#writePending();
    if (this.#needsTheme || !isDefault("theme")) this.#placeAll(main, "theme", model.theme);
    yield* this.#writePending();

    const { calcChain } = relationshipTypes;
    if (targetsOfType(main, calcChain).length && (yield* isCalculationChainOutdated(this.model, this.opened.model))) {
      main.relationships!.removeRelationship(calcChain, "Type");
    }
    return this.#collect((yield* this.#files.structure.deserializeDeferred("snapshot")).snapshot as PackageSnapshot);
  }

  *#writePending(): Task<void> {
    for (let part = this.#pending.shift(); part; part = this.#pending.shift()) yield* this.#writePart(part);
  }

  /** Assigns the parts that a part refers to, and writes the part itself if it has changed. */
  *#writePart({ kind, node, file }: Placed): Task<void> {
    const origin = this.#files.originOf(file);
    const before = this.roots.get(origin);
    const known = this.opened.source.modelParts[origin!];
    const mayStay = before && !this.rewritesAll && !known!.isOutdated;
    let isSame = !!kind.isLeaf && !!before && isSameLeaf(node, before);
    if (mayStay && isSame) return;

    const namedIds = new Set(known?.namedIds);
    const settled = holdsCopies.has(kind)
      ? resolveCopiedRelationships(kind.type, node as never, (path, id) => {
          const ownId = this.#files.relateLike(file, path, id);
          namedIds.add(ownId);
          return ownId;
        })
      : node;
    const element = yield* elementOf(kind, settled, (type, node, element) => this.#follow(file, type, node, element));
    yield;
    // The elements contain only relationship ids, not the content of the related parts.
    if (!kind.isLeaf && before && (!node.sheetData || node.sheetData.equals(before.sheetData))) {
      isSame = isEqual(element, yield* elementOf(kind, before));
    }
    if (mayStay && isSame) return;

    const root = yield* dataDeserializeDeferred(element, entryOf(kind.type));
    const named = new Set<string>();
    collectRelationshipIds(root, named);
    file.relationships?.retain(({ Id }) => named.has(Id!) || !namedIds.has(Id!));
    this.#needsTheme ||= !isSame && !this.model.theme.part_ && namesTheme(root);
    this.#written.set(file.path, this.#encode(kind, node, root, file.path));
  }

  #encode(kind: PartKind, node: AnyNode, root: OOJSON, path: string): Iterable<Uint8Array> {
    const transformer = this.#transformer;
    if (kind === partKinds.worksheet) {
      const { sheetData } = node;
      return this.#reuse(path, [sheetData, root], () => writeWorksheetXml(root, sheetData, transformer));
    }
    if (kind === partKinds.vml) return writeVmlXml(root, transformer);
    if (kind !== partKinds.sst) return transformer.parseOOJSONDeferred(root);
    const { si } = node;
    const count = sum(this.model.worksheet.map((sheet) => (sheet ? countSharedStrings(sheet.sheetData) : 0)));
    return this.#reuse(path, [si, root, count], () => writeSharedStringsXml(root, si, count, transformer));
  }

  /** Returns the pieces of the last save if they had the same `origin`. Its first item is immutable and large. */
  #reuse(path: string, origin: readonly unknown[], write: () => Iterator<Uint8Array>): Iterable<Uint8Array> {
    const last = this.largeParts.get(path);
    if (last && last.origin[0] === origin[0] && isEqual(last.origin.slice(1), origin.slice(1))) return last.pieces;
    const pieces = { [Symbol.iterator]: write };
    this.largeParts.set(path, { origin, pieces });
    return pieces;
  }

  /** Sets the relationship ids in an element for the content of its node. */
  #follow(file: PartFile, type: NodeTypeName, node: AnyNode, element: TypedElement): void {
    const field = referencedPartFields[type];
    const attribute = pictureAttributes[type];
    if (field && node[field]) this.#followId(file, partKinds[field], node[field], element);
    else if (attribute && node.content) {
      element[attribute] = this.#files.relatePicture(file, node as Picture, node[attribute]);
    } else if (type === "a:CT_GraphicalObjectData" && node.chartSpace) {
      const reference = (element.chart ??= { __type: "c:CT_RelId", __tag: "chart", __prefix: "c" }) as TypedElement;
      this.#followId(file, partKinds.chartSpace, node.chartSpace, reference);
    } else if (type === "s:CT_Hyperlink") this.#followLink(file, node.target, element);
    else if (type === "s:CT_Sheet") this.#followSheet(file, node as SheetNode, element);
    else if (type === "s:CT_Worksheet") for (const field of worksheetFields) this.#placeAll(file, field, node[field]);
  }

  #followId(from: PartFile, kind: PartKind, node: AnyNode, element: TypedElement): void {
    const id = element.id as string | undefined;
    const target = from.relationships?.targets.get(id!);
    // The related part isn't in the model. An old drawing may contain controls, which must not be replaced by the box
    // of a note.
    const isUnread = !!id && !this.roots.has(node.part_) && !this.roots.has(this.#files.originOf(target));
    if (this.#isNeeded(kind, node)) {
      if (!isUnread || !target || kind !== partKinds.vml) element.id = this.#place(from, kind, node, id ? [id] : []);
    } else if (!isUnread) delete element.id;
  }

  #followSheet(from: PartFile, { id, sheetId, chartsheet }: SheetNode, element: TypedElement): void {
    const worksheet = this.model.worksheet[this.#sheet++];
    const node = worksheet ?? chartsheet;
    if (!node) return;
    // A copy has the same id as its original. The part belongs to the original, whichever of them comes first.
    const isOriginal = this.opened.model.workbook.sheets.sheet.some((it) => it.id === id && it.sheetId === sheetId);
    element.id = this.#place(
      from,
      worksheet ? partKinds.worksheet : partKinds.chartsheet,
      node,
      isOriginal ? [id!] : [],
    );
  }

  #followLink(from: PartFile, url: string | undefined, element: TypedElement): void {
    if (url === relationshipOf(from, element.id as string | undefined)?.Target) return;
    if (url) element.id = this.#files.relate(from, relationshipTypes.hyperlink, { url });
    else delete element.id;
  }

  /**
   * Assigns the nodes of a field whose parts aren't referred to by any element, and removes those that are no longer in
   * the field.
   */
  #placeAll(from: PartFile, field: PartField, held: AnyNode | readonly AnyNode[] | undefined): void {
    const kind = partKinds[field];
    const { children = [], targets } = from.relationships ?? {};
    const isRead = (id: string) => this.#files.originOf(targets!.get(id))! in this.opened.source.modelParts;
    const ids = children.flatMap(({ Id, Type }) => (Type === kind.relationship && isRead(Id!) ? [Id!] : []));
    const nodes = [held ?? []].flat().filter((node) => this.#isNeeded(kind, node));
    // Most kinds of parts can only occur once, so a new one replaces an unreadable one.
    if (nodes.length && !ids.length) from.relationships?.removeRelationship(kind.relationship, "Type");
    const kept = nodes.map((node) => this.#place(from, kind, node, ids));
    from.relationships?.retain(({ Id }) => kept.includes(Id!) || !ids.includes(Id!));
  }

  #placeCellPictures(main: PartFile): void {
    const { zorvyRichData } = this.model;
    if (!this.rewritesAll && isEqual(zorvyRichData, this.opened.model.zorvyRichData)) return;
    const [file] = targetsOfType(main, partKinds.zorvyRichData.relationship);
    this.#placeAll(main, "zorvyRichData", { ...writeCellPictures(zorvyRichData), part_: file?.path });
  }

  /** Whether a node needs a part. An empty node doesn't, unless it was already empty in the file. */
  #isNeeded({ isBlank }: PartKind, node: AnyNode): boolean {
    const before = this.roots.get(node.part_);
    return !isBlank?.(node) || (!!before && isBlank(before));
  }

  /**
   * Chooses the part for a root node, and returns the id of the relationship to it. Reuses the part that the node was
   * read from if one of `ids` leads to it and no other node has taken it. Otherwise copies that part, or creates one.
   */
  #place(from: PartFile, kind: PartKind, node: AnyNode, ids: readonly string[]): string {
    const files = this.#files;
    const origin = this.opened.source.modelParts[node.part_]?.type === kind.type ? node.part_ : undefined;
    const targetOf = (id: string | undefined) => from.relationships?.targets.get(id!);
    const id = ids.find((id) => origin && files.originOf(targetOf(id)) === origin && !this.#taken.has(targetOf(id)!));
    const file = targetOf(id) ?? (origin ? files.copy(origin) : files.create(kind.path, kind.contentType));
    this.#taken.add(file);
    this.#pending.push({ kind, node, file });
    return id ?? files.relate(from, kind.relationship, file);
  }

  #collect(snapshot: PackageSnapshot): WrittenParts {
    const parts: WrittenParts = Object.create(null);
    for (const [path, value] of Object.entries(snapshot)) {
      const written = this.#written.get(path);
      if (written || isAssetStub(value)) parts[path] = written ?? (value as AssetStub);
      else if (isEmbeddedStub(value)) parts[path] = [fromBase64(value.contents)];
      else if (value.t_ !== "rel:Relationships" || (value as OOJSON).c_) {
        parts[path] = this.#transformer.parseOOJSONDeferred(value as OOJSON);
      }
    }
    return parts;
  }
}

/** `StringList.equals` skips shared chunks, which `isEqual` wouldn't. */
function isSameLeaf({ si, ...node }: AnyNode, { si: siBefore, ...before }: AnyNode): boolean {
  return isEqual(node, before) && (si === siBefore || si.equals(siBefore));
}

/** Converts the root of a part to a typed element, without the cells or strings, which are written separately. */
function elementOf(kind: PartKind, node: AnyNode, follow?: LinkWriter): Task<TypedElement> {
  return fromModelDeferred(kind.type, (kind === partKinds.sst ? { ...node, si: [] } : node) as never, kind.tag, follow);
}

/** Whether an element uses a colour or font of the theme. */
function namesTheme(element: OOJSON): boolean {
  const { t_: tag, theme, c_: children } = element;
  return theme !== undefined || tag === "a:schemeClr" || tag === "s:scheme" || !!children?.some(namesTheme);
}
