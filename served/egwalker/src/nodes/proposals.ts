import { nestedDifference } from "@zorvy/utils";
import { hasMembers, type PropertyUpdate, valueAt, withUpdate } from "./properties.ts";
import type { TreeChange } from "./TreeChange.ts";

/** Where a node says what somebody proposes to do with it. */
export interface ProposalPlace {
  readonly path: readonly string[];
  /** The member of a proposal that holds the values that it consists of. Several users can add to them. */
  readonly content?: string;
}

/** By their paths in the proposal: the values of its content one by one, and all else that it says as a whole. */
type Parts = ReadonlyMap<string, unknown>;

/** What an update does to a proposal. */
export interface ProposalUpdate {
  readonly place: ProposalPlace;
  /** The proposal as the author of the update saw it. */
  readonly seen: unknown;
  /** The parts that it makes or replaces, and those that it takes back, without a value. */
  readonly parts: Parts;
}

/** A part of a proposal that an update has made, and that nobody has taken back who knew it. */
export interface ProposedPart {
  readonly place: ProposalPlace;
  readonly key: string;
  readonly value: unknown;
  readonly by: TreeChange;
}

const HEAD = "[]";

/** Nothing for an update that says something else. */
export function proposalUpdateOf(
  places: readonly ProposalPlace[],
  properties: unknown,
  update: PropertyUpdate,
): ProposalUpdate | undefined {
  const members = hasMembers(update.value) ? Object.keys(update.value) : [];
  const path = members.length === 1 ? [...update.path, members[0]!] : update.path;
  const place = places.find((other) => other.path.every((key, index) => key === path[index]));
  if (!place) return undefined;
  const seen = valueAt(properties, place.path);
  const before = partsOf(seen, place);
  const after = partsOf(valueAt(withUpdate(properties, update), place.path), place);
  const parts = new Map<string, unknown>();
  for (const key of before.keys()) if (!after.has(key)) parts.set(key, undefined);
  for (const [key, value] of after) if (!isSame(before.get(key), value)) parts.set(key, value);
  // Whoever adds something proposes it anew, though others may have taken back what was there.
  if ([...parts.values()].some((value) => value !== undefined)) parts.set(HEAD, after.get(HEAD));
  return { place, seen, parts };
}

/**
 * Several users can propose something for a node without knowing of each other. Nobody takes back more than they knew: what others have
 * proposed stays, or shows again. Returns the proposal as it is now, and what it was made of.
 */
export function withProposal(
  proposal: unknown,
  proposed: readonly ProposedPart[],
  { place, parts }: ProposalUpdate,
  by: TreeChange,
): { proposal: unknown; proposed: readonly ProposedPart[] } {
  const left = proposed.filter((part) => part.place !== place || !parts.has(part.key) || !by.knows(part.by));
  for (const [key, value] of parts) if (value !== undefined) left.push({ place, key, value, by });
  const merged = new Map(partsOf(proposal, place));
  for (const key of parts.keys()) {
    const last = left.findLast((part) => part.place === place && part.key === key);
    if (last) merged.set(key, last.value);
    else merged.delete(key);
  }
  return { proposal: proposalOf(merged, place), proposed: left };
}

/** Whether two proposals at a place say the same. What was taken away may leave a trace, which says nothing. */
export function areAlike(first: unknown, second: unknown, place: ProposalPlace): boolean {
  const [one, other] = [partsOf(first, place), partsOf(second, place)];
  return one.size === other.size && [...one].every(([key, value]) => other.has(key) && isSame(value, other.get(key)));
}

/** Whether what shows there now is what somebody else has proposed, and not the change that was made last. */
export function isOfOther(proposed: readonly ProposedPart[], { place, parts }: ProposalUpdate): boolean {
  return parts.has(HEAD) && parts.get(HEAD) === undefined && proposed.some((part) => part.place === place);
}

function isSame(first: unknown, second: unknown): boolean {
  return nestedDifference(first, second) === undefined && nestedDifference(second, first) === undefined;
}

function partsOf(proposal: unknown, { content }: ProposalPlace): Parts {
  const parts = new Map<string, unknown>();
  if (!hasMembers(proposal)) return parts;
  const { [content ?? ""]: values, ...head } = proposal;
  parts.set(HEAD, head);
  if (content) addParts(values, [content], parts);
  return parts;
}

function addParts(value: unknown, path: readonly string[], parts: Map<string, unknown>): void {
  if ((value ?? undefined) === undefined) return;
  const { size } = parts;
  if (hasMembers(value) && !isList(value))
    for (const key of Object.keys(value)) addParts(value[key], [...path, key], parts);
  else parts.set(JSON.stringify(path), value);
  // That it is there says something, too.
  if (parts.size === size) parts.set(JSON.stringify(path), {});
}

/** Also when it says only what becomes of some entries. Those of different users would make no sense together. */
function isList(value: object): boolean {
  const keys = Object.keys(value);
  return Array.isArray(value) || (keys.length > 0 && keys.every((key) => Number.isInteger(Number(key))));
}

/** A proposal of which no content is left is gone. */
function proposalOf(parts: Parts, { content }: ProposalPlace): unknown {
  const head = parts.get(HEAD);
  if (!head || (content && parts.size === 1)) return null;
  let proposal = head;
  for (const [key, value] of parts) {
    const path: string[] = JSON.parse(key);
    const last = path.pop();
    if (last !== undefined) proposal = withUpdate(proposal, { path, value: { [last]: value }, merge: true }) as object;
  }
  return proposal;
}
