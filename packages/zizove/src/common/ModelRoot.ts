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

/** The members of a document that its nodes use. The document class implements them. */
export interface ModelRoot extends ModelTreeNode {
  /**
   * Makes the running observer depend on every change of the document. Needed for results that are cached without being
   * observable.
   */
  observeChanges?(): void;
  /**
   * Whether a part of the document is unchanged since it was read, so that its file doesn't need to be written again.
   */
  isAsRead?(part: ModelNode): boolean;
  readonly revisions?: DocumentRevisions;
  readonly comments?: DocComments;
  /** The ranges of text that comments refer to. */
  readonly commentRanges?: CommentRanges;
  readonly sections?: readonly SectionNode[];
  readonly background?: { readonly value: string | undefined };
  /** The headers and footers in the order of traversal. */
  readonly traversableRoots?: readonly ModelTreeNode[];
  /** The colours and fonts of the theme. */
  readonly theme?: DocumentTheme;
  /** The relationships of the main document part. */
  readonly rels?: RootRelationships;
  /** The document itself, and the roots of all content outside the body. */
  readonly localRoots?: Set<ModelTreeNode>;
  readonly bookmarks?: {
    add(bookmark: ModelTreeNode): void;
    remove(bookmark: ModelTreeNode): void;
    /** Returns an unused bookmark id. */
    getNextId(): number;
    addEnd(end: ModelTreeNode): void;
    removeEnd(end: ModelTreeNode): void;
    endOf(bookmark: ModelTreeNode): ModelTreeNode | undefined;
    getByName(name: string | undefined): ModelTreeNode | undefined;
  };
  /** The tables of contents. */
  readonly tocs?: Set<ModelTreeNode>;
  /** The styles, including the default formatting. */
  readonly styles?: DocGlobalStyles;
  readonly latentStyles?: DocLatentStyles;
  /** The numbering definitions and lists. */
  readonly numbering?: DocNumbering;
  /** Data that depends on all paragraphs together, such as numbers in lists. */
  readonly paragraphs?: DocumentParagraphs;
  readonly settings?: { readonly defaultTabStop: number | undefined; readonly evenAndOddHeaders: boolean | undefined };
}
