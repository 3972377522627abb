import { type ContentFile, relationshipTypes } from "@zorvy/core-contracts";
import type { Task } from "@zorvy/utils";
import type { DocumentNode } from "../model/DocumentNode/DocumentNode.ts";
import { fromDocumentNode } from "../model/DocumentNode/documentTransforms.ts";
import { writeSettings } from "../model/DocumentNode/settingsTransforms.ts";
import { writeRelationships } from "../model/Relationships/writeRelationships.ts";
import { writeHeadersFooters } from "../model/sections/writeHeadersFooters.ts";
import { writePart } from "./common/parts.ts";
import { ExportContext, type ExportOptions } from "./contexts/ExportContext.ts";

/** Writes a document into those parts of its file that the model owns. All others stay as they were read. */
export function* updateFromDocumentModelDeferred(
  mainFile: ContentFile,
  document: DocumentNode,
  options?: ExportOptions,
): Task<void> {
  const context = new ExportContext(options);
  writePart(mainFile, writeSettings(document.settings), { Type: relationshipTypes.settings, Target: "settings.xml" });
  yield* writeHeadersFooters(document, mainFile, context);
  mainFile.setSource(yield* fromDocumentNode(document, context));
  writeRelationships(document.rels, mainFile);
}
