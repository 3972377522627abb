import type { OOJSON } from "@zorvy/ooxml-transformer";
import type { Task } from "@zorvy/utils";
import { findElements } from "../../elements/findElements.ts";
import { dropIncompleteMoves } from "./dropIncompleteMoves.ts";
import type { RevisionsTransformer } from "./RevisionsTransformer.ts";
import { MOVE_NAME_ATTRIBUTE } from "./revisionElements.ts";

/** The position of a moved element in the tree: the element itself, or the paragraph with the moved paragraph mark. */
interface ElementPosition {
  readonly parent: OOJSON;
  readonly child: OOJSON;
}

/**
 * Adds the ranges that connect the two halves of each move by name, which other programs need. Must be called after
 * writing a part.
 */
export function* writeMoveRanges(root: OOJSON, numbers: RevisionsTransformer): Task<void> {
  yield* dropIncompleteMoves(root);
  if (!numbers.wholeMoves.size) return;
  const halves = new Map<string, OOJSON[]>();
  for (const element of yield* findElements(root, isNamed)) {
    const key = `${element.t_} ${element[MOVE_NAME_ATTRIBUTE]}`;
    const half = halves.get(key) ?? [];
    halves.set(key, half);
    half.push(element);
  }
  const places = new Map<OOJSON, ElementPosition>();
  const holdsMoved = ({ t_, c_ = [] }: OOJSON) => t_ !== "w:rPr" && c_.some((child) => movedIn(child).length > 0);
  for (const parent of yield* findElements(root, holdsMoved))
    for (const child of parent.c_!) for (const element of movedIn(child)) places.set(element, { parent, child });
  // Some programs read these ranges as bookmarks, so their ids must differ from those of bookmarks.
  const bookmarks = yield* findElements(root, ({ t_ }) => t_ === "w:bookmarkStart");
  const taken = new Set(bookmarks.map((bookmark) => Number(bookmark["w:id"])));
  for (const half of halves.values()) {
    let id = numbers.nextId();
    while (taken.has(id)) id = numbers.nextId();
    putInRange(half, places, String(id));
  }
}

/** The revision of a paragraph mark precedes the text of the paragraph in the file. */
function putInRange(half: readonly OOJSON[], places: ReadonlyMap<OOJSON, ElementPosition>, id: string): void {
  const [first, last] = [half[0]!, half.at(-1)!];
  const { t_: tag, [MOVE_NAME_ATTRIBUTE]: name, "w:author": author, "w:date": date } = first;
  const start = { t_: `${tag}RangeStart`, "w:id": id, "w:name": name, "w:author": author, "w:date": date };
  const isIn = (element: OOJSON, mark: OOJSON) => holds(places.get(mark)!.child, element);
  const words = half.find(hasWords);
  if (words && (words === first || isIn(words, first))) insertAt(places.get(words)!, start, 0);
  else places.get(first)!.child.c_!.push(start);
  const mark = half.findLast((element) => !hasWords(element));
  const end = mark && (mark === last || isIn(last, mark)) ? mark : last;
  insertAt(places.get(end)!, { t_: `${tag}RangeEnd`, "w:id": id }, 1);
  for (const element of half) delete element[MOVE_NAME_ATTRIBUTE];
}

function insertAt({ parent, child }: ElementPosition, element: OOJSON, offset: number): void {
  parent.c_!.splice(parent.c_!.indexOf(child) + offset, 0, element);
}

function holds(element: OOJSON, inner: OOJSON): boolean {
  return element.c_?.some((child) => child === inner || holds(child, inner)) ?? false;
}

function hasWords({ c_ }: OOJSON): boolean {
  return c_ !== undefined && c_.length > 0;
}

function isNamed(element: OOJSON): boolean {
  return element[MOVE_NAME_ATTRIBUTE] !== undefined;
}

/** Returns the elements that mark an element or its paragraph mark as moved. */
function movedIn(element: OOJSON): readonly OOJSON[] {
  if (isNamed(element)) return [element];
  const childOf = (parent: OOJSON | undefined, tag: string) => parent?.c_?.find(({ t_ }) => t_ === tag);
  const mark = element.t_ === "w:p" ? childOf(childOf(element, "w:pPr"), "w:rPr") : undefined;
  return mark?.c_?.filter(isNamed) ?? [];
}
