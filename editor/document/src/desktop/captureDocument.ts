import { type EncodedPackage, encodePackageDeferred, type PackageSnapshot } from "@zorvy/core-contracts";
import { type CaptureOptions, runInSlices } from "@zorvy/editor-shared";
import type { OoxmlTransformer } from "@zorvy/ooxml-transformer";
import type { HistoryPoint } from "@zorvy/signals";
import { stopCounter, type Task } from "@zorvy/utils";
import type { DocumentNode, ElementCache, TextDocumentStructure } from "@zorvy/zizove";
import { readConsistently } from "../editing/readConsistently.ts";
import { documentView } from "../view/DocumentView.ts";

/** Maximum duration of one step of the export. */
const STEP_MS = 4;

/** The package from which a document was opened. */
export interface SaveTarget {
  structure: TextDocumentStructure;
  /** Contains the XML namespaces of the package. */
  transformer: OoxmlTransformer;
  /** Reused results of earlier captures. */
  kept: ElementCache;
}

export interface CapturedPackage {
  snapshot: EncodedPackage;
  /** The package contains all changes up to this point in the undo history, and no later ones. */
  point: HistoryPoint;
}

/**
 * Saves a document into its package. Restarts if the document is edited meanwhile, as described at `readConsistently`.
 */
export async function captureDocument(
  document: DocumentNode,
  target: SaveTarget,
  options?: CaptureOptions,
): Promise<CapturedPackage> {
  const { result, point } = await readConsistently(document, () => exportPackage(document, target), options);
  // From here on, only data that never changes is read.
  return { snapshot: await runInSlices(encodePackageDeferred(result, target.transformer)), point };
}

function* exportPackage(document: DocumentNode, { structure, kept }: SaveTarget): Task<PackageSnapshot> {
  const counter = stopCounter(0, { maximumDurationMilliseconds: STEP_MS });
  yield* structure.updateFromDocumentModelDeferred(document, {
    stopCounter: counter,
    elementCache: kept,
    columnWidthsOf: (table) =>
      document.isAsRead(table) ? undefined : documentView.builder?.layout.editedColumnWidthsOf(table),
  });
  const { main } = yield* structure.deserializeDeferred("main", { externalize: false });
  return main as PackageSnapshot;
}
