import { sleep } from "@zorvy/utils";
import { ModelNode, ModelTreeNode } from "@zorvy/zizove";
import { SHORT_ID, type TreeItem } from "./TreeItem.ts";

export interface Found {
  readonly query: string;
  /** The first of them. Nobody reads more. */
  readonly items: readonly TreeItem[];
  readonly count: number;
  /** Whether all of the tree was looked through. */
  readonly isComplete: boolean;
}

const MOST_ITEMS = 300;
/** The next letter may be about to come. */
const TYPING_PAUSE_MS = 100;
/** The page gets its turn after so much time. */
const SLICE_MS = 8;
/** A list is drawn anew only after so many of these. */
const SLICES_TO_REPORT = 12;

/**
 * Looks through the whole tree, and reports again and again what it has found. Each node counts once, wherever it
 * shows.
 */
export async function searchTree(
  root: TreeItem,
  query: string,
  signal: AbortSignal,
  report: (found: Found) => void,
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
    if (matches(item) && ++count <= MOST_ITEMS) items.push(item);
  }
  report({ query, items, count, isComplete: true });
}

/** Everything in the order of the tree. */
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
  // Most nodes have no id until somebody asks for it, and nobody can know that of any other.
  const hasId = ({ subject }: TreeItem) =>
    query.length >= SHORT_ID && subject instanceof ModelTreeNode && subject.hasId && subject._id.endsWith(query);
  return (item) => !!(has(item.text) || has(item.typeName) || has(item.name) || hasId(item));
}
