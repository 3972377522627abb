import { fileStore } from "@zorvy/document-editor/view";
import { action, observable, reaction, runInAction } from "@zorvy/signals";
import { DocumentIdentity, findHeaderFooterOwner, type ModelNode, modelNodeRegistry } from "@zorvy/zizove";
import { searchTree, type TreeSearchResults } from "./searchTree.ts";
import { TreeItem } from "./TreeItem.ts";

/** The tree updates with a delay, so that typing in the document stays fast. */
const DELAY_MS = 100;

/** The visible lines of a document's tree, the selected one, and the results of a search. */
export class DocumentTreeStore {
  /** Empty while there is no document. */
  @observable.ref accessor lines: readonly TreeItem[] = [];
  /** `undefined` without a document, and after the selected node was deleted. */
  @observable.ref accessor selected: TreeItem | undefined;
  @observable.ref accessor query = "";
  /** The results of the search so far. */
  @observable.ref accessor found: TreeSearchResults | undefined;
  readonly #expanded = new Set<string>();
  #search = new AbortController();

  /** Updates the tree when the document changes. Returns a function that stops it. */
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

  /** The lines that are listed: the results of a search, or the tree. */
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

  /** Selects the node with this id, and expands its ancestors. */
  @action navigateTo(id: string): void {
    const root = this.#root();
    const item = root && findItem(root, id);
    if (!item) return;
    this.selected = item;
    this.search("");
  }

  /** Whether a node with this id exists, so that a link can be shown. */
  hasNode(id: string): boolean {
    const root = this.#root();
    return root !== undefined && findNode(root, id) !== undefined;
  }

  /** Searches by text, type, name or id. An empty query shows the tree again, with the selected node visible. */
  @action search(query: string): void {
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

  #show(found: TreeSearchResults): void {
    const isNew = found.query !== this.found?.query;
    // After a change of the document, the old results stay until the new ones are complete.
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

/** Returns the item of the node with this id, or of the content of the relationship with this id. */
function findItem(root: TreeItem, id: string): TreeItem | undefined {
  const node = findNode(root, id);
  if (!node?.hasRoot || node.root !== root.subject) return undefined;
  let item = root;
  for (const owner of ownersOf(node)) {
    item = item.children.find(({ subject }) => subject === owner) ?? item;
  }
  return item.subject === node ? item : undefined;
}

/** Finds a node without determining its position in the tree. */
function findNode({ subject }: TreeItem, id: string): ModelNode | undefined {
  return modelNodeRegistry.get(id) ?? (DocumentIdentity.is(subject) ? subject.rels.get(id)?.content : undefined);
}

/**
 * Returns the node's ancestors, the outermost first, and the node. Headers and footers count as children of their
 * sections.
 */
function ownersOf(node: ModelNode): ModelNode[] {
  const owner = findHeaderFooterOwner(node)?.section ?? node.owner;
  return owner ? [...ownersOf(owner), node] : [];
}
