import type { CommentRanges } from "../model/comments/CommentRanges.ts";
import type { DocComments } from "../model/comments/DocComments.ts";
import type { DocumentParagraphs } from "../model/document/DocumentParagraphs.ts";
import type { DocGlobalStyles } from "../model/documentStyles/DocGlobalStyles.ts";
import type { DocLatentStyles } from "../model/documentStyles/DocLatentStyles.ts";
import type { DocNumbering } from "../model/numbering/DocNumbering.ts";
import type { RootRelationships } from "../model/relationships/RootRelationships.ts";
import type { DocumentRevisions } from "../model/revisions/DocumentRevisions.ts";
import type { SectionNode } from "../model/sections/SectionNode.ts";
import type { DocumentTheme } from "../model/theme/DocumentTheme.ts";
import type { ModelNode } from "./ModelNode.ts";
import type { ModelTreeNode } from "./ModelTreeNode.ts";

/** What nodes ask of the document that they are part of. The document's class fills it with the real things. */
export interface ModelRoot extends ModelTreeNode {
  /** Makes the running observer follow every change of the document: for results kept in plain caches. */
  observeChanges?(): void;
  /** Whether a part of the document is as it was read, so that the file needs no new one. */
  isAsRead?(part: ModelNode): boolean;
  /** The tracked changes of the document. */
  readonly revisions?: DocumentRevisions;
  readonly comments?: DocComments;
  /** The stretches of text that comments are about. */
  readonly commentRanges?: CommentRanges;
  readonly sections?: readonly SectionNode[];
  readonly background?: { readonly value: string | undefined };
  /** The headers and footers in the order in which they are walked. */
  readonly traversableRoots?: readonly ModelTreeNode[];
  /** Where text finds the colours and fonts that it takes from the theme. */
  readonly theme?: DocumentTheme;
  /** The relationships of the document's main part. */
  readonly rels?: RootRelationships;
  /** The document itself and the roots of all content beside the body. */
  readonly localRoots?: Set<ModelTreeNode>;
  readonly bookmarks?: {
    add(bookmark: ModelTreeNode): void;
    remove(bookmark: ModelTreeNode): void;
    /** An id that no bookmark has. */
    getNextId(): number;
    addEnd(end: ModelTreeNode): void;
    removeEnd(end: ModelTreeNode): void;
    endOf(bookmark: ModelTreeNode): ModelTreeNode | undefined;
    getByName(name: string | undefined): ModelTreeNode | undefined;
  };
  /** The tables of contents. */
  readonly tocs?: Set<ModelTreeNode>;
  /** The styles, where every lookup of formatting ends. */
  readonly styles?: DocGlobalStyles;
  readonly latentStyles?: DocLatentStyles;
  /** The lists. */
  readonly numbering?: DocNumbering;
  /** What can only be said of all paragraphs together, such as their numbers in lists. */
  readonly paragraphs?: DocumentParagraphs;
  readonly settings?: { readonly defaultTabStop: number | undefined; readonly evenAndOddHeaders: boolean | undefined };
}
