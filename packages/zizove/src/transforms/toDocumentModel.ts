/*
 * Builds a document model from the main part of a package by running a fixed list of steps, each
 * of which names the relationship types of the parts it reads. The steps share one
 * `ImportContext`, whose root is the document that is filled and returned. The first step creates
 * the text, and later ones add definitions, headers and footers, notes, and finally comments and
 * revisions. One entry point works on content that is already there, the other fetches parts just
 * before the step that needs them. Both count the uses of each part up front, so that content is
 * discarded only after its last reader.
 */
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
import { readDocumentSettings } from "../model/document/settingsTransforms.ts";
import { readStylesPart } from "../model/documentStyles/stylesPart.ts";
import { readFontKinds } from "../model/fonts/readFontKinds.ts";
import { type NoteOrder, readNoteOrder } from "../model/notes/noteOrder.ts";
import { readNotes } from "../model/notes/readNotes.ts";
import { readDocNumbering } from "../model/numbering/numberingTransforms.ts";
import { readIgnoredWords } from "../model/observations/ignoredWords.ts";
import { readPeople } from "../model/people/readPeople.ts";
import { readRelationships } from "../model/relationships/readRelationships.ts";
import { readHeadersFooters } from "../model/sections/readHeadersFooters.ts";
import { readTheme } from "../model/theme/themeTransforms.ts";
import { ImportContext, type ImportOptions } from "./contexts/ImportContext.ts";

const TIMER = "Document model creation";

/** Reads the parts that the main part refers to with relationships of certain types. */
interface ImportStep {
  /**
   * This list also decides what is fetched before the step and released after it, so a part that
   * `read` uses has to be named here.
   */
  readonly parts: readonly (keyof typeof relationshipTypes)[];
  /**
   * A step that needs no pauses returns nothing instead of a task.
   */
  read(): Task<void> | void;
}

/** How many more times each part will be read. */
type PartUses = Map<OOXMLFile, number>;

function stepsOf(mainFile: ContentFile, context: ImportContext): ImportStep[] {
  // Assigned while the first step runs and read when the notes step runs, so these two can't
  // change places.
  let noteOrder: NoteOrder;
  return [
    {
      parts: ["intelligence", "footnotes", "endnotes"],
      // Notes are listed here and again in the fourth step, which keeps their content alive in
      // between.
      *read() {
        // Must precede `readBody`, which releases the elements of the text.
        noteOrder = yield* readNoteOrder(mainFile);
        yield* readBody(mainFile, context);
      },
    },
    {
      parts: ["styles", "settings", "numbering", "theme", "fontTable"],
      read: () => readDefinitions(mainFile, context),
    },
    { parts: ["header", "footer"], read: () => readHeadersFooters(mainFile, context) },
    { parts: ["footnotes", "endnotes"], read: () => readNotes(mainFile, noteOrder, context) },
    { parts: ["comments", "commentsExtended", "people"], read: () => readReview(mainFile, context) },
  ];
}

/** Creates the document of a file, starting with its main part. */
export function* toDocumentModelDeferred(mainFile: ContentFile, options?: ImportOptions): Task<DocumentNode> {
  const timer = timeMetrics.time(TIMER);
  const context = new ImportContext(mainFile, options);
  const steps = stepsOf(mainFile, context);
  // All uses are counted before the first step, because a release during the loop relies on
  // complete counts.
  const uses = countSharedPartReferences(mainFile, steps);
  for (const step of steps) {
    // The empty array stands in for a step without a task, since `yield*` needs something to
    // iterate.
    yield* step.read() ?? [];
    if (!options?.releasesParts) continue;
    for (const file of partsOf(step, mainFile)) releasePartAfterUse(file, uses);
  }
  timer.stop();
  return context.root.markAsRead();
}

/**
 * Like `toDocumentModelDeferred`, for a package whose parts are fetched when they are needed, and released after their
 * last use. The package can't be saved afterwards.
 */
export async function* toDocumentModelBoundedDeferred(
  mainFile: ContentFile,
  materialize: (file: PackageFile) => Promise<void>,
  options?: ImportOptions,
): AsyncGenerator<void, DocumentNode, void> {
  const timer = timeMetrics.time(TIMER);
  const context = new ImportContext(mainFile, options);
  // The relationships of the main part have to be there before the uses are counted, as `partsOf`
  // finds the other parts through them.
  await ensureMaterialized(mainFile, materialize);
  const steps = stepsOf(mainFile, context);
  const uses = countSharedPartReferences(mainFile, steps);
  for (const step of steps) {
    // A part that an earlier step has fetched and a later one still needs passes through here
    // without a second fetch.
    for (const file of partsOf(step, mainFile)) await ensureMaterialized(file, materialize);
    yield* step.read() ?? [];
    // The main part counts once, so its content is discarded right after the first step.
    for (const file of partsOf(step, mainFile)) releasePartAfterUse(file, uses);
  }
  timer.stop();
  return context.root.markAsRead();
}

