import { displayedTree } from "../../common/displayedTree.ts";
import { ParagraphIdentity, TableCellIdentity, TableIdentity, TableRowIdentity } from "../../common/identities.ts";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { currentTimestamp, takeTimestamp } from "../../common/modelClock.ts";
import type { AbstractNumbering } from "../numbering/AbstractNumbering.ts";
import { ListCounters } from "../numbering/ListCounters.ts";
import type { Numbering } from "../numbering/Numbering.ts";
import type { ParagraphNode } from "../paragraphs/ParagraphNode.ts";
import { getOwnRunProps } from "../styles/getOwnRunProps.ts";
import type { ParagraphTreeStyle } from "../styles/ParagraphTreeStyle.ts";
import type { TableNode } from "../tables/TableNode.ts";
import type { TableRowNode } from "../tables/TableRowNode.ts";
import type { DocumentNode } from "./DocumentNode.ts";

/** The resolved properties of a paragraph that its headings, lists and used styles are derived from. */
class ParagraphFacts {
  readonly styles: ParagraphTreeStyle;
  readonly styleId: string | undefined;
  readonly isHeading: boolean;
  /**
   * The list that the paragraph refers to. If this list only refers to a list style, `definition` is that of the style.
   */
  readonly list: Numbering | undefined;
  /** The id of the list that the paragraph refers to, even if the document has no such list. */
  readonly listId: number | undefined;
  readonly definition: AbstractNumbering | undefined;
  readonly level: number;
  /** The last update that included the paragraph. */
  pass = 0;
  #runStyles: readonly string[] = [];
  #runsSeen = -1;

  /** `path` has the counters of all list levels down to this one, or is `undefined` if the paragraph isn't numbered. */
  constructor(
    readonly paragraph: ParagraphNode,
    public path: readonly number[] | undefined,
  ) {
    const { styles, styleId, outlineLvl = 9, numberingStyle } = paragraph;
    this.styles = styles;
    this.styleId = styleId;
    this.isHeading = outlineLvl < 9 || (!!styleId && paragraph.root.styles!.headingStyles.has(styleId));
    this.list = styles.numberingStyle;
    this.listId = styles.numberingId;
    this.definition = numberingStyle?.abstractNum;
    this.level = (numberingStyle && paragraph.numberingLevel) ?? 0;
  }

  /** The ids of the character styles that the runs of the paragraph use. */
  get runStyles(): readonly string[] {
    if (this.paragraph.changedAt > this.#runsSeen) {
      this.#runStyles = [...this.paragraph.children].flatMap((run) => getOwnRunProps(run)?.styleId ?? []);
      this.#runsSeen = takeTimestamp();
    }
    return this.#runStyles;
  }
}

/** The content of a part of the document: its paragraphs in order, and the ids of its table styles. */
interface Passage {
  readonly paragraphs: ParagraphFacts[];
  readonly tableStyles: string[];
}

/**
 * Data that depends on all paragraphs together: list numbers, headings, and the styles in use.
 *
 * The first query after a change reads the document again, except for unchanged table rows. Lists are only renumbered
 * if their paragraphs have changed.
 */
export class DocumentParagraphs {
  readonly #document: DocumentNode;
  readonly #facts = new Map<ParagraphNode, ParagraphFacts>();
  /** The paragraphs in document order: first the body, then headers, footers and comments. */
  #ordered: ParagraphFacts[] = [];
  /** The content of tables and rows, kept until they change. Merging cells above a row also changes the row. */
  #tables = new WeakMap<TableNode | TableRowNode, Passage & { readonly grid: unknown }>();
  /** The list paragraphs of the body, and of each header, footer and comment, when they were last numbered. */
  readonly #counted = new WeakMap<ModelTreeNode, readonly ParagraphFacts[]>();
  #numbersChangedAt = 0;
  #pass = 0;
  #seen = 0;
  #mode: string | undefined;

  #lists: Map<Numbering, ParagraphNode[]> | undefined;
  #headings: ParagraphNode[] | undefined;
  #tableStyles: readonly string[] = [];
  #usedStyles: Set<string> | undefined;
  #usedLists: Set<number> | undefined;

  constructor(document: DocumentNode) {
    this.#document = document;
  }

  /**
   * Returns the counters of a list paragraph, from the outermost level to its own. Returns the same array while they
   * are unchanged.
   */
  numberingPathOf(paragraph: ParagraphNode): readonly number[] | undefined {
    this.#update();
    return this.#facts.get(paragraph)?.path;
  }

  /** The timestamp of the last change of any list number. */
  get numbersChangedAt(): number {
    this.#update();
    return this.#numbersChangedAt;
  }

  /** Returns the paragraphs of a list in document order. */
  paragraphsOf(list: Numbering): readonly ParagraphNode[] {
    this.#update();
    this.#lists ??= groupByList(this.#ordered);
    return this.#lists.get(list) ?? [];
  }

  /** The paragraphs of the body with an outline level or a heading style. */
  get headings(): readonly ParagraphNode[] {
    this.#update();
    this.#headings ??= this.inOutline(new Set());
    return this.#headings;
  }

