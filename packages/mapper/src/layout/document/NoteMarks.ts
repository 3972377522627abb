import {
  type DocumentNode,
  findAncestor,
  formatNumber,
  isNumberInsideNote,
  type ModelTreeNode,
  type NoteKind,
  NoteNode,
  type NoteNumbering,
  type NoteReference,
  NotesNode,
  readNoteNumbering,
  readNoteReference,
  SectionIdentity,
  TableRowIdentity,
} from "@zorvy/zizove";
import { firstBlock, nextBlock, nextSection } from "./blocks.ts";
import type { LayoutChanges } from "./LayoutChanges.ts";

/** A reference to a footnote or endnote, with its index among all references of the same kind. */
export interface NumberedNoteReference extends NoteReference {
  readonly node: ModelTreeNode;
  readonly index: number;
  readonly numbering: NoteNumbering;
  /** The number of numbered references up to this one since the last restart. */
  readonly count: number;
}

/** The mark of a note, displayed in the text and at the start of the note. */
export interface NoteMark {
  readonly text: string;
  readonly isPerPage: boolean;
}

/** Numbers the footnotes and endnotes of a document, and notifies `LayoutChanges` of changed marks. */
export class NoteMarks {
  /** By the reference node, and by its note. */
  #counted = new Map<ModelTreeNode, NumberedNoteReference>();
  /** The references in each block and table row, cached until it changes. */
  readonly #references = new WeakMap<ModelTreeNode, { seen: number; nodes: readonly ModelTreeNode[] }>();
  /** The marks that have been used in lines, in the form that `#signatureOf` returns. */
  readonly #given = new Map<ModelTreeNode, string | undefined>();
  /** Whether the document had notes at the last call of `detectChanges`. */
  hasNotes = false;
  /** The endnotes in the order of their references. */
  endnotes: readonly NoteNode[] = [];
  /** Marked as changed if the list or the order of endnotes changes. */
  readonly allEndnotes = new NotesNode();
  /** The last footnote reference before the page that is being laid out. */
  lastBeforePage: ModelTreeNode | undefined;

  constructor(
    private readonly document: DocumentNode,
    private readonly changes: LayoutChanges,
  ) {}

  /** Numbers the notes again. Must be called after `detectChanges` of `LayoutChanges`. */
  updateNumbers(): void {
    const hadNotes = this.hasNotes;
    this.hasNotes = [...this.document.localRoots].some((story) => NotesNode.is(story));
    if (!hadNotes && !this.hasNotes) return;
    const { footnote, endnote } = this.#countAll();
    this.#counted = new Map();
    for (const counted of [...footnote, ...endnote])
      this.#counted.set(counted.node, counted).set(counted.note, counted);
    for (const [node, signature] of this.#given) {
      if (this.#signatureOf(node) === signature) continue;
      this.#given.delete(node);
      this.changes.markWithAncestors(node);
    }
    const isSame =
      endnote.length === this.endnotes.length && endnote.every(({ note }, index) => note === this.endnotes[index]);
    if (!isSame) this.changes.markWithAncestors(this.allEndnotes);
    this.endnotes = endnote.map(({ note }) => note);
  }

  /** Returns `undefined` for all nodes except note references in the body. */
  referenceAt(node: ModelTreeNode): NumberedNoteReference | undefined {
    return this.#counted.get(node);
  }

  /**
   * Returns the mark that a node represents. A custom mark is ordinary text after the node, whose own text is then
   * empty.
   */
  markOf(node: ModelTreeNode): NoteMark | undefined {
    const counted = this.#find(node);
    if (!counted) return undefined;
    this.#given.set(node, this.#signatureOf(node));
    const { kind, numbering, count, hasCustomMark } = counted;
    if (hasCustomMark) return { text: "", isPerPage: false };
    const isPerPage = kind === "footnote" && numbering.restart === "eachPage";
    const before = (isPerPage && this.lastBeforePage && this.#counted.get(this.lastBeforePage)?.count) || 0;
    return { text: formatNumber(numbering.start + Math.max(0, count - before - 1), numbering.format), isPerPage };
  }

  #find(node: ModelTreeNode): NumberedNoteReference | undefined {
    const key = isNumberInsideNote(node) ? findAncestor(node, (above) => NoteNode.is(above)) : node;
    return key && this.#counted.get(key);
  }

  /** Returns everything that determines a mark except its page. */
  #signatureOf(node: ModelTreeNode): string | undefined {
    const counted = this.#find(node);
    return counted && `${counted.count} ${Object.values(counted.numbering)}`;
  }

  #countAll(): Record<NoteKind, NumberedNoteReference[]> {
    const all: Record<NoteKind, NumberedNoteReference[]> = { footnote: [], endnote: [] };
    const seen = new Map<NoteNode, number>();
    const first = this.document.effectiveFirstChild;
    for (let section = SectionIdentity.is(first) ? first : undefined; section; section = nextSection(section)) {
      const numberings: Partial<Record<NoteKind, NoteNumbering>> = {};
      for (let block = firstBlock(section); block; block = nextBlock(block)) {
        for (const node of this.#referencesIn(block)) {
          const reference = readNoteReference(node)!;
          const { kind, hasCustomMark } = reference;
          const isFirst = !numberings[kind];
          const numbering = (numberings[kind] ??= readNoteNumbering(section, kind));
          const before = isFirst && numbering.restart === "eachSect" ? 0 : (all[kind].at(-1)?.count ?? 0);
          const count = before + (hasCustomMark ? 0 : 1);
          const timesBefore = seen.get(reference.note) ?? 0;
          seen.set(reference.note, timesBefore + 1);
          const note = (reference.note.parent as NotesNode).displayedNoteFor(reference.note, timesBefore);
          all[kind].push({ ...reference, note, node, index: all[kind].length, numbering, count });
        }
      }
    }
    return all;
  }

  #referencesIn(container: ModelTreeNode): readonly ModelTreeNode[] {
    let kept = this.#references.get(container);
    if (!kept || this.changes.changedAt(container) > kept.seen) {
      const nodes: ModelTreeNode[] = [];
      this.#findReferences(container, nodes);
      this.#references.set(container, (kept = { seen: this.changes.lastCheck, nodes }));
    }
    return kept.nodes;
  }

  #findReferences(parent: ModelTreeNode, found: ModelTreeNode[]): void {
    for (let node = parent.effectiveFirstChild; node; node = node.effectiveNextSibling) {
      if (TableRowIdentity.is(node)) {
        for (const reference of this.#referencesIn(node)) found.push(reference);
      } else if (!node.isLeaf) this.#findReferences(node, found);
      if (readNoteReference(node)) found.push(node);
    }
  }
}
