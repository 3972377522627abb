import {
  CELL_FORMATS,
  type EditInstruction,
  type FieldMap,
  INDEXED_LISTS,
  type IndexedList,
  indexedListAt,
  mapContent,
  mapFields,
  moveElementWithAuthor,
  NOTE_AUTHORS,
  SHARED_STRINGS,
  SheetOp,
} from "@zorvy/instructions";
import { WHOLE_SHEET } from "@zorvy/ranges";
import { isEqual } from "@zorvy/utils";
import { CellKind, CellStore, type SpreadsheetModel, valueAt } from "@zorvy/workbook";

/** A string, format or author to which an instruction refers by number. */
interface NamedItem {
  readonly list: IndexedList;
  readonly key: number;
  readonly item: unknown;
}

/**
 * An instruction that is stored in the history. Its numbers may change their meaning as the lists change, so it
 * includes the items, each after the items to which it refers.
 */
export type StoredInstruction = EditInstruction & { readonly named?: readonly NamedItem[] };

type KeyMap = (list: IndexedList, key: number) => number;

const LISTS_BY_FIELD = new Map(INDEXED_LISTS.map((list) => [list.field, list]));

/** Adds the items to an instruction. Each is looked up in the first of the workbooks that has it. */
export function storeInstruction(instruction: EditInstruction, models: readonly SpreadsheetModel[]): StoredInstruction {
  const named: NamedItem[] = [];
  const seen = new Keys();
  const note: KeyMap = (list, key) => {
    if (seen.of(list).has(key)) return key;
    seen.of(list).set(key, key);
    const item = models
      .map((model) => list.find(itemsOf(model, list, instruction), key))
      .find((found) => found !== undefined);
    if (item !== undefined) named.push({ list, key, item: mapFields(item, inFields(note)) });
    return key;
  };
  const list = appendedTo(instruction);
  if (list && instruction.t === SheetOp.InsertElement)
    note(list, list.keyOf(instruction.content, Number(instruction.path.at(-1))));
  else mapKeys(instruction, note);
  return named.length ? { ...instruction, named } : instruction;
}

/** Adapts the stored instructions of a bundle to the current lists of a draft. */
export class ItemFinder {
  readonly #keysBySheet = new Map<number, Keys>();

  constructor(private readonly draft: { readonly model: SpreadsheetModel }) {}

  /** Each returned instruction must be applied before the next one is requested. */
  *fit({ named = [], ...instruction }: StoredInstruction): Generator<EditInstruction> {
    if (instruction.t === SheetOp.MoveElement) {
      yield* moveElementWithAuthor(this.draft.model, instruction);
      return;
    }
    const keysOf = (list: IndexedList) =>
      this.#keysOn(list === NOTE_AUTHORS ? Number(instruction.path[1]) : -1).of(list);
    const present: KeyMap = (list, key) => keysOf(list).get(key) ?? key;
    for (const { list, key, item } of named) {
      const items = itemsOf(this.draft.model, list, instruction);
      const wanted = mapFields(item, inFields(present));
      const isAt = (place: number) => isEqual(list.find(items, place), wanted);
      // Instructions of several users may use the same number for different items.
      if (keysOf(list).has(key) && isAt(present(list, key))) continue;
      const isThere = isAt(key);
      const newKey = isThere ? key : list.freeKey(items, key);
      keysOf(list).set(key, newKey);
      if (isThere) continue;
      const content = list.isKeyed ? { ...(wanted as object), [list.field!]: newKey } : wanted;
      yield {
        t: SheetOp.InsertElement,
        path: [...list.pathOn(Number(instruction.path[1])), items.length],
        content,
        rollback: true,
      };
    }
    if (appendedTo(instruction)) return;
    const shortened = instruction.t === SheetOp.DeleteElement ? indexedListAt(instruction.path) : undefined;
    if (shortened) this.#forgetLast(shortened, instruction, keysOf(shortened));
    yield named.every(({ list, key }) => present(list, key) === key) ? instruction : mapKeys(instruction, present);
  }

