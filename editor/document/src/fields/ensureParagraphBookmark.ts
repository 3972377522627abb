import { BookmarkEndNode, BookmarkNode, type ParagraphNode } from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";
import { edit } from "../editing/TrackingSwitch.ts";

/** Who refers to the bookmark: an entry of a table of contents, or a link inserted by the user. */
export type ParagraphBookmarkKind = "toc" | "internalLink";

/** Returns the bookmark of a kind at the start of a paragraph, within a command. Creates it if necessary. */
export function ensureParagraphBookmark(paragraph: ParagraphNode, kind: ParagraphBookmarkKind): BookmarkNode {
  const { bookmarks } = commandManager.document;
  const known = kind === "toc" ? paragraph.tocBookmarkNode : paragraph.internalLinkBookmarkNode;
  if (known && paragraph.openingBookmarks.includes(known)) return known;
  if (known) return edit().insertChildElement(paragraph, known);
  const key = kind === "toc" ? bookmarks.allocateTocIdentity() : bookmarks.allocateInternalLinkIdentity();
  // The end is inserted directly next to the start, because copying part of the paragraph omits bookmarks of which it
  // has only one marker.
  edit().insertChildElement(paragraph, BookmarkEndNode.new({ id: key.id }));
  return edit().insertChildElement(paragraph, BookmarkNode.new(key));
}
