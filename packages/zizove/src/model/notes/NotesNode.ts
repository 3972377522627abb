import { field, holds, nodeField } from "../../common/fields.ts";
import {
  ComplexFieldEndIdentity,
  ComplexFieldHyperlinkIdentity,
  UnsupportedRunChildIdentity,
} from "../../common/identities.ts";
import { marksPlace } from "../../common/isSound.ts";
import { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { findNodeType, registerNodeType } from "../../common/nodeTypes.ts";
import type { Snapshot } from "../../common/SnapshotOptions.ts";
import type { DocumentNode } from "../document/DocumentNode.ts";
import { PartRootNode } from "../localRoots/PartRootNode.ts";
import type { RootRelationships } from "../relationships/RootRelationships.ts";
import { TreeBaseStyle } from "../styles/TreeBaseStyle.ts";

/** The paragraphs and tables of a footnote or an endnote, or of what stands between the notes and the text. */
@registerNodeType
export class NoteNode extends ModelTreeNode {
  static override _typeName: string | undefined = "NoteNode";

  /** What references name the note by. It is not the number that the reader sees. */
  @field @holds("number") accessor id: number | undefined;
  /**
   * "separator" stands above the notes of a page, "continuationSeparator" above one that has begun on the page before.
   */
  @field @holds("string") accessor type: string | undefined;
  @nodeField(() => TreeBaseStyle, { keepsNode: true, madeOnUse: true }) accessor styles!: TreeBaseStyle;

  /**
   * What the note shows, as data for another one. Its marks and its tracked changes are its own. With `withLinks` it
   * has ids, by which links find their ends.
   */
  copyShown({ withLinks = false } = {}): Snapshot {
    return onlyShown(this.serialize({ withId: withLinks, drawsIds: withLinks })!, withLinks)[0]!;
  }
}

/**
 * All footnotes of a document, or all endnotes, or the one that a reference has brought. They are only shown, and can
 * go with the text that refers to them.
 */
@registerNodeType
export class NotesNode extends PartRootNode {
  static override _typeName: string | undefined = "NotesNode";

  /** The ids of the notes that the text of the file referred to, in the order in which it did. */
  @field @holds(["number"]) accessor referenced: readonly number[] = [];

  readonly #copies = new Map<string, NoteNode>();
  #byKey: Map<number | string | undefined, NoteNode> | undefined;

  /** A note by its id, or a separator by its type. */
  find(key: number | "separator" | "continuationSeparator"): NoteNode | undefined {
    this.#byKey ??= new Map(([...this.stableChildren] as NoteNode[]).map((note) => [note.type ?? note.id, note]));
    return this.#byKey.get(key) ?? this.#original?.find(key);
  }

  /**
   * What a note shows for the reference that is the given one among those to it, from 0. A text may have copies of a
   * reference, and only files have copies of the note.
   */
  shownFor(note: NoteNode, reference: number): NoteNode {
    if (!reference) return note;
    const key = `${note.id} ${reference}`;
    let copy = this.#copies.get(key);
    if (!copy) {
      copy = NoteNode.from(note.copyShown());
      this.#copies.set(key, copy.appendTo(new NotesNode().setBase(this, { isChange: false })));
    }
    return copy;
  }

  override get currentRels(): RootRelationships {
    return this.#original?.rels ?? this.rels;
  }

  /** The notes of the file, with what stands between them and the text. Nothing for these themselves. */
  get #original(): NotesNode | undefined {
    const { base } = this;
    if (!UnsupportedRunChildIdentity.is(base) || !base.hasRoot) return base instanceof NotesNode ? base : undefined;
    return (base.root as DocumentNode)[base.unsupported.__tag === "footnoteReference" ? "footnotes" : "endnotes"];
  }
}

const linkTypes = [ComplexFieldHyperlinkIdentity._typeName, ComplexFieldEndIdentity._typeName];

function onlyShown({ ins, del, change, ...node }: Snapshot, withLinks: boolean): Snapshot[] {
  const isLink = withLinks && linkTypes.includes(node._typeName);
  if (del || (!isLink && marksPlace(findNodeType(node._typeName) as typeof ModelTreeNode))) return [];
  if (!node.children) return [node];
  return [{ ...node, children: node.children.flatMap((child: Snapshot) => onlyShown(child, withLinks)) }];
}
