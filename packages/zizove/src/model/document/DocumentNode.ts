import type { FontKind } from "@zorvy/graphics";
import { AtomSet, isTracking, LazyAtom, observable } from "@zorvy/signals";
import { field, holds, nodeField, serialize } from "../../common/fields.ts";
import { DocumentIdentity, SectionIdentity } from "../../common/identities.ts";
import { modelHasher } from "../../common/ModelHasher.ts";
import type { ModelNode } from "../../common/ModelNode.ts";
import type { ModelRoot } from "../../common/ModelRoot.ts";
import { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { lookNow } from "../../common/modelClock.ts";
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

/** A text document: its sections, and what holds for all of them. */
@DocumentIdentity.identifyAndRegister
export class DocumentNode extends ModelTreeNode implements ModelRoot {
  @field accessor conformance: string | undefined = "transitional";
  /** The styles by name and the document's defaults, from which every lookup of formatting ends. */
  @nodeField(() => DocGlobalStyles, { madeOnUse: true }) accessor styles!: DocGlobalStyles;
  @nodeField(() => DocLatentStyles, { madeOnUse: true }) accessor latentStyles!: DocLatentStyles;
  @nodeField(() => DocumentTheme) accessor theme: DocumentTheme | undefined;
  /** The kinds of font families, as the file describes them: they decide on the substitute for a missing font. */
  @field @holds("any") accessor fontKinds: Readonly<Record<string, FontKind>> | undefined;
  @nodeField(() => DocumentSettings) accessor settings: DocumentSettings = new DocumentSettings();
  @nodeField(() => DocBackground, { madeOnUse: true }) accessor background!: DocBackground;
  @nodeField(() => DocRelationships) accessor rels: DocRelationships = new DocRelationships();
  @nodeField(() => DocNumbering) accessor numbering: DocNumbering = new DocNumbering();
  @nodeField(() => DocComments) accessor comments: DocComments = new DocComments();
  /** Nothing while the document has no note of the kind. */
  @nodeField(() => NotesNode) accessor footnotes: NotesNode | undefined;
  @nodeField(() => NotesNode) accessor endnotes: NotesNode | undefined;

  /** The body itself, every header, footer and comment, and what is only shown: notes and figures. */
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

  /** The prefixes of namespaces that a reader may pass over, with spaces between them. Our own is always among them. */
  @serialize
  @holds("string")
  get Ignorable(): string {
    return this.#ignorable;
  }
  set Ignorable(prefixes: string | undefined) {
    this.#ignorable = [...new Set(["qix", ...(prefixes?.split(" ") ?? [])])].join(" ");
    this.markChanged();
  }

  /** Says that the model and the file that it came from hold the same. */
  markAsRead(): this {
    this.#readAt = lookNow();
    return this;
  }

  /** Whether a part of the document is as it was read, so that the file needs no new one. */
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

  /** The headers and footers that show, in the order in which they are walked. */
  get traversableRoots(): readonly ModelTreeNode[] {
    const roots = new Set<ModelTreeNode>();
    for (const section of this.sections) {
      for (const member of headerFooterTraversal) if (section[member]) roots.add(section[member]);
    }
    return [...roots];
  }

  /** Makes the running observer follow every change of the document: for results kept in plain caches. */
  observeChanges(): void {
    if (!isTracking()) return;
    // Only the first change after a look comes up to the document.
    lookNow();
    this.#changes.reportObserved();
  }

  override markChanged(): void {
    super.markChanged();
    this.#changes.reportChanged();
  }

  /**
   * A digest of what stands where in the whole document, headers, footers and comments included: where it is equal in
   * two windows, they hold the same tree. Wait for `modelHasher` before.
   */
  localRootsPositionalHash(): string {
    return modelHasher.hash(Object.fromEntries([...this.localRoots].map((root) => [root._id, root.positionalSnap()])));
  }

  /** Runs `effect` once, after the next update of the model. Returns a function that forgets it. */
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
