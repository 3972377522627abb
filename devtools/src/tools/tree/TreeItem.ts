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

/** The parts of a document besides its text. */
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

/** The last characters of an id that are enough to distinguish the nodes of a document. */
export const SHORT_ID_LENGTH = 6;

/** A line of the tree: a node of the document, or a value in one of a node's collections. */
export class TreeItem {
  #path: string | undefined;

  constructor(
    readonly subject: unknown,
    readonly parent?: TreeItem,
    /** The name within the parent. Nodes of the text have only ids. */
    readonly name?: string,
  ) {}

  /** The id of a node of the text is generated when it is first read. So read it only for visible lines. */
  get id(): string {
    if (this.subject instanceof ModelTreeNode) return this.subject._id;
    return this.name ?? "";
  }

  /** Identifies the item in the tree, and stays the same when other parts of the document change. */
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

  /** The content of a text node, or the instruction of a field. */
  get text(): string | undefined {
    const { subject } = this;
    if (TextIdentity.is(subject)) return subject.value;
    return subject instanceof FieldLockNode ? subject.instrText.join("") : undefined;
  }

  /** Whether it is still part of the document. */
  get isAlive(): boolean {
    if (!(this.subject instanceof ModelNode)) return this.parent!.isAlive;
    return !this.subject.destroyed && this.subject.hasRoot;
  }

  /** The number of members in the file that the program doesn't support. */
  get unsupportedCount(): number {
    return this.subject instanceof ModelNode ? Object.keys(this.subject.unsupported).length : 0;
  }

  get children(): TreeItem[] {
    return [...this.eachChild()];
  }

  /** Yields the children one by one, as a section may have thousands. */
  *eachChild(): Generator<TreeItem> {
    const { subject } = this;
    if (!(subject instanceof ModelNode)) return;
    if (!(subject instanceof ModelTreeNode)) yield* this.#held(subject);
    // This check makes a search faster, as most nodes have no children.
    else if (subject.childrenCount) for (const child of subject.stableChildren) yield new TreeItem(child, this);
    if (DocumentIdentity.is(subject)) yield* this.#partsOf(subject);
    else if (SectionIdentity.is(subject)) yield* this.#headersOf(subject);
  }

  /** The node's own data, without what is shown as its children. Reading it doesn't change the document. */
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

  /** Returns the entries of the node's collections, each once, and the content of a relationship. */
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

/** Returns a number that identifies a node, so that its id needn't be generated. */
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
