import type { OOJSON } from "@zorvy/ooxml-transformer";
import { isPlainObject, type Task, VError } from "@zorvy/utils";
import { AnyKey, type TypeConfig, type ValueType } from "../types/TypeConfig.ts";
import type { Typed, TypedElement } from "../types/TypedElement.ts";
import { get } from "../types/table.ts";
import { dataSerialize } from "./dataSerialize.ts";
import { type ElementPlan, getAlternateContentOrderIfMatchByTag, nameOf, planOf, unknownPlan } from "./ElementPlan.ts";
import { ALTERNATE_CONTENT, chosenBranch } from "./markupCompatibility.ts";
import { assertAttributes, assertChildren, assertContent, assertProperties } from "./requiredFields.ts";
import { formatValue, formatValueDeferred } from "./valueKinds.ts";

export interface DeserializeOptions {
  /** Called for each member that can't be written and is omitted. */
  warn?: (message: string) => void;
  /** Whether to throw if an element lacks a required field. */
  strict?: boolean;
}

/** Elements between two pauses, which take less than a millisecond. */
const STEPS_PER_SLICE = 1000;
const TEXT: ValueType = { kinds: ["string"], list: false };

/**
 * Converts a typed element to a raw one without changing it. Child elements are written in the order that the type
 * requires. An unknown element stays after the sibling that it followed in the file.
 */
export function dataDeserialize<Name extends string>(
  element: Typed<Name>,
  entry: TypeConfig<Name>,
  options: DeserializeOptions = {},
): OOJSON {
  const writer = new ElementWriter(element, planOf(entry), options);
  writer.run(Number.POSITIVE_INFINITY);
  return writer.root;
}

/** Like `dataDeserialize`, with pauses. */
export function* dataDeserializeDeferred<Name extends string>(
  element: Typed<Name>,
  entry: TypeConfig<Name>,
  options: DeserializeOptions = {},
): Task<OOJSON> {
  const writer = new ElementWriter(element, planOf(entry), options);
  while (!writer.run(STEPS_PER_SLICE)) yield;
  return writer.root;
}

/** A child element that will be written to the list of its parent. */
interface Item {
  element: TypedElement;
  plan: ElementPlan;
  tag: string;
  order: number;
}

/** The child elements of one parent, some of which are still to be written to `target`. */
interface Frame {
  plan: ElementPlan;
  items: readonly Item[];
  next: number;
  target: OOJSON[];
}

class ElementWriter {
  readonly root: OOJSON;
  /** The lists that are being written, from the root's to the innermost. */
  private readonly frames: Frame[] = [];
  /** Long lists of values that are still to be written, before the next elements. */
  private readonly lists: Task<void>[] = [];

  constructor(
    element: TypedElement,
    plan: ElementPlan,
    private readonly options: DeserializeOptions,
    private readonly restoresSources = true,
    tag = tagOf(element, plan.prefix),
  ) {
    this.root = this.open(element, plan, tag);
  }

  /** Writes up to `steps` elements or list items. Returns whether everything is written. */
  run(steps: number): boolean {
    const { frames, lists } = this;
    for (; frames.length || lists.length; steps--) {
      if (steps <= 0) return false;
      if (lists.length) {
        if (lists[0]!.next().done) lists.shift();
        continue;
      }
      const frame = frames[frames.length - 1]!;
      const item = frame.items[frame.next];
      if (!item) frames.pop();
      else if (!item.element.__source || !this.restoresSources || !restoreSource(frame)) {
        frame.next++;
        const raw = item.element.__raw ?? this.open(item.element, item.plan, item.tag);
        frame.target.push(item.element.__source && this.restoresSources ? rewrapped(item.element.__source, raw) : raw);
      }
    }
    return true;
  }

  /** Creates the raw element with its attributes and text. Its child elements are written next. */
  private open(element: TypedElement, plan: ElementPlan, tag: string): OOJSON {
    if (this.options.strict) {
      assertProperties(element, plan, tag);
      assertAttributes(element, plan, tag);
      assertChildren(element, plan, tag);
      assertContent(element, plan, tag);
    }
    const raw: OOJSON = { t_: tag };
    const items: Item[] = [];
    for (const member in element) {
      const known = plan.attributeNames.get(member);
      if (!known && (member === "children" || member === "content" || member.startsWith("__"))) continue;
      const value = element[member];
      if (value === undefined || value === null) continue;
      if (typeof value === "object" && isPlainObject(value)) {
        items.push(singleItem(plan, member, value));
        continue;
      }
      this.write(raw, known?.name ?? nameOf(member), value, known?.field ?? TEXT, plan);
    }
    if (element.content !== undefined && element.content !== null) {
      this.write(raw, "v_", element.content, plan.entry.content ?? TEXT, plan);
    }
    if (element.children) addChildItems(items, plan, element.children);
    if (items.length) {
      sortByOrder(items);
      raw.c_ = [];
      this.frames.push({ plan, items, next: 0, target: raw.c_ });
    }
    return raw;
  }

  /** Writes the value of an attribute, or the element's text, whose name is "v_". */
  private write(raw: OOJSON, name: string, value: unknown, type: ValueType, plan: ElementPlan) {
    if (Array.isArray(value)) {
      // Reserves the position of the attribute.
      raw[name] = "";
      this.lists.push(this.writeList(raw, name, value, type, plan));
      return;
    }
    const text = formatValue(value, type);
    if (text !== undefined) raw[name] = text;
    else this.warnOf(raw, name, value, type, plan);
  }

