import { type ContentFile, PackagePartNotFoundError, requiredRelationshipTypes } from "@zorvy/core-contracts";
import { timeMetrics } from "@zorvy/signals";
import type { Task } from "@zorvy/utils";
import { get, type Typed } from "@zorvy/xsd-types";
import { findPart } from "../elements/parts.ts";
import { readComments } from "../model/comments/readComments.ts";
import type { DocumentNode } from "../model/document/DocumentNode.ts";
import { toDocumentNode } from "../model/document/documentTransforms.ts";
import { readSettings } from "../model/document/settingsTransforms.ts";
import { readStylesPart } from "../model/documentStyles/stylesPart.ts";
import { readNoteOrder } from "../model/notes/noteOrder.ts";
import { readNotes } from "../model/notes/readNotes.ts";
import { readDocNumbering } from "../model/numbering/numberingTransforms.ts";
import { readIgnoredWords } from "../model/observations/ignoredWords.ts";
import { readPeople } from "../model/people/readPeople.ts";
import { readRelationships } from "../model/relationships/readRelationships.ts";
import { readHeadersFooters } from "../model/sections/readHeadersFooters.ts";
import { readTheme } from "../model/theme/themeTransforms.ts";
import { ImportContext, type ImportOptions } from "./contexts/ImportContext.ts";

const TIMER = "Document model creation";

/** Makes the document of a file, beginning with its main part. */
export function* toDocumentModelDeferred(mainFile: ContentFile, options?: ImportOptions): Task<DocumentNode> {
  const timer = timeMetrics.time(TIMER);
  const context = new ImportContext(mainFile, options);
  // The tree of the text is gone once it has been read.
  const noteOrder = yield* readNoteOrder(mainFile);
  yield* readBody(mainFile, context);
  readDefinitions(mainFile, context);
  yield* readHeadersFooters(mainFile, context);
  yield* readNotes(mainFile, noteOrder, context);
  yield* readReview(mainFile, context);
  timer.stop();
  return context.root.markAsRead();
}

function* readBody(mainFile: ContentFile, context: ImportContext): Task<void> {
  assertWholeDocument(mainFile);
  const content = (yield* mainFile.readContentDeferred()) as Typed<"w:CT_Document">;
  mainFile.unifyRelationships();
  const intelligence = findPart(mainFile, "int2:CT_Intelligence");
  if (intelligence) context.bookmarksBuilder.ignoredWords = readIgnoredWords(intelligence.content);
  const document = yield* toDocumentNode(content, context);
  readRelationships(mainFile, document.rels);
}

function assertWholeDocument(mainFile: ContentFile): void {
  const { path, relationships } = mainFile;
  if (!mainFile.matchTypeFromConfig(get("w:CT_Document"))) {
    throw new PackagePartNotFoundError(`${path} is no text document`);
  }
  for (const { Id, Type, Target } of relationships?.children ?? []) {
    if (requiredRelationshipTypes.includes(Type!) && !relationships!.targets.has(Id!)) {
      throw new PackagePartNotFoundError(`Not found required file: ${Target}`);
    }
  }
}

/** Reads what holds for all text of the document. */
function readDefinitions(mainFile: ContentFile, { root: document }: ImportContext): void {
  const styles = findPart(mainFile, "w:CT_Styles");
  if (styles) readStylesPart(styles.content, document);
  const settings = findPart(mainFile, "w:CT_Settings");
  if (settings) document.settings = readSettings(settings.content);
  const numbering = findPart(mainFile, "w:CT_Numbering");
  if (numbering) readDocNumbering(numbering.content, document.numbering);
  const theme = findPart(mainFile, "a:CT_OfficeStyleSheet");
  if (theme) document.theme = readTheme(theme.content);
}

/** Reads the comments, and who their authors and those of all tracked changes are. */
function* readReview(mainFile: ContentFile, context: ImportContext): Task<void> {
  const accounts = readPeople(mainFile);
  yield* readComments(mainFile, accounts, context);
  context.revisionsBuilder.build(accounts);
}
