import { type AssetStub, isAssetStub, relationshipTypes, spreadsheetContentTypes } from "@zorvy/core-contracts";
import { decodeXmlText, type OOJSON, OoxmlTransformer } from "@zorvy/ooxml-transformer";
import type { Task } from "@zorvy/utils";
import type { PartNode } from "../model/PartNode.ts";
import type { SpreadsheetModel } from "../model/SpreadsheetModel.ts";
import type { AnyNode } from "../nodes/NodePlan.ts";
import { fromRaw } from "../nodes/rawNodes.ts";
import { PackageWriter, type WrittenLargeParts, type WrittenParts } from "./PackageWriter.ts";
import { type SpreadsheetSource, SpreadsheetStructure, targetsOfType } from "./SpreadsheetSource.ts";
import { visitNodes } from "./visitNodes.ts";

/** Reading more than this takes a moment. */
const LARGE = 1024 ** 2;

/** The file that a workbook was opened from. Any later state of the workbook can be saved into it. */
export class SpreadsheetPackage {
  #roots: ReadonlyMap<string | undefined, AnyNode> | undefined;
  readonly #largeParts: WrittenLargeParts = new Map();

  /** Takes the result of `readSpreadsheetPackage`. */
  constructor(
    readonly opened: SpreadsheetModel,
    private readonly source: SpreadsheetSource,
  ) {}

  /**
   * Returns the parts of a workbook. Unchanged parts are copied from the opened file, unless `rewritesAll` is set. Has
   * no side effects, so the same workbook always gives the same parts.
   */
  *fromModelDeferred(model: SpreadsheetModel, { rewritesAll = false } = {}): Task<WrittenParts> {
    this.#roots ??= yield* findRoots(this.opened);
    const opened = { model: this.opened, source: this.source };
    return yield* new PackageWriter(model, opened, this.#roots, rewritesAll, this.#largeParts).write();
  }

  /** Reads the records of a pivot cache, which aren't in the model. `bytesOf` returns the bytes of a stub. */
  async readPivotRecords(
    definition: PartNode<"s:CT_PivotCacheDefinition">,
    bytesOf: (stub: AssetStub) => Promise<Uint8Array>,
  ): Promise<PartNode<"s:CT_PivotCacheRecords"> | undefined> {
    const file = this.#readStructure().findFile(definition.part_ ?? "");
    const part = file && targetsOfType(file, relationshipTypes.pivotCacheRecords)[0]?.deserialize();
    if (!part) return undefined;
    const root = isAssetStub(part) ? await new OoxmlTransformer().parseXML(decodeXmlText(await bytesOf(part))) : part;
    return fromRaw("s:CT_PivotCacheRecords", root as OOJSON);
  }

  /** Whether the records of a pivot cache exceed `limit` bytes, so that reading them needs a progress message. */
  hasLargePivotRecords(limit = LARGE): boolean {
    return Array.from(this.#readStructure().iterate()).some(({ path, contentType }) => {
      const value = this.source.snapshot[path];
      const isHeld = contentType === spreadsheetContentTypes.pivotCacheRecords && !!value && isAssetStub(value);
      return isHeld && (value.size ?? 0) > limit;
    });
  }

  #readStructure(): SpreadsheetStructure {
    const structure = new SpreadsheetStructure();
    structure.init(this.source.snapshot);
    return structure;
  }
}

function* findRoots(model: SpreadsheetModel): Task<Map<string, AnyNode>> {
  const roots = new Map<string, AnyNode>();
  yield* visitNodes(model, (node) => {
    if (typeof node.part_ === "string") roots.set(node.part_, node);
    return node !== model.sst && node !== model.styleSheet;
  });
  return roots;
}
