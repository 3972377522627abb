/*
 * Saves a document model back into the package it was read from, as a task that yields while the
 * larger parts are written. One ExportContext is shared by the whole save: its transformers are
 * prepared from the main file first, gather state while comments, headers, body text and notes are
 * written, and are read again at the end. Whole moves are determined before any content is
 * written, and people come last.
 */
import { type ContentFile, relationshipTypes } from "@zorvy/core-contracts";
import type { Task } from "@zorvy/utils";
import { ParagraphGlyphIdentity } from "../common/identities.ts";
import { findPart, writePart } from "../elements/parts.ts";
import { writeComments } from "../model/comments/writeComments.ts";
import type { DocumentNode } from "../model/document/DocumentNode.ts";
import { fromDocumentNode } from "../model/document/documentTransforms.ts";
import { isInReadOnlyText } from "../model/document/isInReadOnlyText.ts";
import { writeDocumentSettings } from "../model/document/settingsTransforms.ts";
import { writeStylesPart } from "../model/documentStyles/stylesPart.ts";
import { writeNotes } from "../model/notes/writeNotes.ts";
import { writeDocNumbering } from "../model/numbering/numberingTransforms.ts";
import { writeIgnoredWords } from "../model/observations/ignoredWords.ts";
import { writeRelationships } from "../model/relationships/writeRelationships.ts";
import { MOVE_NAME_ATTRIBUTE } from "../model/revisions/revisionElements.ts";
import { writeMoveRanges } from "../model/revisions/writeMoveRanges.ts";
import { writeHeadersFooters } from "../model/sections/writeHeadersFooters.ts";
import { writeTheme } from "../model/theme/themeTransforms.ts";
import { ExportContext, type ExportOptions } from "./contexts/ExportContext.ts";

/** Writes a document to the parts of its file that the model contains. All other parts stay as they were read. */
export function* updateFromDocumentModelDeferred(
  mainFile: ContentFile,
  document: DocumentNode,
  options?: ExportOptions,
): Task<void> {
  const context = new ExportContext(options);
  options?.elementCache?.begin();
  yield* context.revisionsTransformer.prepare(mainFile);
  context.revisionsTransformer.wholeMoves = findWholeMoves(document);
  writePart(mainFile, writeStylesPart(document), { Type: relationshipTypes.styles, Target: "styles.xml" });
  // A file that has a settings part gets it rewritten even if the settings are unchanged. A file
  // without one only gets it once the settings differ from what was read.
  if (findPart(mainFile, "w:CT_Settings") || !document.isAsRead(document.settings)) {
    writePart(mainFile, writeDocumentSettings(document.settings), {
      Type: relationshipTypes.settings,
      Target: "settings.xml",
    });
  }
  // Skipping unchanged numbering leaves the part of the file exactly as it was, and doesn't add
  // one to a file without lists.
  if (!document.isAsRead(document.numbering)) {
    const numbering = writeDocNumbering(document.numbering, context);
    writePart(mainFile, numbering, { Type: relationshipTypes.numbering, Target: "numbering.xml" });
  }
  if (document.theme && !document.isAsRead(document.theme)) {
    writePart(mainFile, writeTheme(document.theme), { Type: relationshipTypes.theme, Target: "theme/theme.xml" });
  }
  context.peopleTransformer.prepare(mainFile);
  context.boundData.prepare(mainFile);
  yield* writeComments(document, mainFile, context);
  yield* writeHeadersFooters(document, mainFile, context);
  const root = yield* context.revisionsTransformer.withUniqueIds(fromDocumentNode(document, context));
  // Works on the finished element tree of the body, so it has to run before the tree becomes the
  // source of the main file.
  yield* writeMoveRanges(root, context.revisionsTransformer);
  mainFile.setSource(root);
  yield* writeNotes(document, mainFile, context);
  // Must follow the text, which determines the ignored words.
  const { ignoredWords } = context.bookmarksTransformer;
  // With no ignored words, an existing part stays untouched. Otherwise its content is passed on to
  // the writer together with the words.
  if (ignoredWords.size) {
    const intelligence = writeIgnoredWords(ignoredWords, findPart(mainFile, "int2:CT_Intelligence")?.content);
    writePart(mainFile, intelligence, { Type: relationshipTypes.intelligence, Target: "intelligence2.xml" });
  }
  writeRelationships(document.rels, mainFile);
  context.peopleTransformer.writePeople(mainFile);
}

/**
 * Returns the names of moves, made in other programs, that still have text at both their old and their new position.
 */
function findWholeMoves({ revisions }: DocumentNode): Set<string> {
  // The keys are the tags of the revision elements, so that a tag selects its set directly. A
  // revision with a move name must therefore have one of these two tags.
  const names = { moveFrom: new Set<string>(), moveTo: new Set<string>() };
  for (const [, revision] of revisions.revisions) {
    const { __tag: side, [MOVE_NAME_ATTRIBUTE]: name } = revision.unsupported;
    const node = name === undefined ? undefined : revision.getTreeNode();
    // A moved paragraph mark alone doesn't count as remaining text, and neither does text that is
    // read-only.
    if (node && !ParagraphGlyphIdentity.is(node) && !isInReadOnlyText(node))
      names[side as keyof typeof names].add(name);
  }
  // Only names found on both sides remain: with "m1" and "m2" in moveFrom and "m2" in moveTo, the
  // result is "m2".
  return new Set([...names.moveFrom].filter((name) => names.moveTo.has(name)));
}
