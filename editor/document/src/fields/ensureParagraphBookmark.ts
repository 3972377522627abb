import { BookmarkEndNode, BookmarkNode, type ParagraphNode } from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";
import { edit } from "../editing/TrackingSwitch.ts";

/** What leads to a paragraph: the entry of a table of contents, or a link of the user's. */
export type ParagraphBookmarkKind = "toc" | "internalLink";

/**
 * The bookmark of a kind at the very beginning of a paragraph, within a command. It is made when it is first needed.
 */
export function ensureParagraphBookmark(paragraph: ParagraphNode, kind: ParagraphBookmarkKind): BookmarkNode {
  const { bookmarks } = commandManager.document;
  const known = kind === "toc" ? paragraph.tocBookmarkNode : paragraph.internalLinkBookmarkNode;
  if (known && paragraph.openingBookmarks.includes(known)) return known;
  if (known) return edit().insertChildElement(paragraph, known);
  const key = kind === "toc" ? bookmarks.allocateTocIdentity() : bookmarks.allocateInternalLinkIdentity();
  // Copies leave out bookmarks of which they have only one end.
  edit().insertChildElement(paragraph, BookmarkEndNode.new({ id: key.id }));
  return edit().insertChildElement(paragraph, BookmarkNode.new(key));
}
