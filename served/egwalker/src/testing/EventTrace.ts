import type { TextPatch } from "./TraceAuthor.ts";

/**
 * A recorded editing session: the text changes of each step and, with several authors, the author and the steps that
 * they had seen.
 */
export interface EventTrace {
  readonly txns: readonly TraceStep[];
  readonly endContent: string;
}

interface TraceStep {
  readonly patches: readonly TextPatch[];
  readonly agent?: number;
  readonly parents?: readonly number[];
}

export function countAuthors({ txns }: EventTrace): number {
  return 1 + txns.reduce((largest, { agent = 0 }) => Math.max(largest, agent), 0);
}

/**
 * Iterates over the steps of a session. `received` has the earlier steps that the author has received since their
 * previous one.
 */
export function* walkTrace({ txns }: EventTrace) {
  const seen: Set<number>[] = [];
  for (const [step, { patches, agent = 0, parents = [] }] of txns.entries()) {
    const known = (seen[agent] ??= new Set());
    const received = new Set(parents.filter((parent) => !known.has(parent)));
    for (const parent of received) {
      for (const earlier of txns[parent]!.parents ?? []) if (!known.has(earlier)) received.add(earlier);
    }
    for (const earlier of received) known.add(earlier);
    known.add(step);
    yield { step, agent, patches, received: [...received].sort((a, b) => a - b) };
  }
}

/**
 * Returns for each step the last step up to it at which all authors had the same text: it follows all earlier steps,
 * and all later ones follow it.
 */
export function findSharedVersions({ txns }: EventTrace): number[] {
  const isMeeting = txns.map(() => true);
  let earliest = txns.length;
  for (let step = txns.length - 1; step >= 0; step--) {
    if (earliest < step) isMeeting[step] = false;
    earliest = Math.min(earliest, ...(txns[step]!.parents ?? []));
  }
  const heads = new Set<number>();
  let meeting = 0;
  return txns.map(({ parents = [] }, step) => {
    for (const parent of parents) heads.delete(parent);
    heads.add(step);
    if (heads.size === 1 && isMeeting[step]) meeting = step;
    return meeting;
  });
}
