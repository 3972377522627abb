import { type EncodedPackage, encodePackageDeferred, type PackageSnapshot } from "@zorvy/core-contracts";
import { type CaptureOptions, runInSlices } from "@zorvy/editor-shared";
import type { OoxmlTransformer } from "@zorvy/ooxml-transformer";
import type { HistoryPoint } from "@zorvy/signals";
import { stopCounter, type Task } from "@zorvy/utils";
import type { DocumentNode, ElementCache, TextDocumentStructure } from "@zorvy/zizove";
import { readUndisturbed } from "../editing/readUndisturbed.ts";
import { documentView } from "../view/DocumentView.ts";

/** How long a step of the export may take. */
const STEP_MS = 4;

/** The package that a document came from. */
export interface SaveTarget {
  structure: TextDocumentStructure;
  /** Has the namespaces of the package's trees. */
  transformer: OoxmlTransformer;
  /** What earlier captures have written. */
  kept: ElementCache;
}

export interface CapturedPackage {
  snapshot: EncodedPackage;
  /** The package has all changes up to this point, and none that came later. */
  point: HistoryPoint;
}

/** Writes a document into the package that it came from, as `readUndisturbed` does it. */
export async function captureDocument(
  document: DocumentNode,
  target: SaveTarget,
  options?: CaptureOptions,
): Promise<CapturedPackage> {
  const { result, point } = await readUndisturbed(document, () => exportPackage(document, target), options);
  // From here on only trees are read that nobody changes.
  return { snapshot: await runInSlices(encodePackageDeferred(result, target.transformer)), point };
}

function* exportPackage(document: DocumentNode, { structure, kept }: SaveTarget): Task<PackageSnapshot> {
  const counter = stopCounter(0, { maximumDurationMilliseconds: STEP_MS });
  yield* structure.updateFromDocumentModelDeferred(document, {
    stopCounter: counter,
    elementCache: kept,
    columnWidthsOf: (table) =>
      document.isAsRead(table) ? undefined : documentView.builder?.layout.columnWidthsOf(table),
  });
  const { main } = yield* structure.deserializeDeferred("main", { externalize: false });
  return main as PackageSnapshot;
}
