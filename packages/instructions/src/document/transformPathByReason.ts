import { isWithin, itemAfter } from "../instruction/listChanges.ts";
import { type DocumentPath, nextSibling } from "./DocumentFile.ts";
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
      return itemAfter(path, { t: reason.t, path: reason.path });
    case "spt":
      return itemAfter(path, { t: "ie", path: nextSibling(reason.path) });
    case "unt":
      return itemAfter(path, { t: "de", path: nextSibling(reason.path) }) ?? reason.path;
    case "spe": {
      const parent = reason.path.slice(0, -1);
      const index = Number(path[depth - 1]) - Number(reason.path.at(-1));
      if (isWithin(path, parent) && index >= 0) return [...nextSibling(parent), index, ...path.slice(depth)];
      return itemAfter(path, { t: "ie", path: nextSibling(parent) });
    }
    case "une":
      return (
        itemAfter(path, { t: "de", path: nextSibling(reason.path) }) ?? [
          ...reason.path,
          Number(path[depth] ?? 0) + (reason.childrenCount ?? 0),
          ...path.slice(depth + 1),
        ]
      );
    default:
      return path;
  }
}