  /** Returns the headings of the body together with the paragraphs that have one of these styles. */
  inOutline(styleIds: ReadonlySet<string | undefined>): ParagraphNode[] {
    this.#update();
    return this.#ordered
      .filter(({ isHeading, styleId, paragraph }) => (isHeading || styleIds.has(styleId)) && !paragraph.hasLocalRoot)
      .map(({ paragraph }) => paragraph);
  }

  /** The ids of all styles that paragraphs, runs and tables use. */
  get usedStyles(): ReadonlySet<string> {
    this.#update();
    return (this.#usedStyles ??= new Set([...collectStyles(this.#ordered), ...this.#tableStyles]));
  }

  /** The ids of all lists that paragraphs refer to. */
  get usedLists(): ReadonlySet<number> {
    this.#update();
    return (this.#usedLists ??= new Set(this.#ordered.flatMap(({ listId }) => listId || [])));
  }

  #update(): void {
    const document = this.#document;
    document.observeChanges();
    const { mode } = document.revisions;
    if (document.changedAt <= this.#seen && mode === this.#mode) return;
    const { styles, numbering } = document;
    if (mode !== this.#mode || styles.changedAt > this.#seen || numbering.changedAt > this.#seen) {
      this.#facts.clear();
      this.#tables = new WeakMap();
    }

    this.#pass++;
    const passage: Passage = { paragraphs: [], tableStyles: [] };
    for (const story of document.localRoots) {
      const start = passage.paragraphs.length;
      this.#readBelow(story, passage);
      this.#count(story, passage.paragraphs.slice(start));
    }
    this.#ordered = passage.paragraphs;
    this.#tableStyles = passage.tableStyles;
    if (this.#facts.size > this.#ordered.length) {
      for (const { paragraph, pass } of this.#facts.values()) if (pass !== this.#pass) this.#facts.delete(paragraph);
    }
    this.#lists = this.#headings = this.#usedStyles = this.#usedLists = undefined;
    this.#mode = mode;
    this.#seen = takeTimestamp();
  }

  #readBelow(parent: ModelTreeNode, passage: Passage): void {
    for (let node = parent.firstChild; node; node = node.nextSibling) {
      if (ParagraphIdentity.is(node)) passage.paragraphs.push(this.#read(node));
      else if (TableIdentity.is(node)) {
        const tableStyle = node.styles.ownStyles.tblPr?.styleId;
        if (tableStyle) passage.tableStyles.push(tableStyle);
        this.#readTable(node, passage);
      } else if (TableRowIdentity.is(node)) this.#readTable(node, passage, node.table?.meta);
      else {
        // The content of a cell that is merged into the one above isn't displayed, and isn't numbered.
        const isCovered = TableCellIdentity.is(node) && node.rowSpan === 0;
        if (!node.isLeaf && !isCovered) this.#readBelow(node, passage);
      }
    }
  }

  #readTable(part: TableNode | TableRowNode, { paragraphs, tableStyles }: Passage, grid?: unknown): void {
    let known = this.#tables.get(part);
    if (!known || known.grid !== grid || part.changedAt > this.#seen) {
      known = { paragraphs: [], tableStyles: [], grid };
      this.#readBelow(part, known);
      this.#tables.set(part, known);
    }
    for (const facts of known.paragraphs) {
      facts.pass = this.#pass;
      paragraphs.push(facts);
    }
    for (const id of known.tableStyles) tableStyles.push(id);
  }

  /** Numbers the list paragraphs of one text. Lists start again in each header, footer and comment. */
  #count(story: ModelTreeNode, paragraphs: readonly ParagraphFacts[]): void {
    const tree = displayedTree();
    const listed = paragraphs.filter(({ list }) => list);
    const before = this.#counted.get(story);
    if (!tree && before?.length === listed.length && listed.every((facts, index) => facts === before[index])) return;
    this.#counted.set(story, listed);
    const counters = new ListCounters();
    for (const facts of listed) {
      const { list, definition, level, path, paragraph } = facts;
      // If several paragraphs are displayed as one, only one of them is numbered.
      const isCounted = !tree || tree.paragraphStyleSourceOf(paragraph) === paragraph;
      facts.path = isCounted ? counters.next(list!, definition, level, path) : undefined;
    }
    this.#numbersChangedAt = currentTimestamp();
  }

  #read(paragraph: ParagraphNode): ParagraphFacts {
    let facts = this.#facts.get(paragraph);
    const { styles } = paragraph;
    // Undoing the first formatting of a paragraph replaces its styles with a new record, whose `changedAt` is 0.
    if (!facts || styles !== facts.styles || styles.changedAt > this.#seen) {
      facts = new ParagraphFacts(paragraph, facts?.path);
      this.#facts.set(paragraph, facts);
    }
    facts.pass = this.#pass;
    return facts;
  }
}

function collectStyles(ordered: readonly ParagraphFacts[]): Set<string> {
  const ids = new Set<string>();
  for (const { styleId, runStyles } of ordered) {
    if (styleId !== undefined) ids.add(styleId);
    for (const id of runStyles) ids.add(id);
  }
  return ids;
}

function groupByList(ordered: readonly ParagraphFacts[]): Map<Numbering, ParagraphNode[]> {
  const lists = new Map<Numbering, ParagraphNode[]>();
  for (const { list, paragraph } of ordered) {
    if (!list) continue;
    const listed = lists.get(list);
    if (listed) listed.push(paragraph);
    else lists.set(list, [paragraph]);
  }
  return lists;
}