/** Returns the XML parts that a step reads, once per relationship. The first step also reads the main part. */
function partsOf({ parts }: ImportStep, mainFile: ContentFile): OOXMLFile[] {
  // Without relationships there are no children, so `targets` isn't touched below.
  const { children = [], targets } = mainFile.relationships ?? {};
  // Relationships whose target is missing or isn't an XML part are dropped here.
  const found = children
    .filter(({ Type }) => parts.some((part) => relationshipTypes[part] === Type))
    .map(({ Id }) => targets!.get(Id!))
    .filter((file): file is ContentFile => file?.isOOXMLFile() ?? false);
  // The key "intelligence" marks the first step. Moving it to another step would move the use of
  // the main part as well.
  return parts.includes("intelligence") ? [mainFile, ...found] : found;
}

function countSharedPartReferences(mainFile: ContentFile, steps: readonly ImportStep[]): PartUses {
  const uses: PartUses = new Map();
  // A footnotes part with one relationship appears in the first and the fourth step and gets 2.
  // The first step lowers it to 1, the fourth to 0, which discards the content.
  for (const file of steps.flatMap((step) => partsOf(step, mainFile))) uses.set(file, (uses.get(file) ?? 0) + 1);
  return uses;
}

function releasePartAfterUse(file: OOXMLFile, uses: PartUses): void {
  // A part that wasn't counted is treated as having one use left, so it is discarded at once.
  const left = (uses.get(file) ?? 1) - 1;
  uses.set(file, left);
  if (!left) file.discardContent();
}

/** Fetches the content of a part and of its relationships, unless it is there already. */
async function ensureMaterialized(file: OOXMLFile, materialize: (file: PackageFile) => Promise<void>): Promise<void> {
  if (!file.hasDefinedContent) {
    if (!file.isExternal()) throw new PackagePartNotFoundError(`Not found source for ${file.path}`);
    await materialize(file);
  }
  // Catches a `materialize` that finished without providing the content.
  if (!file.hasDefinedContent) throw new PackagePartNotFoundError(`External source did not materialize ${file.path}`);
  // Runs even if the part itself was there already, because its relationships can still be
  // missing.
  if (file.isContentFile() && file.relationships) await ensureMaterialized(file.relationships, materialize);
}

function* readBody(mainFile: ContentFile, context: ImportContext): Task<void> {
  // Checked before the content is read, so that an unsuitable file fails early.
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
    // Only required types raise an error. Other relationships without a target are tolerated, and
    // `partsOf` skips them.
    if (requiredRelationshipTypes.includes(Type!) && !relationships!.targets.has(Id!)) {
      throw new PackagePartNotFoundError(`Not found required file: ${Target}`);
    }
  }
}

/** Reads the data that applies to the whole document. */
function* readDefinitions(mainFile: ContentFile, { root: document, stopCounter }: ImportContext): Task<void> {
  // Each of these parts is optional. Where one is missing, the document keeps the value it was
  // created with.
  const styles = findPart(mainFile, "w:CT_Styles");
  if (styles) yield* readStylesPart(styles.content, document, stopCounter);
  const settings = findPart(mainFile, "w:CT_Settings");
  if (settings) document.settings = readDocumentSettings(settings.content);
  const numbering = findPart(mainFile, "w:CT_Numbering");
  if (numbering) readDocNumbering(numbering.content, document.numbering);
  const theme = findPart(mainFile, "a:CT_OfficeStyleSheet");
  if (theme) document.theme = readTheme(theme.content);
  const fonts = findPart(mainFile, "w:CT_FontsList");
  if (fonts) document.fontKinds = readFontKinds(fonts.content);
}

/** Reads the comments, and the accounts of the authors of comments and revisions. */
function* readReview(mainFile: ContentFile, context: ImportContext): Task<void> {
  const accounts = readPeople(mainFile);
  yield* readComments(mainFile, accounts, context);
  // Belongs to the last step, after the body, headers, footers and notes have been read with the
  // same context.
  context.revisionsBuilder.build(accounts);
}
