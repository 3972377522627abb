import { isPathWithin, rebaseItemPath } from "../instruction/listChanges.ts";
import { type DocumentPath, nextSiblingPath } from "./DocumentFile.ts";
import type { DocumentInstruction } from "./DocumentInstruction.ts";

/**
 * Returns the path of an element after an instruction, or `undefined` if it was deleted. A union must contain the
 * previous number of children of the first element.
 */
export function transformPathByReason(path: DocumentPath, reason: DocumentInstruction): DocumentPath | undefined {
  const depth = reason.path.length;
  switch (reason.t) {
    case "ie":
    case "de":
      return rebaseItemPath(path, { t: reason.t, path: reason.path });
    case "spt":
      return rebaseItemPath(path, { t: "ie", path: nextSiblingPath(reason.path) });
    case "unt":
      return rebaseItemPath(path, { t: "de", path: nextSiblingPath(reason.path) }) ?? reason.path;
    case "spe": {
      const parent = reason.path.slice(0, -1);
      const index = Number(path[depth - 1]) - Number(reason.path.at(-1));
      if (isPathWithin(path, parent) && index >= 0) return [...nextSiblingPath(parent), index, ...path.slice(depth)];
      return rebaseItemPath(path, { t: "ie", path: nextSiblingPath(parent) });
    }
    case "une":
      return (
        rebaseItemPath(path, { t: "de", path: nextSiblingPath(reason.path) }) ?? [
          ...reason.path,
          Number(path[depth] ?? 0) + (reason.childrenCount ?? 0),
          ...path.slice(depth + 1),
        ]
      );
    default:
      return path;
  }
}
