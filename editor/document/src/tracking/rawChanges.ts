import { isPlainObject } from "@zorvy/utils";
import {
  type ModelTreeNode,
  nodesBetween,
  peekOwnStyles,
  type Snapshot,
  takeTimestamp,
  UnsupportedTreeNode,
} from "@zorvy/zizove";
import { trackingSwitch } from "../editing/TrackingSwitch.ts";
import type { ReviewDecision } from "./ReviewDecision.ts";

/** Range markers around moved text, and around XML elements that were inserted or deleted with their text. */
const rangeMark = /^(move(From|To)|customXml(Ins|Del|MoveFrom|MoveTo))Range(Start|End)$/;
const changeRecord = /^(__marks|ins|del|moveFrom|moveTo|cellMerge|\w+Change)$/;

const wrappers: Readonly<Record<string, ReviewDecision>> = {
  ins: "accept",
  moveTo: "accept",
  del: "reject",
  moveFrom: "reject",
};
const undeleted: Readonly<Record<string, string>> = { delText: "t", delInstrText: "instrText" };

/**
 * Resolves the revisions that the model doesn't represent: those in equations, in field instructions and of the last
 * paragraph mark. For formatting changes, both decisions only remove the record.
 */
export function resolveRawRevisions(story: ModelTreeNode, decision: ReviewDecision): void {
  for (const resolve of [...rawChangesIn(story, decision)]) resolve();
}

const known = new WeakMap<ModelTreeNode, { readonly seen: number; readonly hasChanges: boolean }>();

/** Whether `resolveRawRevisions` has anything to resolve. The result is cached until the story changes. */
export function hasRawRevisions(story: ModelTreeNode): boolean {
  let answer = known.get(story);
  if (!answer || story.changedAt > answer.seen) {
    answer = { seen: takeTimestamp(), hasChanges: !rawChangesIn(story, "accept").next().done };
    known.set(story, answer);
  }
  return answer.hasChanges;
}

function* rawChangesIn(story: ModelTreeNode, decision: ReviewDecision): Generator<() => void> {
  const { plain } = trackingSwitch;
  for (const node of nodesBetween(story.head!, story.tail!)) {
    if (node instanceof UnsupportedTreeNode && rangeMark.test(node.unsupported.__tag)) {
      yield () => plain.deleteElement(node);
      continue;
    }
    if ("figure" in node && node.figure) continue;
    const unsupported = resolveInRawData(node.unsupported, decision);
    if (unsupported !== node.unsupported) yield () => plain.setNodeAsProperty(node, unsupported, ["unsupported"]);
    for (const group of ["pPr", "tcPr"]) {
      const raw = (peekOwnStyles(node) as Snapshot | undefined)?.[group]?.unsupported;
      const after = resolveInRawData(raw, decision);
      if (after !== raw)
        yield () => plain.setNodeAsProperty(node, after, ["styles", "ownStyles", group, "unsupported"]);
    }
  }
}

/** Returns raw data of the file with its revisions resolved, or `value` itself if it has none. */
export function resolveInRawData(value: unknown, decision: ReviewDecision): unknown {
  if (Array.isArray(value)) {
    const list = value.flatMap((element) => settledElement(element, decision));
    return list.length === value.length && list.every((element, index) => element === value[index]) ? value : list;
  }
  if (!isPlainObject(value)) return value;
  const before = Object.entries(value);
  const after = before
    .filter(([name]) => !changeRecord.test(name))
    .map(([name, inner]) => [name, resolveInRawData(inner, decision)]);
  const isSame = after.length === before.length && after.every(([, inner], index) => inner === before[index]![1]);
  return isSame ? value : Object.fromEntries(after);
}

function settledElement(element: Snapshot, decision: ReviewDecision): unknown[] {
  const tag = element?.__tag ?? "";
  if (tag in wrappers)
    return wrappers[tag] === decision ? (resolveInRawData(element.children ?? [], decision) as unknown[]) : [];
  if (changeRecord.test(tag) || rangeMark.test(tag)) return [];
  return [resolveInRawData(tag in undeleted ? { ...element, __tag: undeleted[tag] } : element, decision)];
}
