/*
 * Writes diagnostics for instructions that failed. `logFailure` immediately logs an error with the
 * types and paths of the bundle's instructions, while `logSstStateSnapshot` first waits for hashes
 * and then logs an info entry. Both include the bundle's id, by which their entries can be
 * matched.
 */
import { logger } from "@zorvy/signals";
import { groupBy, toBase64 } from "@zorvy/utils";
import { type SpreadsheetModel, textOfRichText } from "@zorvy/workbook";

import { SheetOp } from "../instruction/SheetOp.ts";

const CATEGORY = "transformator";

/** The loggable part of an instruction: never its content. */
interface Summary {
  readonly t: string;
  readonly path: unknown;
}

/**
 * Maps a group name to its instruction types. A type that is in none of the lists is logged as
 * "other".
 */
const GROUPS: Readonly<Record<string, readonly string[]>> = {
  element: [SheetOp.UpdateElement, SheetOp.InsertElement, SheetOp.DeleteElement, SheetOp.MoveElement],
  cells: [SheetOp.UpdateCells, SheetOp.InsertCells, SheetOp.DeleteCells, SheetOp.UpdateColumns, SheetOp.UpdateRows],
  sheet: [SheetOp.AddWorksheet, SheetOp.DeleteWorksheet, SheetOp.MoveWorksheet],
};

/** Commands can come from other users, so nothing in `cmd` is assumed to be valid. */
export function logFailure(
  error: unknown,
  cmd: { readonly bundle: readonly Summary[]; readonly bundleId?: number },
  instruction: Summary | undefined,
  isUserCommand = false,
): void {
  // The declared type isn't enforced at run time, so anything but an array is logged as an empty
  // bundle.
  const bundle: readonly Summary[] = Array.isArray(cmd.bundle) ? cmd.bundle : [];
  const summarize = (step: Summary | undefined) => ({ t: step?.t, path: step?.path });
  const group = Object.entries(GROUPS).find(([, ops]) => ops.includes(instruction?.t ?? ""));
  // `indexOf` compares by identity, so the caller must pass the very object from the bundle. An
  // equal copy gets the index -1.
  const additional = {
    bundleId: cmd.bundleId,
    isUserCommand,
    bundleInfo: bundle.map(summarize),
    instructionInfo: summarize(instruction),
    instructionGroup: group?.[0] ?? "other",
    instructionIndex: bundle.indexOf(instruction!),
  };
  logger.error("Failed to execute instruction", CATEGORY, { error, additional });
}

/** Logs hashes of the shared strings, so that those of two users can be compared without revealing any text. */
export async function logSstStateSnapshot(
  { si }: SpreadsheetModel["sst"],
  bundleId: number | undefined,
  isBundleSource = false,
): Promise<void> {
  // Rich text is reduced to its text, so it counts as a duplicate of a plain string with the same
  // text.
  const entries = Array.from(si, (item, index) => ({
    index,
    text: typeof item === "string" ? item : textOfRichText(item),
  }));
  // Keeps one group per repeated text. A text at the indexes 0 and 11 gives a `duplicatesCount` of
  // 1 but two entries in `duplicates`.
  const duplicated = [...groupBy(entries, ({ text }) => text).values()].filter((same) => same.length > 1);
  const digest = async ({ index, text }: (typeof entries)[number]) => {
    const hash = await crypto.subtle.digest("SHA-256", new TextEncoder().encode(text));
    return { index, hash: toBase64(new Uint8Array(hash)) };
  };
  // `Promise.all` keeps the order of the entries. Lists with fewer than ten strings are hashed
  // completely.
  const sstInfo = {
    bundleId,
    isBundleSource,
    totalCount: si.length,
    last10Entries: await Promise.all(entries.slice(-10).map(digest)),
    duplicatesCount: duplicated.length,
    ...(duplicated.length > 0 && { duplicates: await Promise.all(duplicated.flat().map(digest)) }),
  };
  logger.info("SST state snapshot", CATEGORY, { additional: { sstInfo } });
}
