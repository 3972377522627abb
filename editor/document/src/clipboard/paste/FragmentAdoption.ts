import { isCopyable } from "@zorvy/editor-shared/links";
import type { PictureInsertion } from "@zorvy/editor-shared/pictures";
import type { Size } from "@zorvy/graphics";
import {
  BookmarkEndIdentity,
  BookmarkIdentity,
  BookmarkNode,
  CommentRangeIdentity,
  ComplexFieldHyperlinkIdentity,
  type DocumentNode,
  ModelTreeNode,
  modelNodeRegistry,
  type ParagraphNode,
  Relationship,
  type Snapshot,
  type TabStop,
} from "@zorvy/zizove";
import { continueThreadAt } from "../../comments/commentCommands.ts";
import { commandManager } from "../../editing/CommandManager.ts";
import { edit } from "../../editing/TrackingSwitch.ts";
import { normalizeData } from "../../instructions/snapshots.ts";
import { embedImage } from "../../pictures/insertion/embedImage.ts";
import { createPictureFitter } from "../../pictures/insertion/insertPictureFromAsset.ts";
import { ignorablePrefixesOf } from "../copy/toFragment.ts";
import { copySourceIdOf, type Fragment, type FragmentSource, isParagraph, withDescendants } from "../Fragment.ts";
import {
  isPortable,
  refersToNote,
  relationshipIdsOf,
  removeBrokenEffects,
  removeUniqueData,
  removeUnportableData,
  renumberListsInNotes,
  visitRelationships,
} from "../rawContent.ts";
import { completeForeignContent, normalizePastedPictures } from "./fitToTarget.ts";
import type { TabStops } from "./insertBlocks.ts";
import { createMarkerFilter, renewIds } from "./nodeIds.ts";
import { PastedLists } from "./PastedLists.ts";
import { importStylesOf, reconcilePastedStyles } from "./reconcileStyles.ts";
import { remapPastedNumbering } from "./remapPastedNumbering.ts";
import { resizeAfterDownload } from "./resizeAfterDownload.ts";
import { controlIdsIn, UsedIds } from "./UsedIds.ts";

/** The start of a field instruction that refers to a bookmark, and the name of the bookmark. */
const REFERENCE = /^(\s*(?:REF|PAGEREF|NOTEREF)\s+"?)([^\s"]+)/i;

/** An image that is available, or is being downloaded. */
export interface LoadedImage extends PictureInsertion {
  /** Whether its size is unknown until it has been downloaded. */
  readonly isProvisional?: boolean;
}

/** The available images for a fragment, by the names that it uses. */
export type LoadedImages = ReadonlyMap<string, LoadedImage>;

/**
 * Converts the blocks of a fragment to nodes of the document, within a command. Gives them new ids, and adds the lists,
 * styles, images and comments that they refer to. Each paste uses a new instance.
 */
export class FragmentAdoption {
  /** Whether any content couldn't be transferred. */
  isIncomplete: boolean;
  /** The original displayed formatting of copied texts, by their new ids. */
  readonly looks = new Map<string, Snapshot>();
  readonly #document: DocumentNode = commandManager.document;
  /** Whether the fragment was copied from this document. */
  readonly isHome: boolean;
  readonly #used = new UsedIds(this.#document);
  #lists: PastedLists | undefined;
  readonly #bookmarks = new Set<string>();
  /** Pairs of original and copied comment threads. */
  readonly #copied: [thread: string, copy: string][] = [];

