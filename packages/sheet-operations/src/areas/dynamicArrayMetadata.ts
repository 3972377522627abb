import type { SpreadsheetModel } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";

const NAME = "XLDAPR";

/** The flags keep the mark on its formula through all edits. */
const TYPE = {
  name: NAME,
  minSupportedVersion: 120_000,
  copy: true,
  pasteAll: true,
  pasteValues: true,
  merge: true,
  splitFirst: true,
  rowColShift: true,
  clearFormats: true,
  clearComments: true,
  assign: true,
  coerce: true,
  cellMeta: true,
};

const EXTENSION = {
  uri: "{bdbb8cdc-fa1e-496e-a857-3c3f30c029c3}",
  dynamicArrayProperties: { fDynamic: true, fCollapsed: false },
};

/** Whether the `cm` of a cell marks its array formula as one that spills. Blocks and types are numbered from 1. */
export function isDynamicArrayMark({ metadata }: SpreadsheetModel, cm: number | undefined): boolean {
  const records = metadata.cellMetadata.bk[(cm ?? 0) - 1]?.rc ?? [];
  return records.some(({ t = 0 }) => metadata.metadataTypes.metadataType[t - 1]?.name === NAME);
}

/** Returns the `cm` for a formula that spills. Adds missing entries to the metadata of the workbook. */
export function ensureDynamicArrayMetadata(context: InstructionContext): number {
  const ensure = <Item>(
    path: (string | number)[],
    list: readonly Item[],
    fits: (item: Item) => unknown,
    item: unknown,
  ) => {
    const found = list.findIndex(fits);
    return found < 0 ? context.append(["metadata", ...path], item) : found;
  };
  const isNamed = ({ name }: { name?: string }) => name === NAME;
  const { metadataTypes, futureMetadata, cellMetadata } = context.model.metadata;
  const t = ensure(["metadataTypes", "metadataType"], metadataTypes.metadataType, isNamed, TYPE) + 1;
  const future = ensure(["futureMetadata"], futureMetadata, isNamed, { name: NAME });
  const v = ensure(
    ["futureMetadata", future, "bk"],
    context.model.metadata.futureMetadata[future]!.bk,
    ({ extLst }) => extLst?.ext.some(({ dynamicArrayProperties: mark }) => mark?.fDynamic && !mark.fCollapsed),
    { extLst: { ext: [EXTENSION] } },
  );
  const isMark = ({ rc }: (typeof cellMetadata.bk)[number]) => rc.length === 1 && rc[0]!.t === t && rc[0]!.v === v;
  return ensure(["cellMetadata", "bk"], cellMetadata.bk, isMark, { rc: [{ t, v }] }) + 1;
}
