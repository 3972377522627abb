import { fileStore } from "@zorvy/document-editor/view";
import { action, observable, reaction, runInAction } from "@zorvy/signals";
import { DocumentIdentity, findHeaderFooterOwner, type ModelNode, modelNodeRegistry } from "@zorvy/zizove";
import { type Found, searchTree } from "./searchTree.ts";
import { TreeItem } from "./TreeItem.ts";

/** The tree follows the typing, and leaves each key to the page first. */
const DELAY_MS = 100;

/** Which lines of a document's tree are seen, which one is chosen, and what was sought among all of them. */
export class DocumentTreeStore {
  /** Nothing while there is no document. */
  @observable.ref accessor lines: readonly TreeItem[] = [];
  /** `undefined` without a document, and after the selected node was deleted. */
  @observable.ref accessor selected: TreeItem | undefined;
  @observable.ref accessor query = "";
  /** What the query has found up to now. */
  @observable.ref accessor found: Found | undefined;
  readonly #expanded = new Set<string>();
  #search = new AbortController();

  /** Keeps the tree like the document. Returns the function that ends that. */
  follow(): () => void {
    const stop = reaction(
      () => {
        fileStore.document?.observeChanges();
        return {};
      },
      () => this.#refresh(),
      { delay: DELAY_MS, fireImmediately: true },
    );
    return () => {
      stop();
      this.#search.abort();
    };
  }

  /** The lines among which the user goes up and down. */
  get shown(): readonly TreeItem[] {
    return this.found?.items ?? this.lines;
  }

  get isLoaded(): boolean {
    return this.lines.length > 0;
  }

  isExpanded(item: TreeItem): boolean {
    return !item.parent || this.#expanded.has(item.path);
  }

  @action toggle(item: TreeItem): void {
    if (!this.#expanded.delete(item.path)) this.#expanded.add(item.path);
    this.#layOut();
  }

  /** Chooses what an id names, and unfolds the tree down to it. */
  @action navigateTo(id: string): void {
    const root = this.#root();
    const item = root && findItem(root, id);
    if (!item) return;
    this.selected = item;
    this.seek("");
  }

  /** Whether an id leads to something, for a link. */
  leadsSomewhere(id: string): boolean {
    const root = this.#root();
    return root !== undefined && findNode(root, id) !== undefined;
  }

  /**
   * Finds everything with such words, type, name or id. Without a query, the tree comes back with what was chosen in
   * sight.
   */
  @action seek(query: string): void {
    this.query = query;
    if (!query.trim()) for (let item = this.selected?.parent; item; item = item.parent) this.#expanded.add(item.path);
    this.#refresh();
  }

  @action #refresh(): void {
    this.#search.abort();
    const root = this.#root();
    if (!this.selected?.isAlive) this.selected = undefined;
    if (this.lines[0]?.path !== root?.path) this.selected ??= root;
    const query = this.query.trim();
    if (root && query) {
      this.#search = new AbortController();
      void searchTree(root, query, this.#search.signal, (found) => runInAction(() => this.#show(found)));
    } else {
      this.found = undefined;
      this.#layOut();
    }
  }

  #show(found: Found): void {
    const isNew = found.query !== this.found?.query;
    // After a change of the document, the old list stays until the new one is whole.
    if (!isNew && this.found?.isComplete && !found.isComplete) return;
    if (isNew && found.items.length) this.selected = found.items[0];
    this.found = found;
  }

  #layOut(): void {
    const lines: TreeItem[] = [];
    const add = (item: TreeItem) => {
      lines.push(item);
      if (this.isExpanded(item)) item.children.forEach(add);
    };
    const root = this.#root();
    if (root) add(root);
    this.lines = lines;
  }

  #root(): TreeItem | undefined {
    return fileStore.document && new TreeItem(fileStore.document);
  }
}

/** Finds what an id names in the tree: a node, or what a relationship of the document leads to. */
function findItem(root: TreeItem, id: string): TreeItem | undefined {
  const node = findNode(root, id);
  if (!node?.hasRoot || node.root !== root.subject) return undefined;
  let item = root;
  for (const owner of ownersOf(node)) {
    item = item.children.find(({ subject }) => subject === owner) ?? item;
  }
  return item.subject === node ? item : undefined;
}

/** Whether an id names something, without looking for its place. */
function findNode({ subject }: TreeItem, id: string): ModelNode | undefined {
  return modelNodeRegistry.get(id) ?? (DocumentIdentity.is(subject) ? subject.rels.get(id)?.content : undefined);
}

/**
 * What a node is a part of, from the outermost on, and the node. Headers and footers count as parts of their sections.
 */
function ownersOf(node: ModelNode): ModelNode[] {
  const owner = findHeaderFooterOwner(node)?.section ?? node.owner;
  return owner ? [...ownersOf(owner), node] : [];
}
