/*
 * Holds the tests that a walk runs on a node to decide whether to call a handler. Some look at the
 * node's own kind, some at the kind of its direct parent, and a few at other facts, such as
 * whether the visit starts there. They keep no state of their own, so one test can serve several
 * handlers and visits.
 */
import type { KindGuard } from "../common/Identity.ts";
import * as identities from "../common/identities.ts";
import type { ModelTreeNode } from "../common/ModelTreeNode.ts";
import { isTextNodeBase } from "../model/inline/TextNodeBase.ts";
import { createChildGuard } from "./createChildGuard.ts";
import type { VisitMeta } from "./Walk.ts";

/**
 * Calls `is` on its kind object and keeps back the visit's meta, which a walk passes as second
 * argument. The type predicate gives the handler a narrowed node.
 */
const isKind =
  <Node>(kind: KindGuard<Node>) =>
  (node: unknown): node is Node =>
    kind.is(node);

/**
 * Stands before the object because two of its tests use it while the object is being built. Nodes
 * that are synthetic or have no parent fail it.
 */
const isParagraphChild = createChildGuard(identities.ParagraphIdentity);

/** Tests that select the nodes for a handler. */
export const VisitorKind = {
  // Also passes for the top node of a range, which `visit` enters and `visitChildren` doesn't.
  all: (_node: ModelTreeNode) => true,
  /** The node where the visit starts. */
  OnStart: (node: ModelTreeNode, { parent }: VisitMeta) => node === parent,

  DocumentNode: isKind(identities.DocumentIdentity),
  /** The root of a header, a footer or a comment. */
  LocalRootNode: (node: ModelTreeNode) => node.isLocalRoot,
  HeaderFooter: isKind(identities.AnyHeaderFooterKind),
  HeaderFooterChild: createChildGuard(identities.AnyHeaderFooterKind),
  CommentChild: createChildGuard(identities.CommentKind),
  SectionNode: isKind(identities.SectionIdentity),
  SectionChild: createChildGuard(identities.SectionIdentity),

  TableNode: isKind(identities.TableIdentity),
  TableRowNode: isKind(identities.TableRowIdentity),
  TableCellNode: isKind(identities.TableCellIdentity),
  TableCellNodeChild: createChildGuard(identities.TableCellIdentity),

  ParagraphNode: isKind(identities.ParagraphIdentity),
  ParagraphChild: isParagraphChild,
  TextNode: isKind(identities.TextIdentity),
  /** Text and all other nodes with run formatting, including paragraph marks. */
  TextNodeBase: isTextNodeBase,
  /** A break or a paragraph mark. */
  LineBreak: isKind(identities.LineBreakKind),
  BreakNode: isKind(identities.BreakIdentity),
  TabNode: isKind(identities.TabIdentity),
  BookmarkNode: isKind(identities.BookmarkIdentity),
  TreePictureNode: isKind(identities.TreePictureIdentity),
  // A picture whose direct parent is something other than a paragraph fails. The result is a plain
  // boolean, so it doesn't narrow the node as `TreePictureNode` does.
  TreePictureNodeParagraphChild: (node: ModelTreeNode) =>
    identities.TreePictureIdentity.is(node) && isParagraphChild(node),
  UnsupportedNode: isKind(identities.UnsupportedTreeIdentity),

  CommentRange: isKind(identities.CommentRangeIdentity),
  CommentRangeEnd: isKind(identities.CommentRangeEndIdentity),
  AnyComputedField: isKind(identities.AnyComputedFieldKind),
  PageNumber: isKind(identities.PageNumberIdentity),
  PageReference: isKind(identities.PageReferenceIdentity),
  TocNode: isKind(identities.TocIdentity),
  ComplexFieldHyperlink: isKind(identities.ComplexFieldHyperlinkIdentity),
  ComplexFieldEnd: isKind(identities.ComplexFieldEndIdentity),
};
