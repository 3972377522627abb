import { isPlainObject } from "@zorvy/utils";
import { CellStore } from "./cells/CellStore.ts";
import type { WritableCells } from "./model/Cells.ts";
import type { SpreadsheetModel } from "./model/SpreadsheetModel.ts";
import { StringList } from "./model/StringList.ts";
import { toFieldValue, toPlainValue } from "./nodes/createFromObject.ts";
import { modelPlan } from "./nodes/modelPlan.ts";
import { type AnyNode, kindOf, type NodeField, type NodePlan, planOf } from "./nodes/NodePlan.ts";

/** The way from the model to a node or a list in it, by fields and indexes: `["styleSheet", "cellXfs", "xf", 17]`. */
export type ModelPath = readonly (string | number)[];

/** The draft that has made a copy, and may go on changing it since nobody else counts on it. */
const owners = new WeakMap<object, object>();

/** The next state of a workbook while it is being made. The state that it began with stays as it is. */
export class WorkbookDraft {
  #model: SpreadsheetModel;
  #owner = {};

  constructor(model: SpreadsheetModel) {
    this.#model = model;
  }

  /** The workbook with the changes so far. What is read from it may still change: keep it only after `finish`. */
  get model(): SpreadsheetModel {
    return this.#model;
  }

  /** The node or list at a path, for the caller to change. Nothing where there is none. */
  writable(path: ModelPath): AnyNode | undefined {
    const target = valueAt(this.#model, path);
    // A string is replaced as a whole.
    const isText = valueAt(this.#model, path.slice(0, 2)) instanceof StringList && path.length > 2;
    if (isText || !(isContainer(target) || target instanceof StringList)) return undefined;
    let holder: AnyNode = (this.#model = this.#own(this.#model));
    for (const step of path) holder = holder[step] = this.#own(holder[step]);
    return holder;
  }

  /** The cells of a sheet, for the caller to change. Nothing where there is no such worksheet. */
  cells(sheet: number): WritableCells | undefined {
    const worksheet = this.writable(["worksheet", sheet]);
    return worksheet && (worksheet.sheetData = this.#own(worksheet.sheetData));
  }

  /** Keeps a value as it is from now on, though it may hold what has been read from this draft. */
  freeze(value: unknown): void {
    if (typeof value !== "object" || value === null) return;
    owners.delete(value);
    if (isContainer(value)) for (const held of Object.values(value)) this.freeze(held);
  }

  /** The workbook as it is now, for good: further changes make another one. */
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
 * Makes a function remember what it has worked out of a node, a list or the cells of a sheet, for as long as that is in
 * use. Whatever changes in there makes another object of it, in a draft too, so what is remembered is never stale.
 */
export function derived<Source extends object, Value>(derive: (source: Source) => Value): (source: Source) => Value {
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
 * What stands at a path. A path may come from outside, so it leads only through what nodes and lists have themselves.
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
 * Makes of a value what can stand at a path, whose last step needn't exist yet: records become whole nodes. Returns
 * nothing for a field that no such node has, and throws for a value of the wrong shape.
 */
export function toValueAt(model: SpreadsheetModel, path: ModelPath, value: unknown): unknown {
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
    const kind = list ? undefined : holder && kindOf(field, holder);
    if (kind) plan = planOf(kind.type);
    else if (!list) return undefined;
  }
  return undefined;
}

/** Plain data with another value somewhere in it. */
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

/**
 * With room for one more item: a long list that is appended to would otherwise be copied a second time, into a larger
 * one.
 */
function copyList(list: readonly unknown[]): unknown[] {
  const copy = list.concat([undefined]);
  copy.pop();
  return copy;
}

function isContainer(value: unknown): value is AnyNode {
  return Array.isArray(value) || isPlainObject(value);
}
