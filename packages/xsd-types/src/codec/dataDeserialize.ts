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
  /** Hears of each member that can't be written and is left out. */
  warn?: (message: string) => void;
  /** Fails at what a type requires and an element lacks. */
  strict?: boolean;
}

/** Elements between two pauses: some tenths of a millisecond of work. */
const STEPS_PER_SLICE = 1000;
const TEXT: ValueType = { kinds: ["string"], list: false };

/**
 * Makes the raw element of a typed one, which stays as it is. Child elements come out in the order that the entry asks
 * for, whatever the order of the members; one that the entry doesn't know stays behind the sibling it was found behind.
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

/** Makes the raw element of a typed one with pauses. */
export function* dataDeserializeDeferred<Name extends string>(
  element: Typed<Name>,
  entry: TypeConfig<Name>,
  options: DeserializeOptions = {},
): Task<OOJSON> {
  const writer = new ElementWriter(element, planOf(entry), options);
  while (!writer.run(STEPS_PER_SLICE)) yield;
  return writer.root;
}

/** A child element on its way into the list of its parent. */
interface Item {
  element: TypedElement;
  plan: ElementPlan;
  tag: string;
  order: number;
}

/** The child elements of one parent, of which some are still to be written to `target`. */
interface Frame {
  plan: ElementPlan;
  items: readonly Item[];
  next: number;
  target: OOJSON[];
}

class ElementWriter {
  readonly root: OOJSON;
  /** The lists from the root's down to the one being written. */
  private readonly frames: Frame[] = [];
  /** Lists of values that are still to be written. They come before the elements that follow. */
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

  /** Writes so many elements, or items of lists; whether all are written. */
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
        const raw = this.open(item.element, item.plan, item.tag);
        frame.target.push(item.element.__source && this.restoresSources ? rewrapped(item.element.__source, raw) : raw);
      }
    }
    return true;
  }

  /** Makes the raw element with its attributes and text, and leaves its child elements to be written next. */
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

  /** Writes the value of an attribute, or the text of the element, which is called "v_". */
  private write(raw: OOJSON, name: string, value: unknown, type: ValueType, plan: ElementPlan) {
    if (Array.isArray(value)) {
      // Keeps the place of the attribute.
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

/** The order within a position stays. Most lists are in order already. */
function sortByOrder(items: Item[]) {
  for (let index = 1; index < items.length; index++) {
    if (items[index - 1]!.order > items[index]!.order) {
      items.sort((a, b) => a.order - b.order);
      return;
    }
  }
}

/** The plan of an element that its parent's type doesn't know. */
function ownPlan({ __type: type }: TypedElement): ElementPlan {
  return type?.includes(":") ? planOf(get(type)) : unknownPlan;
}

function tagOf({ __tag: tag, __prefix: prefix, __type: type }: TypedElement, ownPrefix: string): string {
  if (!tag) throw new VError("Element [{type}] is not qualified!!!", { additional: { type } });
  const used = prefix ?? ownPrefix;
  return used && !tag.includes(":") ? `${used}:${tag}` : tag;
}

/**
 * Writes the wrapper that the next elements stand for, with all its branches, if reading it again gives just these
 * elements. Otherwise they have changed, and what the other branches say is no longer true.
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
 * The controls and objects of a sheet stay in their wrappers when they change. These hide from older programs what
 * those would refuse, and their other branches say nothing of places.
 */
function rewrapped(source: OOJSON, raw: OOJSON): OOJSON {
  const chosen = chosenBranch(source);
  if (chosen?.Requires !== "x14" || chosen.c_?.length !== 1 || chosen.c_[0]!.t_ !== raw.t_) return raw;
  return { ...source, c_: source.c_!.map((branch) => (branch === chosen ? { ...branch, c_: [raw] } : branch)) };
}

/** Whether two raw elements say the same, apart from the ids that the program gives its elements. */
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
