import type { FontKind } from "@zorvy/graphics";
import { AtomSet, isTracking, LazyAtom, observable } from "@zorvy/signals";
import { field, hasType, nodeField, serialize } from "../../common/fields.ts";
import { DocumentIdentity, SectionIdentity } from "../../common/identities.ts";
import { modelHasher } from "../../common/ModelHasher.ts";
import type { ModelNode } from "../../common/ModelNode.ts";
import type { ModelRoot } from "../../common/ModelRoot.ts";
import { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { takeTimestamp } from "../../common/modelClock.ts";
import type { Snapshot } from "../../common/SnapshotOptions.ts";
import { CommentRanges } from "../comments/CommentRanges.ts";
import { DocComments } from "../comments/DocComments.ts";
import { DocGlobalStyles } from "../documentStyles/DocGlobalStyles.ts";
import { DocLatentStyles } from "../documentStyles/DocLatentStyles.ts";
import { NotesNode } from "../notes/NotesNode.ts";
import { DocNumbering } from "../numbering/DocNumbering.ts";
import { DocRelationships } from "../relationships/DocRelationships.ts";
import { DocumentRevisions } from "../revisions/DocumentRevisions.ts";
import { headerFooterTraversal } from "../sections/headerFooterNodeUtils.ts";
import type { SectionNode } from "../sections/SectionNode.ts";
import { DocumentTheme } from "../theme/DocumentTheme.ts";
import { DocBackground } from "./DocBackground.ts";
import { DocumentBookmarks } from "./DocumentBookmarks.ts";
import { DocumentParagraphs } from "./DocumentParagraphs.ts";
import { DocumentSettings } from "./DocumentSettings.ts";

/** A text document: its sections, and the data that applies to all of them. */
@DocumentIdentity.identifyAndRegister
export class DocumentNode extends ModelTreeNode implements ModelRoot {
  @field accessor conformance: string | undefined = "transitional";
  /** The styles, including the default formatting. */
  @nodeField(() => DocGlobalStyles, { madeOnUse: true }) accessor styles!: DocGlobalStyles;
  @nodeField(() => DocLatentStyles, { madeOnUse: true }) accessor latentStyles!: DocLatentStyles;
  @nodeField(() => DocumentTheme) accessor theme: DocumentTheme | undefined;
  /** The kinds of font families from the file. They determine the substitute for a missing font. */
  @field @hasType("any") accessor fontKinds: Readonly<Record<string, FontKind>> | undefined;
  @nodeField(() => DocumentSettings) accessor settings: DocumentSettings = new DocumentSettings();
  @nodeField(() => DocBackground, { madeOnUse: true }) accessor background!: DocBackground;
  @nodeField(() => DocRelationships) accessor rels: DocRelationships = new DocRelationships();
  @nodeField(() => DocNumbering) accessor numbering: DocNumbering = new DocNumbering();
  @nodeField(() => DocComments) accessor comments: DocComments = new DocComments();
  /** `undefined` while the document has no such notes. */
  @nodeField(() => NotesNode) accessor footnotes: NotesNode | undefined;
  @nodeField(() => NotesNode) accessor endnotes: NotesNode | undefined;

  /**
   * The roots of all texts: the body, every header, footer and comment, and the notes and figures, which are read-only.
   */
  readonly localRoots: Set<ModelTreeNode> = new AtomSet<ModelTreeNode>([this]);
  readonly bookmarks = new DocumentBookmarks();
  readonly commentRanges = new CommentRanges();
  readonly revisions = new DocumentRevisions();
  readonly paragraphs = new DocumentParagraphs(this);
  /** The tables of contents. */
  readonly tocs: Set<ModelTreeNode> = new AtomSet<ModelTreeNode>();

  readonly #changes = new LazyAtom("DocumentNode.changes");
  @observable.ref accessor #ignorable = "qix";
  #readAt = -1;
  #updateEffects = new Set<() => void>();

  /**
   * The prefixes of the namespaces that programs may ignore, separated by spaces. Our own prefix is always included.
   */
  @serialize
  @hasType("string")
  get Ignorable(): string {
    return this.#ignorable;
  }
  set Ignorable(prefixes: string | undefined) {
    this.#ignorable = [...new Set(["qix", ...(prefixes?.split(" ") ?? [])])].join(" ");
    this.markChanged();
  }

  /** Marks the current state of the document as identical to its file. */
  markAsRead(): this {
    this.#readAt = takeTimestamp();
    return this;
  }

  /**
   * Whether a part of the document is unchanged since it was read, so that its file doesn't need to be written again.
   */
  isAsRead(part: ModelNode): boolean {
    return part.changedAt <= this.#readAt;
  }

  static override from(snapshot: Snapshot): any {
    const node = ModelTreeNode.from.call(this as any, snapshot) as DocumentNode;
    node.runOnModelUpdateEffects();
    return node;
  }

  override get root(): this {
    return this;
  }
  override get hasRoot(): boolean {
    return true;
  }
  override get isRoot(): boolean {
    return true;
  }
  override get index(): string {
    return "";
  }
  override get currentRels(): DocRelationships {
    return this.rels;
  }

  get sections(): SectionNode[] {
    return [...this.stableChildren].filter(SectionIdentity.is) as SectionNode[];
  }

  /** The headers and footers in use, in the order of traversal. */
  get traversableRoots(): readonly ModelTreeNode[] {
    const roots = new Set<ModelTreeNode>();
    for (const section of this.sections) {
      for (const member of headerFooterTraversal) if (section[member]) roots.add(section[member]);
    }
    return [...roots];
  }

  /**
   * Makes the running observer depend on every change of the document. Needed for results that are cached without being
   * observable.
   */
  observeChanges(): void {
    if (!isTracking()) return;
    // Starts a new timestamp, because only the first change with a timestamp is passed on to the document.
    takeTimestamp();
    this.#changes.reportObserved();
  }

  override markChanged(): void {
    super.markChanged();
    this.#changes.reportChanged();
  }

  /**
   * Returns a digest of the node structure of the whole document, including headers, footers and comments. If it is
   * equal in two windows, they have the same tree. Wait for `modelHasher` first.
   */
  localRootsPositionalHash(): string {
    return modelHasher.hash(Object.fromEntries([...this.localRoots].map((root) => [root._id, root.positionalSnap()])));
  }

  /** Runs `effect` once, after the next update of the model. Returns a function that cancels it. */
  onceModelUpdated(effect: () => void): () => void {
    this.#updateEffects.add(effect);
    return () => this.#updateEffects.delete(effect);
  }

  runOnModelUpdateEffects(): void {
    const effects = this.#updateEffects;
    this.#updateEffects = new Set();
    for (const effect of effects) effect();
  }
}
