import { createHash } from "node:crypto";
import { isPlainObject, unwrap } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { readWorkbook } from "@zorvy/workbook/testing";
import { assertSame } from "./runOperation.ts";

/** Fields that are calculated when a workbook is saved, or that only describe how the file was written. */
const OF_THE_FILE =
  /^(__\w+|part_|order_|source_|spelledOut_|count|uniqueCount|dimension|spans|(mc:)?Ignorable|xml:space|validation_|takenFormat_|external_|hasUnsupported)$/;

/**
 * The elements whose `id` is the id of a relationship, which may change when the workbook is saved. The `id` of other
 * elements must stay the same.
 */
const RELATED =
  /^(sheet|hyperlink|hlink\w+|drawing|legacyDrawing\w*|picture|tablePart|pivotCache|definition|control|oleObject|pageSetup|externalReference)$/;

/** Throws an error unless the saved file opens as the same workbook. */
export async function assertSurvivesSaving(model: SpreadsheetModel, saved: Uint8Array): Promise<void> {
  const [reopened, expected] = [unwrap(await readWorkbook(saved)), model].map((state) =>
    asSaved(withoutLeftovers(state)),
  );
  assertSame(reopened, expected, "After saving and opening", OF_THE_FILE);
}

/**
 * Returns a value as it is after saving and opening: pictures are replaced by the hashes of their bytes, and attributes
 * and elements that the schema doesn't allow are removed.
 */
function asSaved(value: unknown, holder = ""): unknown {
  if (Array.isArray(value)) return value.map((item) => asSaved(item, holder));
  // Files store lengths and colour shares in whole units.
  if (typeof value === "number") return Number(value.toFixed(6));
  if (!isPlainObject(value)) return value;
  if (value.t_ === "asset") return value.hash;
  if (value.t_ === "embedded") return createHash("sha256").update(`${value.contents}`, "base64").digest("hex");
  const isKept = (name: string) => {
    if (name === "id") return !RELATED.test(holder);
    const isLost = /^(:|r:)|^(r_id|relid|embed)$/.test(name) || (name === "unsupported_" && holder === "font");
    return !isLost && !OF_THE_FILE.test(name);
  };
  const kept = Object.entries(value).filter(([name]) => isKept(name));
  const saved = kept.map(([name, held]) => [name, asSaved(held, name)] as const);
  const saysNothing = (held: unknown) => (Array.isArray(held) || isPlainObject(held)) && !Object.keys(held).length;
  return Object.fromEntries(saved.filter(([, held]) => !saysNothing(held)));
}

/** Removes the data of deleted comments and protected ranges, which isn't saved. */
function withoutLeftovers(model: SpreadsheetModel): unknown {
  const worksheet = model.worksheet.map((sheet) => {
    if (!sheet) return undefined;
    const { comments, legacyDrawing, protectedRanges, singleXmlCells } = sheet;
    return {
      ...sheet,
      comments: comments.commentList.comment.length && [comments.authors, comments.commentList],
      legacyDrawing: legacyDrawing.vml.shapes,
      singleXmlCells: singleXmlCells?.singleXmlCell ?? [],
      protectedRanges: protectedRanges?.protectedRange ?? [],
    };
  });
  return { ...model, worksheet };
}
