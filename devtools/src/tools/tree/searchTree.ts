import { sleep } from "@zorvy/utils";
import { ModelNode, ModelTreeNode } from "@zorvy/zizove";
import { SHORT_ID_LENGTH, type TreeItem } from "./TreeItem.ts";

export interface TreeSearchResults {
  readonly query: string;
  /** The first matches, up to a limit. */
  readonly items: readonly TreeItem[];
  readonly count: number;
  /** Whether the whole tree was searched. */
  readonly isComplete: boolean;
}

const MAX_ITEMS = 300;
/** The search starts after a pause, as the user may still be typing. */
const TYPING_PAUSE_MS = 100;
/** The time after which the search yields to other tasks. */
const SLICE_MS = 8;
/** The number of slices after which intermediate results are reported. */
const SLICES_TO_REPORT = 12;

/** Searches the whole tree, and reports results repeatedly. A node that appears several times is counted once. */
export async function searchTree(
  root: TreeItem,
  query: string,
  signal: AbortSignal,
  report: (found: TreeSearchResults) => void,
): Promise<void> {
  const matches = matcherOf(query);
  const items: TreeItem[] = [];
  let count = 0;
  let [end, slice] = [0, 0];
  for (const item of walk(root)) {
    if (performance.now() > end) {
      if (count && slice % SLICES_TO_REPORT === 0) report({ query, items: [...items], count, isComplete: false });
      await sleep(slice++ ? 0 : TYPING_PAUSE_MS);
      if (signal.aborted) return;
      end = performance.now() + SLICE_MS;
    }
    if (matches(item) && ++count <= MAX_ITEMS) items.push(item);
  }
  report({ query, items, count, isComplete: true });
}

/** Yields all items in the order of the tree. */
function* walk(root: TreeItem): Generator<TreeItem> {
  const seen = new Set<ModelNode>();
  const open: Iterator<TreeItem>[] = [[root].values()];
  while (open.length) {
    const { value: item, done } = open.at(-1)!.next();
    if (done) open.pop();
    else if (!(item.subject instanceof ModelNode)) yield item;
    else if (!seen.has(item.subject)) {
      seen.add(item.subject);
      yield item;
      open.push(item.eachChild());
    }
  }
}

function matcherOf(query: string): (item: TreeItem) => boolean {
  const wanted = query.toLowerCase();
  const has = (text: string | undefined) => text?.toLowerCase().includes(wanted);
  // Most nodes have no id until it is read, so only existing ids can match.
  const hasId = ({ subject }: TreeItem) =>
    query.length >= SHORT_ID_LENGTH && subject instanceof ModelTreeNode && subject.hasId && subject._id.endsWith(query);
  return (item) => !!(has(item.text) || has(item.typeName) || has(item.name) || hasId(item));
}