  constructor(
    private readonly fragment: Fragment,
    private readonly images: LoadedImages,
  ) {
    this.isIncomplete = fragment.isIncomplete ?? false;
    this.isHome = fragment.source?.copySourceId === copySourceIdOf(this.#document);
  }

  /** Converts some blocks of the fragment, which will be inserted at `target`. */
  adopt(originals: readonly Snapshot[], target: ParagraphNode): ModelTreeNode[] {
    const blocks = structuredClone(originals) as Snapshot[];
    const { source } = this.fragment;
    const paragraphs = withDescendants(blocks).filter(isParagraph);
    const keep = (test: (leaf: Snapshot) => boolean) => {
      for (const paragraph of paragraphs) paragraph.children = paragraph.children.filter(test);
    };
    const leaves = () => paragraphs.flatMap(({ children }) => children as Snapshot[]);

    this.#lists ??= new PastedLists(this.fragment, target);
    if (!source) completeForeignContent(blocks, target);
    else if (!this.isHome) reconcilePastedStyles(blocks, source, this.#document, this.#lists);
    if (source) this.#admitNamespaces(blocks, source, target.closestRoot);
    remapPastedNumbering(blocks, target, this.#listFor);
    this.#dropDoubledControls(blocks, keep);
    keep((leaf) => {
      const isCarried = this.#carry(leaf, target);
      this.isIncomplete ||= !isCarried;
      return isCarried;
    });
    keep(createMarkerFilter(leaves()));
    normalizePastedPictures(leaves(), target);
    this.#renameBookmarks(leaves());
    const ranges = leaves().filter(isComment);
    const copied: string[] = ranges.map(({ commentId }) => commentId);
    const threads = copied.flatMap((id) => structuredClone(source!.threads[id]!));
    if (source && !this.isHome) importStylesOf(threads, source, this.#document);
    renewIds([blocks, threads]);
    for (const comment of threads) this.#addComment(comment);
    for (const [index, { commentId }] of ranges.entries()) this.#continueThread(copied[index]!, commentId);
    const nodes = withDescendants([...blocks, ...leaves().flatMap(({ ownNote }) => ownNote ?? [])]);
    for (const node of [...nodes, ...nodes.flatMap(({ tail }) => tail ?? [])]) {
      if (node.look !== undefined) {
        node._id ??= modelNodeRegistry.getNextId();
        this.looks.set(node._id, source!.looks[node.look]!);
      }
      delete node.look;
      delete node.section;
      node.styles = normalizeData(node.styles);
      if (!node.styles) delete node.styles;
    }
    return blocks.map((block) => ModelTreeNode.from(block) as ModelTreeNode);
  }

  /** Returns the tab stops of a paragraph in the fragment. */
  tabStopsOf({ look, styles }: Snapshot): TabStops {
    const { tabs, ind } = styles?.ownStyles?.pPr ?? {};
    const shown: readonly TabStop[] | undefined = look === undefined ? tabs : this.fragment.source!.looks[look]!.tabs;
    return { tabs: shown?.filter(({ val }) => val !== "clear"), ind };
  }

  /** In its own document, an item stays in its list, so that a moved clause isn't numbered from 1. */
  readonly #listFor = (numId: number): number | undefined =>
    this.isHome && this.#document.numbering.getNumById(numId) ? numId : this.#lists!.get(numId);

  /** Old applications reject a file with newer namespaces that aren't marked as ignorable. */
  #admitNamespaces(blocks: Snapshot[], source: FragmentSource, story: ModelTreeNode): void {
    if (!this.isHome) removeUnportableData(blocks);
    const present = ignorablePrefixesOf(story);
    const missing = source.ignorable.filter(
      (prefix) => !present.includes(prefix) && (this.isHome || isPortable(prefix)),
    );
    const path = story.isRoot ? ["Ignorable"] : ["unsupported", "mc:Ignorable"];
    if (missing.length) edit().setNodeAsProperty(story, [...present, ...missing].join(" "), path);
  }

  /** The content of a content control is pasted as normal text while the original control still exists. */
  #dropDoubledControls(blocks: Snapshot[], keep: (test: (leaf: Snapshot) => boolean) => void): void {
    const nodes = withDescendants(blocks).filter(({ unsupported }) => unsupported?.__tags || unsupported?.__opens);
    const names = nodes.flatMap(controlIdsIn);
    if (this.isHome && !this.#used.hasAny(names)) {
      this.#used.take(names);
      return;
    }
    for (const { unsupported } of nodes) delete unsupported.__tags;
    keep(({ unsupported }) => !unsupported?.__opens && !unsupported?.__closes);
  }

  /** Updates the references of a leaf for its new position. Returns `false` if the leaf can't be inserted there. */
  #carry(leaf: Snapshot, target: ParagraphNode): boolean {
    const { source } = this.fragment;
    const story = target.closestRoot;
    const isSameStory = this.isHome && source!.story === story._id;
    if (leaf._typeName === ComplexFieldHyperlinkIdentity._typeName) {
      if (leaf.id && !isSameStory) for (const key of ["id", "unsupported"]) delete leaf[key];
      return this.isHome || !leaf.link || isCopyable(leaf.link);
    }
    if (leaf.ownNote) return this.#carryNote(leaf, story, isSameStory);
    if (!source) return !leaf.drawing || this.#carryForeignPicture(leaf, target);
    if (isComment(leaf)) return story.isRoot && leaf.commentId in source.threads;
    if (!leaf.drawing && !leaf.usedRelationshipIds) return true;
    if (leaf.unsupported?.__opens || leaf.unsupported?.__closes) return true;

    const canRepeat = (id: string) => source.relationships[id]?.content || source.relationships[id]?.targetMode;
    // Notes, charts and embedded objects with several references are duplicated when the file is saved.
    if (!isSameStory && (refersToNote(leaf) || !(leaf.usedRelationshipIds ?? []).every(canRepeat))) return false;
    if (!isSameStory && !this.#carryRelationships(leaf, source, target)) return false;
    renumberListsInNotes(leaf, this.#listFor);
    this.isIncomplete ||= leaf.commentMarks !== undefined;
    delete leaf.commentMarks;
    this.#used.renew([leaf.unsupported, leaf.drawing?.unsupported]);
    return true;
  }

  /** Within the same story, the reference keeps referring to its note. Elsewhere, the note is copied. */
  #carryNote(leaf: Snapshot, story: ModelTreeNode, isSameStory: boolean): boolean {
    const { id, ...unsupported } = leaf.unsupported;
    if (isSameStory && id !== undefined) {
      delete leaf.ownNote;
      return true;
    }
    if (!story.isRoot) return false;
    leaf.unsupported = unsupported;
    this.isIncomplete ||= !reduceToText(leaf.ownNote, false);
    for (const { children } of withDescendants([leaf.ownNote]).filter(isParagraph)) {
      const links: Snapshot[] = children?.splice(0).filter(({ link }: Snapshot) => !link || isCopyable(link)) ?? [];
      children?.push(...links.filter(createMarkerFilter(links)));
    }
    renumberListsInNotes(leaf, this.#listFor);
    // The links in each note from HTML have ids starting at the first one, so they need new ids.
    renewIds(leaf.ownNote);
    return true;
  }

  /** Returns whether all required relationships of the leaf could be transferred. */
  #carryRelationships(leaf: Snapshot, { relationships }: FragmentSource, target: ParagraphNode): boolean {
    const needed = leaf.drawing ? [leaf.embed] : leaf.usedRelationshipIds;
    const carried = new Map<string, string>();
    const missing = relationshipIdsOf(leaf).filter((id) => {
      const newId = relationships[id] && this.#carryRelationship(relationships[id], target);
      carried.set(id, newId ?? "");
      return newId === undefined;
    });
    if (missing.some((id) => needed.includes(id))) return false;
    visitRelationships(leaf, (id) => carried.get(id));
    if (missing.length) removeBrokenEffects(leaf);
    this.isIncomplete ||= missing.length > 0;
    return true;
  }

  /**
   * Returns the new id of a relationship. Returns "" for an address that is unsafe to copy from another document, so
   * the link is removed.
   */
  #carryRelationship(data: Snapshot, target: ParagraphNode): string | undefined {
    if (data.content?.id !== undefined && !this.isHome) {
      const image = this.images.get(data.content.id);
      return image && embedImage(target, image.asset, /\.(\w+)$/.exec(data.target)?.[1], data.type);
    }
    if (!data.content && !data.targetMode && !this.isHome) return undefined;
    if (data.targetMode && !this.isHome && !isCopyable(data.target)) {
      this.isIncomplete = true;
      return "";
    }
    const isCopied = !data.targetMode && !this.isHome;
    const relationship = Relationship.new({
      ...data,
      target: isCopied ? Relationship.newImageTarget(data.target.replace(/.*\./, "")) : data.target,
    });
    edit().updateRelationship(target.closestRoot, relationship);
    return relationship.id;
  }

  #carryForeignPicture(leaf: Snapshot, target: ParagraphNode): boolean {
    const image = this.images.get(leaf.embed);
    if (!image) return false;
    const { cx, cy } = leaf.drawing.extent ?? {};
    const fit = createPictureFitter(target);
    const extentFor = ({ width: ownWidth, height: ownHeight }: Size) => {
      const width = cx ?? (cy ? (cy * ownWidth) / ownHeight : ownWidth);
      return fit({ width, height: cy ?? (width * ownHeight) / ownWidth });
    };
    const { asset, width, height } = image;
    leaf.embed = embedImage(target, asset);
    leaf.drawing.extent = extentFor({ width, height });
    if (image.isProvisional)
      void resizeAfterDownload({ asset, embed: leaf.embed, story: target.closestRoot }, leaf.drawing.extent, extentFor);
    return true;
  }

