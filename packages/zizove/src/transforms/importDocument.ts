import {
  type ContentFile,
  type OOXMLFile,
  type PackageFile,
  PackagePartNotFoundError,
  relationshipTypes,
  requiredRelationshipTypes,
} from "@zorvy/core-contracts";
import { timeMetrics } from "@zorvy/signals";
import type { Task } from "@zorvy/utils";
import { get, type Typed } from "@zorvy/xsd-types";
import { findPart } from "../elements/parts.ts";
import { readComments } from "../model/comments/readComments.ts";
import type { DocumentNode } from "../model/document/DocumentNode.ts";
import { toDocumentNode } from "../model/document/documentTransforms.ts";
import { readSettings } from "../model/document/settingsTransforms.ts";
import { readStylesPart } from "../model/documentStyles/stylesPart.ts";
import { readNotes } from "../model/notes/readNotes.ts";
import { readDocNumbering } from "../model/numbering/numberingTransforms.ts";
import { readIgnoredWords } from "../model/observations/ignoredWords.ts";
import { readPeople } from "../model/people/readPeople.ts";
import { readRelationships } from "../model/relationships/readRelationships.ts";
import { readHeadersFooters } from "../model/sections/readHeadersFooters.ts";
import { readTheme } from "../model/theme/themeTransforms.ts";
import { ImportContext, type ImportOptions } from "./contexts/ImportContext.ts";

const TIMER = "Document model creation";

/** Reads the parts that the main part's relationships of some types lead to. */
interface ImportStep {
  readonly parts: readonly (keyof typeof relationshipTypes)[];
  read(mainFile: ContentFile, context: ImportContext): Task<void> | void;
}

const steps: readonly ImportStep[] = [
  { parts: ["intelligence"], read: readBody },
  { parts: ["styles", "settings", "numbering", "theme"], read: readDefinitions },
  { parts: ["header", "footer"], read: readHeadersFooters },
  { parts: ["footnotes", "endnotes"], read: readNotes },
  { parts: ["comments", "commentsExtended", "people"], read: readReview },
];

/** Makes the document of a file, beginning with its main part. */
export function* toDocumentModelDeferred(mainFile: ContentFile, options?: ImportOptions): Task<DocumentNode> {
  const timer = timeMetrics.time(TIMER);
  const context = new ImportContext(mainFile, options);
  for (const { read } of steps) yield* read(mainFile, context) ?? [];
  timer.stop();
  return context.root.markAsRead();
}

/**
 * The same for a package whose parts lie elsewhere. They are fetched when their turn comes and forgotten afterwards, so
 * the package can't be saved any more.
 */
export async function* toDocumentModelBoundedDeferred(
  mainFile: ContentFile,
  materialize: (file: PackageFile) => Promise<void>,
  options?: ImportOptions,
): AsyncGenerator<void, DocumentNode, void> {
  const ensureMaterialized = async (file: OOXMLFile) => {
    if (!file.hasDefinedContent) {
      if (!file.isExternal()) throw new PackagePartNotFoundError(`Not found source for ${file.path}`);
      await materialize(file);
    }
    if (!file.hasDefinedContent) throw new PackagePartNotFoundError(`External source did not materialize ${file.path}`);
    if (file.isContentFile() && file.relationships) await ensureMaterialized(file.relationships);
  };
  const timer = timeMetrics.time(TIMER);
  const context = new ImportContext(mainFile, options);
  await ensureMaterialized(mainFile);
  for (const { parts, read } of steps) {
    const files = (mainFile.relationships?.children ?? [])
      .filter(({ Type }) => parts.some((part) => relationshipTypes[part] === Type))
      .map(({ Id }) => mainFile.relationships!.targets.get(Id!))
      .filter((file): file is ContentFile => file?.isOOXMLFile() ?? false);
    for (const file of files) await ensureMaterialized(file);
    yield* read(mainFile, context) ?? [];
    for (const file of [mainFile, ...files]) file.discardContent();
  }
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