  private *writeList(raw: OOJSON, name: string, list: unknown[], type: ValueType, plan: ElementPlan): Task<void> {
    const text = yield* formatValueDeferred(list, type);
    if (text !== undefined) {
      raw[name] = text;
      return;
    }
    delete raw[name];
    this.warnOf(raw, name, list, type, plan);
  }

  private warnOf({ t_: tag }: OOJSON, name: string, value: unknown, { kinds }: ValueType, { type }: ElementPlan) {
    const isObject = typeof value === "object" && !Array.isArray(value);
    this.options.warn?.(
      isObject
        ? `Trying to deserialize an invalid, non-plain-object property: ${name}`
        : `Attribute is deseriazed to null value. ${name}: ${kinds.join()} (${tag}<${type}>)`,
    );
  }
}

function singleItem(plan: ElementPlan, member: string, element: TypedElement): Item {
  const place = plan.members.get(member) ?? plan.placeOf(element);
  if (place && place.field.key !== AnyKey)
    return { element, plan: place.plan, tag: place.tag, order: place.field.order };
  const tag = element.__tag || !member.includes(":") ? tagOf({ __tag: member, ...element }, plan.prefix) : member;
  return { element, plan: ownPlan(element), tag, order: element.__sourceChildOrder ?? plan.wildcard?.field.order ?? 0 };
}

function addChildItems(items: Item[], plan: ElementPlan, children: readonly TypedElement[]) {
  let lastOrder = 0;
  for (const element of children) {
    const place = plan.placeOf(element);
    if (place) {
      lastOrder = place.field.order;
      items.push({ element, plan: place.plan, tag: place.tag, order: lastOrder });
    } else {
      const order =
        getAlternateContentOrderIfMatchByTag(element, plan) ??
        element.__sourceChildOrder ??
        plan.wildcard?.field.order ??
        lastOrder;
      items.push({ element, plan: ownPlan(element), tag: tagOf(element, ""), order });
    }
  }
}

/** Keeps the order of elements with the same position. Most lists are sorted already. */
function sortByOrder(items: Item[]) {
  for (let index = 1; index < items.length; index++) {
    if (items[index - 1]!.order > items[index]!.order) {
      items.sort((a, b) => a.order - b.order);
      return;
    }
  }
}

/** Returns the plan of an element that isn't in its parent's type. */
function ownPlan({ __type: type }: TypedElement): ElementPlan {
  return type?.includes(":") ? planOf(get(type)) : unknownPlan;
}

function tagOf({ __tag: tag, __prefix: prefix, __type: type }: TypedElement, ownPrefix: string): string {
  if (!tag) throw new VError("Element [{type}] is not qualified!!!", { additional: { type } });
  const used = prefix ?? ownPrefix;
  return used && !tag.includes(":") ? `${used}:${tag}` : tag;
}

/**
 * Writes the original wrapper of the next elements with all its branches, if they are unchanged: reading the wrapper
 * again must give the same elements. Otherwise, its other branches are outdated.
 */
function restoreSource(frame: Frame): boolean {
  const { plan, items, next, target } = frame;
  const source = items[next]!.element.__source!;
  const parent: OOJSON = { t_: "parent", c_: [source] };
  if (source.t_ !== ALTERNATE_CONTENT) parent["mc:ProcessContent"] = source.t_;
  const original = new ElementWriter(dataSerialize(parent, plan.entry), plan, {}, false);
  original.run(Number.POSITIVE_INFINITY);
  const elements = original.root.c_ ?? [];
  const isUnchanged = elements.every((element, index) => {
    const item = items[next + index];
    if (!item) return false;
    const writer = new ElementWriter(item.element, item.plan, {}, false, item.tag);
    writer.run(Number.POSITIVE_INFINITY);
    return isSame(element, writer.root);
  });
  if (!isUnchanged) return false;
  target.push(source);
  frame.next += elements.length;
  return true;
}

/**
 * Keeps the wrapper of changed controls and objects in a sheet. It hides them from older programs, which would reject
 * them, and its other branches contain no positions that could be outdated.
 */
function rewrapped(source: OOJSON, raw: OOJSON): OOJSON {
  const chosen = chosenBranch(source);
  if (chosen?.Requires !== "x14" || chosen.c_?.length !== 1 || chosen.c_[0]!.t_ !== raw.t_) return raw;
  return { ...source, c_: source.c_!.map((branch) => (branch === chosen ? { ...branch, c_: [raw] } : branch)) };
}

/** Whether two raw elements are equal, except for the ids that the program has added. */
function isSame(a: OOJSON, b: OOJSON): boolean {
  const names = (element: OOJSON) => Object.keys(element).filter((name) => name !== "c_" && name !== "qix:_id");
  const namesOfA = names(a);
  const childrenOfA = a.c_ ?? [];
  const childrenOfB = b.c_ ?? [];
  return (
    namesOfA.length === names(b).length &&
    namesOfA.every((name) => a[name] === b[name]) &&
    childrenOfA.length === childrenOfB.length &&
    childrenOfA.every((child, index) => isSame(child, childrenOfB[index]!))
  );
}