  /** The last item of a list may be removed with a deletion, and must then be looked up again. */
  #forgetLast(list: IndexedList, deletion: EditInstruction, keys: Map<number, number>): void {
    const items = itemsOf(this.draft.model, list, deletion);
    const last = items.length && list.keyOf(items.at(-1), items.length - 1);
    for (const [old, key] of keys) if (key === last) keys.delete(old);
  }

  #keysOn(sheet: number): Keys {
    if (!this.#keysBySheet.has(sheet)) this.#keysBySheet.set(sheet, new Keys());
    return this.#keysBySheet.get(sheet)!;
  }
}

/** The current numbers of items by their original ones, for each list. */
class Keys {
  readonly #lists = new Map<IndexedList, Map<number, number>>();

  of(list: IndexedList): Map<number, number> {
    let keys = this.#lists.get(list);
    if (!keys) this.#lists.set(list, (keys = new Map()));
    return keys;
  }
}

function appendedTo(instruction: EditInstruction): IndexedList | undefined {
  return instruction.t === SheetOp.InsertElement ? indexedListAt(instruction.path) : undefined;
}

function itemsOf(model: SpreadsheetModel, list: IndexedList, { path }: EditInstruction): readonly unknown[] {
  // Instructions for more than notes include the authors.
  if (list === NOTE_AUTHORS && (path[2] !== "comments" || path.length < 4)) return [];
  return (valueAt(model, list.pathOn(Number(path[1]))) as readonly unknown[] | undefined) ?? [];
}

function mapKeys(instruction: EditInstruction, map: KeyMap): EditInstruction {
  const fields = inFields(map);
  if (instruction.t === SheetOp.InsertElement || instruction.t === SheetOp.UpdateElement)
    return mapContent(instruction, fields);
  if (instruction.t === SheetOp.DeleteElement) return instruction;
  if (instruction.t !== SheetOp.UpdateRows && instruction.t !== SheetOp.UpdateColumns)
    return mapFields(instruction, fields);
  const props = instruction.props.map(([name, value]) => {
    const isFormat = (name === "s" || name === "style") && typeof value === "number";
    return [name, isFormat ? map(CELL_FORMATS, value) : value] as const;
  });
  return { ...instruction, props };
}

function inFields(map: KeyMap): FieldMap {
  return (name, value) => {
    if (value instanceof CellStore) return mapKeysOfCells(value, map);
    const list = typeof value === "number" ? LISTS_BY_FIELD.get(name) : undefined;
    return list ? map(list, value as number) : value;
  };
}

function mapKeysOfCells(cells: CellStore, map: KeyMap): CellStore {
  let copy: CellStore | undefined;
  const writable = () => (copy ??= CellStore.fork(cells));
  // In a column, most cells have the same format as the previous one.
  let [lastStyle, mappedStyle] = [-1, -1];
  const mapCell = (row: number, col: number) => {
    if (cells.kindAt(row, col) === CellKind.SharedString) {
      const old = cells.numberAt(row, col);
      const index = map(SHARED_STRINGS, old);
      if (index !== old) writable().setCell(row, col, { ...cells.cell(row, col), v: { v_: `${index}` } });
    }
    const style = cells.styleAt(row, col);
    if (style === undefined) return;
    if (style !== lastStyle) [lastStyle, mappedStyle] = [style, map(CELL_FORMATS, style)];
    if (mappedStyle !== style) writable().setStyle(row, col, mappedStyle);
  };
  cells.walk(WHOLE_SHEET, mapCell, { byColumns: true });
  cells.walkRows(0, -1, (row, properties) => {
    const s = properties.s === undefined ? undefined : map(CELL_FORMATS, properties.s);
    if (s !== properties.s) writable().setRowProperties(row, { ...properties, s });
  });
  return copy ?? cells;
}
