import {
  Collection,
  DocumentIdentity,
  type DocumentNode,
  FieldLockNode,
  ModelNode,
  ModelTreeNode,
  SectionIdentity,
  type SectionNode,
  TextIdentity,
} from "@zorvy/zizove";
import { type HeaderFooterMember, headerFooterLabel, headerFooterMembers } from "./headerFooterLabel.ts";

/** What a document holds beside its text. */
const PARTS = [
  "settings",
  "styles",
  "latentStyles",
  "theme",
  "numbering",
  "background",
  "comments",
  "footnotes",
  "endnotes",
  "rels",
] as const satisfies readonly (keyof DocumentNode)[];

/** So many characters at the end of an id tell the nodes of a document apart. */
export const SHORT_ID = 6;

/** What stands in one line of the tree: a node of the document, or a value that a list of such nodes holds. */
export class TreeItem {
  #path: string | undefined;

  constructor(
    readonly subject: unknown,
    readonly parent?: TreeItem,
    /** How the parent tells it from its others. Nodes of the text have only their ids. */
    readonly name?: string,
  ) {}

  /** Drawn for the nodes of the text when somebody first asks: ask only for what is seen. */
  get id(): string {
    if (this.subject instanceof ModelTreeNode) return this.subject._id;
    return this.name ?? "";
  }

  /** Tells it from everything in the tree, and stays while the document changes around it. */
  get path(): string {
    return (this.#path ??= `${this.parent?.path ?? ""}\n${this.name ?? numberOf(this.subject as ModelNode)}`);
  }

  get depth(): number {
    return this.parent ? this.parent.depth + 1 : 0;
  }

  get typeName(): string {
    const section = this.parent?.subject;
    if (this.name && SectionIdentity.is(section)) return headerFooterLabel(this.name as HeaderFooterMember, section);
    return this.subject instanceof ModelNode ? this.subject._typeName : typeof this.subject;
  }

  /** A text's own words, and a field's instruction. */
  get text(): string | undefined {
    const { subject } = this;
    if (TextIdentity.is(subject)) return subject.value;
    return subject instanceof FieldLockNode ? subject.instrText.join("") : undefined;
  }

  /** Whether it is still a part of the document. */
  get isAlive(): boolean {
    if (!(this.subject instanceof ModelNode)) return this.parent!.isAlive;
    return !this.subject.destroyed && this.subject.hasRoot;
  }

  /** How many members came with the file that the program knows nothing of. */
  get unsupportedCount(): number {
    return this.subject instanceof ModelNode ? Object.keys(this.subject.unsupported).length : 0;
  }

  get children(): TreeItem[] {
    return [...this.eachChild()];
  }

  /** Makes the children one after another: a section may have thousands. */
  *eachChild(): Generator<TreeItem> {
    const { subject } = this;
    if (!(subject instanceof ModelNode)) return;
    if (!(subject instanceof ModelTreeNode)) yield* this.#held(subject);
    // Most nodes have none, and a search asks them all.
    else if (subject.childrenCount) for (const child of subject.stableChildren) yield new TreeItem(child, this);
    if (DocumentIdentity.is(subject)) yield* this.#partsOf(subject);
    else if (SectionIdentity.is(subject)) yield* this.#headersOf(subject);
  }

  /** Its own data, without what the tree shows below it. Looking changes nothing in the document. */
  get data(): unknown {
    const { subject } = this;
    if (!(subject instanceof ModelNode)) return subject;
    const excludeKeys = new Set<string>(collectionsOf(subject).map(([name]) => name));
    if (contentOf(subject)) excludeKeys.add("content");
    if (DocumentIdentity.is(subject)) for (const part of PARTS) excludeKeys.add(part);
    return subject.serialize({ withChildren: false, withId: true, withWaitingData: true, excludeKeys });
  }

  #partsOf(document: DocumentNode): TreeItem[] {
    return PARTS.flatMap((name) => (document[name] ? [new TreeItem(document[name], this, name)] : []));
  }

  #headersOf(section: SectionNode): TreeItem[] {
    return headerFooterMembers.flatMap((member) =>
      section[member] ? [new TreeItem(section[member], this, member)] : [],
    );
  }

  /** What is kept in lists, each once, and what a relationship leads to. */
  #held(node: ModelNode): TreeItem[] {
    const collections = collectionsOf(node);
    const seen = new Set<ModelNode>();
    const items: TreeItem[] = [];
    for (const [member, collection] of collections) {
      for (const [key, entry] of collection.entries()) {
        if (seen.has(entry)) continue;
        if (entry instanceof ModelNode) seen.add(entry);
        items.push(new TreeItem(entry, this, collections.length > 1 ? `${member}: ${key}` : String(key)));
      }
    }
    const content = contentOf(node);
    return content ? [...items, new TreeItem(content, this)] : items;
  }
}

const numbers = new WeakMap<ModelNode, number>();
let lastNumber = 0;

/** Tells nodes apart without their ids, which would have to be drawn for each line of a long document. */
function numberOf(node: ModelNode): number {
  const number = numbers.get(node) ?? ++lastNumber;
  numbers.set(node, number);
  return number;
}

function collectionsOf(node: ModelNode): [name: string, collection: Collection][] {
  return Object.entries(node).filter(([, value]) => value instanceof Collection);
}

function contentOf(node: ModelNode): ModelNode | undefined {
  const { content } = node as { content?: unknown };
  return content instanceof ModelNode ? content : undefined;
}