  /** A bookmark keeps its name if that is unused, so that links to it still work after cutting and pasting. */
  #renameBookmarks(leaves: readonly Snapshot[]): void {
    const { bookmarks } = this.#document;
    const ids = new Map<number, number>();
    const names = new Map<string, string>();
    for (const leaf of leaves) {
      if (leaf._typeName === BookmarkEndIdentity._typeName) leaf.id = ids.get(leaf.id);
      if (leaf._typeName !== BookmarkIdentity._typeName) continue;
      const isFree = !bookmarks.bookmarksListNames.has(leaf.name) && !this.#bookmarks.has(leaf.name);
      const { id, name } = isFree
        ? { id: bookmarks.getNextId(), name: leaf.name }
        : bookmarks.allocateCopiedIdentity(BookmarkNode.new({ name: leaf.name }));
      this.#bookmarks.add(name);
      ids.set(leaf.id, id);
      names.set(leaf.name, name);
      Object.assign(leaf, { id, name });
    }
    if (this.isHome) return;
    for (const leaf of leaves) {
      if (!leaf.link && leaf.anchor) leaf.anchor = names.get(leaf.anchor) ?? leaf.anchor;
      for (const key of ["_instrText", "instrText"]) {
        const instruction: string | undefined = leaf[key]?.join("");
        const renamed = instruction?.replace(REFERENCE, (_, field, name) => field + (names.get(name) ?? name));
        if (renamed !== instruction) leaf[key] = [renamed];
      }
    }
  }

  #continueThread(thread: string, copy: string): void {
    if (this.isHome && this.#document.comments.getComment(thread)) this.#copied.push([thread, copy]);
  }

  /** Must be called after the nodes were inserted into the document. */
  takeThreads(): void {
    const { comments } = this.#document;
    for (const ids of this.#copied.splice(0)) {
      const [thread, copy] = ids.map((id) => comments.getComment(id)!);
      continueThreadAt(thread!, copy!);
    }
  }

  #addComment(comment: Snapshot): void {
    const { unsupported, ...data } = comment;
    reduceToText(data, this.isHome);
    for (const { unsupported, drawing } of withDescendants([data]))
      this.#used.renew([unsupported, drawing?.unsupported]);
    edit().setNodeAsProperty(this.#document, data, ["comments", "collection", data._id]);
  }
}

/**
 * Reduces a comment or note from another document to its text, because the objects that it refers to aren't available.
 * Returns `false` if any were removed.
 */
function reduceToText({ children = [] }: Snapshot, hasRelationships: boolean): boolean {
  let isWhole = true;
  for (const node of withDescendants(children)) {
    removeUniqueData(node);
    if (!isParagraph(node) || !node.children) continue;
    node.children = node.children.filter((leaf: Snapshot) => {
      const isKept = hasRelationships || !(leaf.figure || relationshipIdsOf(leaf).length);
      isWhole &&= isKept;
      return isKept && !/^Bookmark/.test(leaf._typeName);
    });
    for (const leaf of node.children)
      if (leaf.link && leaf.id) for (const key of ["id", "unsupported"]) delete leaf[key];
  }
  return isWhole;
}

function isComment(leaf: Snapshot): boolean {
  return leaf._typeName === CommentRangeIdentity._typeName;
}
