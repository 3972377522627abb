import { isPlainObject } from "@zorvy/utils";
import { CellStore } from "./cells/CellStore.ts";
import type { WritableCells } from "./model/Cells.ts";
import type { SpreadsheetModel } from "./model/SpreadsheetModel.ts";
import { StringList } from "./model/StringList.ts";
import { toFieldValue, toPlainValue } from "./nodes/createFromObject.ts";
import { modelPlan } from "./nodes/modelPlan.ts";
import { type AnyNode, type NodeField, type NodePlan, nodeKindOf, nodePlanOf } from "./nodes/NodePlan.ts";

/** The path to a node or array in the model, with field names and indexes: `["styleSheet", "cellXfs", "xf", 17]`. */
export type ModelPath = readonly (string | number)[];

/** The draft that has copied each object and can modify it, because nothing else uses it yet. */
const owners = new WeakMap<object, object>();

/** The next state of a workbook while it is being changed. The original workbook doesn't change. */
export class WorkbookDraft {
  #model: SpreadsheetModel;
  #owner = {};

  constructor(model: SpreadsheetModel) {
    this.#model = model;
  }

  /**
   * The workbook with the changes so far. Its objects may still change, so they must not be kept before `finish` is
   * called.
   */
  get model(): SpreadsheetModel {
    return this.#model;
  }

  /** Returns a modifiable node or array at a path, or `undefined` if there is none. */
  writable(path: ModelPath): AnyNode | undefined {
    const target = valueAt(this.#model, path);
    // A shared string can only be replaced as a whole.
    const isText = valueAt(this.#model, path.slice(0, 2)) instanceof StringList && path.length > 2;
    if (isText || !(isContainer(target) || target instanceof StringList)) return undefined;
    let holder: AnyNode = (this.#model = this.#own(this.#model));
    for (const step of path) holder = holder[step] = this.#own(holder[step]);
    return holder;
  }

  /** Returns the modifiable cells of a sheet, or `undefined` if there is no such worksheet. */
  cells(sheet: number): WritableCells | undefined {
    const worksheet = this.writable(["worksheet", sheet]);
    return worksheet && (worksheet.sheetData = this.#own(worksheet.sheetData));
  }

  /** Protects a value from later changes, even if it contains objects read from this draft. */
  freeze(value: unknown): void {
    if (typeof value !== "object" || value === null) return;
    owners.delete(value);
    if (isContainer(value)) for (const held of Object.values(value)) this.freeze(held);
  }

  /** Returns the current workbook as an immutable object. Further changes create another one. */
  finish(): SpreadsheetModel {
    this.#owner = {};
    return this.#model;
  }

  #own<Held extends object>(held: Held): Held {
    if (owners.get(held) === this.#owner) return held;
    const copy = forkOf(held) ?? (Array.isArray(held) ? copyList(held) : { ...held });
    owners.set(copy, this.#owner);
    return copy as Held;
  }
}

/**
 * Returns a function that caches its result for each node, array or cell store. As every change replaces these objects,
 * even in a draft, cached results are never outdated.
 */
export function memoizeByObject<Source extends object, Value>(
  derive: (source: Source) => Value,
): (source: Source) => Value {
  const known = new WeakMap<Source, Value>();
  return (source) => {
    if (!known.has(source)) {
      owners.delete(source);
      known.set(source, derive(source));
    }
    return known.get(source)!;
  };
}

/**
 * Returns the value at a path. Paths can come from other users, so only own properties of nodes and arrays are
 * followed.
 */
export function valueAt(model: SpreadsheetModel, path: ModelPath): unknown {
  let value: unknown = model;
  for (const step of path) {
    if (value instanceof StringList && step !== "length") {
      value = value.at(Number(step));
      continue;
    }
    if (!isContainer(value) || !Object.hasOwn(value, step)) return undefined;
    value = value[step];
  }
  return value;
}

/**
 * Converts a value for a path, whose last step may not exist yet: records become complete nodes. Returns `undefined` if
 * there is no such field, and throws if the value has the wrong type.
 */
export function toModelValueAt(model: SpreadsheetModel, path: ModelPath, value: unknown): unknown {
  let plan: NodePlan = modelPlan;
  let list: NodeField | undefined;
  let holder: any = model;
  for (const [at, step] of path.entries()) {
    const field = list ?? plan.fields.get(`${step}`);
    if (!field) {
      if (!plan.plain.has(`${step}`) || path.includes("__proto__")) return undefined;
      toPlainValue(changedAt(holder?.[step], path.slice(at + 1), value), plan, `${step}`);
      return value;
    }
    if (at === path.length - 1) return toFieldValue(value, field, !!list);
    holder = holder?.[step];
    list = !list && field.shape === "list" ? field : undefined;
    const kind = list ? undefined : holder && nodeKindOf(field, holder);
    if (kind) plan = nodePlanOf(kind.type);
    else if (!list) return undefined;
  }
  return undefined;
}

/** Returns a copy of plain data with one value replaced. */
function changedAt(held: unknown, [step, ...rest]: ModelPath, value: unknown): unknown {
  if (step === undefined) return value;
  const copy: any = Array.isArray(held) ? [...held] : { ...Object(held) };
  copy[step] = changedAt(copy[step], rest, value);
  return copy;
}

function forkOf(held: object): object | undefined {
  if (held instanceof CellStore) return CellStore.fork(held);
  return held instanceof StringList ? StringList.fork(held) : undefined;
}

/** Reserves space for one more item. Otherwise, appending to a long array would copy it a second time. */
function copyList(list: readonly unknown[]): unknown[] {
  const copy = list.concat([undefined]);
  copy.pop();
  return copy;
}

function isContainer(value: unknown): value is AnyNode {
  return Array.isArray(value) || isPlainObject(value);
}
