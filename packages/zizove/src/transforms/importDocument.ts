import { type ContentFile, PackagePartNotFoundError } from "@zorvy/core-contracts";
import { timeMetrics } from "@zorvy/signals";
import type { Task } from "@zorvy/utils";
import { get, type Typed } from "@zorvy/xsd-types";
import { readComments } from "../model/comment/readComments.ts";
import type { DocumentNode } from "../model/DocumentNode/DocumentNode.ts";
import { toDocumentNode } from "../model/DocumentNode/documentTransforms.ts";
import { readSettings } from "../model/DocumentNode/settingsTransforms.ts";
import { readStylesPart } from "../model/documentStyles/stylesPart.ts";
import { readNotes } from "../model/notes/readNotes.ts";
import { readDocNumbering } from "../model/numbering/numberingTransforms.ts";
import { readIgnoredWords } from "../model/observations/ignoredWords.ts";
import { readPeople } from "../model/people/readPeople.ts";
import { readRelationships } from "../model/Relationships/readRelationships.ts";
import { readHeadersFooters } from "../model/sections/readHeadersFooters.ts";
import { readTheme } from "../model/theme/themeTransforms.ts";
import { findPart } from "./common/parts.ts";
import { ImportContext, type ImportOptions } from "./contexts/ImportContext.ts";

/** Makes the document of a file, beginning with its main part. */
export function* toDocumentModelDeferred(mainFile: ContentFile, options?: ImportOptions): Task<DocumentNode> {
  const timer = timeMetrics.time("Document model creation");
  const context = new ImportContext(mainFile, options);
  if (!mainFile.matchTypeFromConfig(get("w:CT_Document"))) {
    throw new PackagePartNotFoundError(`${mainFile.path} is no text document`);
  }
  const content = (yield* mainFile.readContentDeferred()) as Typed<"w:CT_Document">;
  mainFile.unifyRelationships();
  const intelligence = findPart(mainFile, "int2:CT_Intelligence");
  if (intelligence) context.bookmarksBuilder.ignoredWords = readIgnoredWords(intelligence.content);
  const document = yield* toDocumentNode(content, context);
  const styles = findPart(mainFile, "w:CT_Styles");
  if (styles) readStylesPart(styles.content, document);
  const settings = findPart(mainFile, "w:CT_Settings");
  if (settings) document.settings = readSettings(settings.content);
  const numbering = findPart(mainFile, "w:CT_Numbering");
  if (numbering) readDocNumbering(numbering.content, document.numbering);
  const theme = findPart(mainFile, "a:CT_OfficeStyleSheet");
  if (theme) document.theme = readTheme(theme.content);
  readRelationships(mainFile, document.rels);
  yield* readHeadersFooters(mainFile, context);
  yield* readNotes(mainFile, context);
  const accounts = readPeople(mainFile);
  yield* readComments(mainFile, accounts, context);
  context.revisionsBuilder.build(accounts);
  timer.stop();
  return document.markAsRead();
}
