import type { ArchiveReader } from "@zorvy/core-contracts";
import type { FirstRows } from "@zorvy/desktop-ipc";
import type { OOJSON } from "@zorvy/ooxml-transformer";
import { runToEnd } from "@zorvy/utils";
import { packModel, readSpreadsheetPackage } from "@zorvy/workbook";
import { sheetWithoutCells, type TruncatedSheet, truncateSharedStrings, truncateSheet } from "./truncateSheet.ts";

/** If a sheet has fewer bytes of XML, the whole sheet opens almost as fast. */
const LONG = 8_000_000;

const SHARED_STRING = /\st="s"[^>]*>\s*(?:<f[^<]*<\/f>\s*)?<v>(\d+)</g;

/**
 * Returns a model with little more than the visible rows, if the workbook opens on a sheet with at least `long` bytes.
 */
export async function readFirstRows(archive: ArchiveReader, long = LONG): Promise<FirstRows | undefined> {
  if (!archive.entries.some(({ inflatedSize, path }) => inflatedSize >= long && path.endsWith(".xml")))
    return undefined;
  const entryAt = (path: string) => archive.entries.find((entry) => entry.path === path)!;
  const contentOf = (path: string) => {
    const content = archive.readAhead(entryAt(path));
    return content.ok ? asBuffer(content.payload) : undefined;
  };
  let active: string | undefined;
  let short: TruncatedSheet | undefined;
  const read = await readSpreadsheetPackage(archive, {
    prepareWorkbook(root, { relationships }) {
      active = relationships?.targets.get(activeSheetOf(root) ?? "")?.path;
      const sheet = active && entryAt(active).inflatedSize >= long && contentOf(active);
      short = sheet ? truncateSheet(sheet) : undefined;
    },
    substitute(path, { tag }) {
      if (tag === "s:worksheet")
        return (path === active && short?.xml) || sheetWithoutCells(asBuffer(archive.readStart(entryAt(path))));
      if (tag !== "s:sst") return undefined;
      const strings = contentOf(path);
      const indexes = Array.from(short?.xml.matchAll(SHARED_STRING) ?? [], ([, index]) => Number(index));
      return (
        strings &&
        truncateSharedStrings(
          strings,
          indexes.reduce((most, index) => Math.max(most, index + 1), 0),
        )
      );
    },
  });
  return short && read.ok ? { pieces: runToEnd(packModel(read.payload.model)), rows: short.rows } : undefined;
}

/** Returns the relationship id of the sheet on which a workbook opens, unless that sheet is hidden. */
function activeSheetOf({ c_ = [] }: OOJSON): string | undefined {
  const childrenOf = (name: string) => c_.find(({ t_ }) => t_ === name)?.c_ ?? [];
  const sheet = childrenOf("s:sheets")[Number(childrenOf("s:bookViews")[0]?.activeTab ?? 0)];
  return sheet && (sheet.state ?? "visible") === "visible" ? String(sheet["r:id"]) : undefined;
}

function asBuffer({ buffer, byteOffset, length }: Uint8Array): Buffer {
  return Buffer.from(buffer, byteOffset, length);
}
