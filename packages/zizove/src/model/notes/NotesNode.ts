import { isPositionMarkerClass } from "../../common/dataValidation.ts";
import { field, hasType, nodeField } from "../../common/fields.ts";
import {
  ComplexFieldEndIdentity,
  ComplexFieldHyperlinkIdentity,
  UnsupportedRunChildIdentity,
} from "../../common/identities.ts";
import { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { findNodeType, registerNodeType } from "../../common/nodeTypes.ts";
import type { Snapshot } from "../../common/SnapshotOptions.ts";
import type { DocumentNode } from "../document/DocumentNode.ts";
import { PartRootNode } from "../localRoots/PartRootNode.ts";
import type { RootRelationships } from "../relationships/RootRelationships.ts";
import { TreeBaseStyle } from "../styles/TreeBaseStyle.ts";

/** The content of a footnote or endnote, or of a separator between notes and text. */
@registerNodeType
export class NoteNode extends ModelTreeNode {
  static override _typeName: string | undefined = "NoteNode";

  /** The id that references use. It isn't the displayed number. */
  @field @hasType("number") accessor id: number | undefined;
  /**
   * "separator" for the line above the notes of a page, "continuationSeparator" for the line above a note that
   * continues from the previous page.
   */
  @field @hasType("string") accessor type: string | undefined;
  @nodeField(() => TreeBaseStyle, { keepsNode: true, madeOnUse: true }) accessor styles!: TreeBaseStyle;

  /**
   * Returns the displayed content of the note as data for a new note, without markers and revisions. With `withLinks`,
   * links are kept, and all nodes have ids, which links need to find their end markers.
   */
  copyDisplayed({ withLinks = false } = {}): Snapshot {
    return onlyShown(this.serialize({ withId: withLinks, drawsIds: withLinks })!, withLinks)[0]!;
  }
}

/**
 * All footnotes or all endnotes of a document, or the note of a pasted reference. Notes are read-only, but are deleted
 * with their references.
 */
@registerNodeType
export class NotesNode extends PartRootNode {
  static override _typeName: string | undefined = "NotesNode";

  /** The ids of the notes in the order of their references in the file. */
  @field @hasType(["number"]) accessor referenced: readonly number[] = [];

  readonly #copies = new Map<string, NoteNode>();
  #byKey: Map<number | string | undefined, NoteNode> | undefined;

  /** Returns a note by its id, or a separator by its type. */
  find(key: number | "separator" | "continuationSeparator"): NoteNode | undefined {
    this.#byKey ??= new Map(([...this.stableChildren] as NoteNode[]).map((note) => [note.type ?? note.id, note]));
    return this.#byKey.get(key) ?? this.#original?.find(key);
  }

  /**
   * Returns the note to display for a reference. `reference` is its index among the references to the note. References
   * can be copied, but the note is only copied when the document is saved.
   */
  displayedNoteFor(note: NoteNode, reference: number): NoteNode {
    if (!reference) return note;
    const key = `${note.id} ${reference}`;
    let copy = this.#copies.get(key);
    if (!copy) {
      copy = NoteNode.from(note.copyDisplayed());
      this.#copies.set(key, copy.appendTo(new NotesNode().setBase(this, { isChange: false })));
    }
    return copy;
  }

  override get currentRels(): RootRelationships {
    return this.#original?.rels ?? this.rels;
  }

  /** The notes of the file, which include the separators. `undefined` if these are the notes of the file. */
  get #original(): NotesNode | undefined {
    const { base } = this;
    if (!UnsupportedRunChildIdentity.is(base) || !base.hasRoot) return base instanceof NotesNode ? base : undefined;
    return (base.root as DocumentNode)[base.unsupported.__tag === "footnoteReference" ? "footnotes" : "endnotes"];
  }
}

const linkTypes = [ComplexFieldHyperlinkIdentity._typeName, ComplexFieldEndIdentity._typeName];

function onlyShown({ ins, del, change, ...node }: Snapshot, withLinks: boolean): Snapshot[] {
  const isLink = withLinks && linkTypes.includes(node._typeName);
  if (del || (!isLink && isPositionMarkerClass(findNodeType(node._typeName) as typeof ModelTreeNode))) return [];
  if (!node.children) return [node];
  return [{ ...node, children: node.children.flatMap((child: Snapshot) => onlyShown(child, withLinks)) }];
}
