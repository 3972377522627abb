import { createHash } from "node:crypto";
import { isPlainObject, unwrap } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { readWorkbook } from "@zorvy/workbook/testing";
import { assertSame } from "./runOperation.ts";

/** What a save works out, and what only says how something stood in a file. */
const OF_THE_FILE =
  /^(__\w+|part_|order_|source_|spelledOut_|count|uniqueCount|dimension|spans|(mc:)?Ignorable|xml:space|validation_|takenFormat_|external_|hasUnsupported)$/;

/** What has the id of a relationship in its `id`, which a save may change. All others know something by theirs. */
const RELATED =
  /^(sheet|hyperlink|hlink\w+|drawing|legacyDrawing\w*|picture|tablePart|pivotCache|definition|control|oleObject|pageSetup|externalReference)$/;

/** Throws unless the bytes that a workbook was saved as open as the same workbook. */
export async function assertSurvivesSaving(model: SpreadsheetModel, saved: Uint8Array): Promise<void> {
  const [reopened, expected] = [unwrap(await readWorkbook(saved)), model].map((state) =>
    asSaved(withoutLeftovers(state)),
  );
  assertSame(reopened, expected, "After saving and opening", OF_THE_FILE);
}

/**
 * Pictures become their bytes' hashes. Attributes and elements that the schema doesn't allow don't outlive a new
 * writing.
 */
function asSaved(value: unknown, holder = ""): unknown {
  if (Array.isArray(value)) return value.map((item) => asSaved(item, holder));
  // Lengths and shares of colours are written in whole units.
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

/** A file doesn't keep what has only served the comments or the protected ranges that a sheet no longer has. */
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
