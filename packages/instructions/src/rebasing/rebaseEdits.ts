import { isSameName } from "@zorvy/formulas";
import type { EditInstruction } from "../EditInstruction.ts";
import { changesTable, conflicts } from "./conflicts.ts";
import { withSeparateMerges } from "./overCells.ts";
import { namesAfter, type Reason, reasonToSkip } from "./Reason.ts";
import { rebaseFormulas } from "./rebaseFormulas.ts";
import { transformInstructionByReason } from "./transformInstructionByReason.ts";

type Bundle = readonly EditInstruction[];
type Names = readonly string[];

/**
 * Takes the user's own bundle and another user's that were made for the same workbook, and answers each as it has to be behind
 * the other. What the other user has written stays. The own bundle becomes empty where it can't run as a whole any more.
 */
export function rebaseEdits(own: Bundle, reason: Reason): { bundle: Bundle; reason: Reason } {
  const { bundle: remote, names } = reason;
  const rebased = rebaseBundles(own.flatMap(withSeparateMerges), remote, names, own.some(changesTable));
  if (!rebased || !keepsSheetsApart(rebased[0], remote.reduce(namesAfter, names))) {
    return { bundle: [], reason: reasonWithout(own, reason) };
  }
  return { bundle: rebased[0], reason: { bundle: rebased[1], names: own.reduce(namesAfter, names) } };
}

/** Another user's bundle as it is behind an own one that can't be had with it: it also takes that back. */
export function reasonWithout(own: Bundle, { bundle: remote, names }: Reason): Reason {
  const skipped: Bundle[] = [];
  for (const step of own) {
    skipped.push(reasonToSkip(step, names));
    names = namesAfter(names, step);
  }
  return { bundle: [...skipped.reverse().flat(), ...remote], names };
}

/** Nothing where an instruction of the one tears one of the other. */
function rebaseBundles(
  own: Bundle,
  remote: Bundle,
  names: Names,
  withTables: boolean,
): [own: Bundle, remote: Bundle] | undefined {
  if (own.length === 1 && remote.length === 1) return rebasePair(own[0]!, remote[0]!, names, withTables);
  const rebased: Bundle[] = [];
  for (const step of own) {
    let pieces: Bundle = [step];
    let namesNow = names;
    const carried: Bundle[] = [];
    for (const reason of remote) {
      const both = rebaseBundles(pieces, [reason], namesNow, withTables);
      if (!both) return undefined;
      pieces = both[0];
      carried.push(both[1]);
      namesNow = namesAfter(namesNow, reason);
    }
    rebased.push(pieces);
    remote = carried.flat();
    names = namesAfter(names, step);
  }
  return [rebased.flat(), remote];
}

function rebasePair(
  own: EditInstruction,
  reason: EditInstruction,
  names: Names,
  withTables: boolean,
): [Bundle, Bundle] | undefined {
  if (conflicts(own, reason, withTables)) return undefined;
  const carried = transformInstructionByReason(reason, own, false);
  if (!carried) return undefined;
  const pieces = transformInstructionByReason(rebaseFormulas(own, carried[0], namesAfter(names, own)), reason, true);
  if (!pieces) return undefined;
  return pieces.length ? [pieces, carried] : [[], [...reasonToSkip(own, names), reason]];
}

/** Whether a workbook keeps a sheet throughout a bundle, and no two with one name. */
function keepsSheetsApart(bundle: Bundle, names: Names): boolean {
  return bundle.every((step) => {
    const before = names;
    names = namesAfter(names, step);
    const isFirst = (name: string, at: number) => names.findIndex((other) => isSameName(other, name)) === at;
    return names === before || (names.length > 0 && names.every(isFirst));
  });
}
