import { anyOfIdentities } from "./Identity.ts";
import {
  BookmarkEndIdentity,
  BookmarkIdentity,
  CommentRangeEndIdentity,
  CommentRangeIdentity,
  SpellingErrorIgnoreRangeEndIdentity,
  SpellingErrorIgnoreRangeIdentity,
  UnsupportedTreeIdentity,
} from "./identities.ts";
import type { ModelNode } from "./ModelNode.ts";

const MarkKind = anyOfIdentities(
  BookmarkIdentity,
  BookmarkEndIdentity,
  CommentRangeIdentity,
  CommentRangeEndIdentity,
  SpellingErrorIgnoreRangeIdentity,
  SpellingErrorIgnoreRangeEndIdentity,
);
const markTags = /Range(Start|End)$|^(bookmark|perm|proof)/;

/**
 * Whether the node only marks a position. Such nodes can also be inside a paragraph, and are never inserted or deleted
 * text.
 */
export function isPositionMarker(node: ModelNode | undefined): boolean {
  if (UnsupportedTreeIdentity.is(node)) return markTags.test(node.unsupported.__tag);
  return MarkKind.is(node);
}
