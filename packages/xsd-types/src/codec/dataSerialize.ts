import type { OOJSON } from "@zorvy/ooxml-transformer";
import type { Task } from "@zorvy/utils";
import { AnyKey, CT_Unknown_Type, type ElementField, type TypeConfig, type ValueType } from "../types/TypeConfig.ts";
import type { Typed, TypedElement } from "../types/TypedElement.ts";
import { type ElementPlace, type ElementPlan, planOf, unknownPlan } from "./ElementPlan.ts";
import {
  ALTERNATE_CONTENT,
  chosenBranch,
  isProcessContent,
  PROCESS_CONTENT,
  type ProcessContent,
  processContentInside,
} from "./markupCompatibility.ts";
import {
  assertAttributes,
  assertChildren,
  assertContent,
  assertProperties,
  MissingElementError,
} from "./requiredFields.ts";
import { LONG_TEXT, PrimitiveParseError, parseValue, parseValueDeferred } from "./valueKinds.ts";

export interface SerializeOptions {
  /** Called for each field with an invalid value. The value is kept as an untyped string. */
  warn?: (message: string) => void;
  /** Whether to throw if an element lacks a required field or has an invalid value. */
  strict?: boolean;
  /** `false` keeps `mc:AlternateContent` elements instead of replacing them by the supported branch. */
  processAlternateContent?: boolean;
}

/** Elements between two pauses, which take less than a millisecond. */
const STEPS_PER_SLICE = 1000;

/**
 * Converts a raw element to a typed one. Nothing is lost: attributes and elements without a field are kept under their
 * own names, and invalid values stay strings.
 */
export function dataSerialize<Name extends string>(
  element: OOJSON,
  entry: TypeConfig<Name>,
  options: SerializeOptions = {},
): Typed<Name> {
  const reader = new ElementReader(element, planOf(entry), options);
  reader.run(Number.POSITIVE_INFINITY);
  return reader.root as Typed<Name>;
}

/** Like `dataSerialize`, with pauses. */
export function* dataSerializeDeferred<Name extends string>(
  element: OOJSON,
  entry: TypeConfig<Name>,
  options: SerializeOptions = {},
): Task<Typed<Name>> {
  const reader = new ElementReader(element, planOf(entry), options);
  while (!reader.run(STEPS_PER_SLICE)) yield;
  return reader.root as Typed<Name>;
}

/** A list of raw elements, some of which are still to be read into `parent`. */
interface Frame {
  parent: TypedElement;
  plan: ElementPlan;
  elements: readonly OOJSON[];
  next: number;
  /** The position group of the last known element. */
  order: number | undefined;
  processContent: ProcessContent | undefined;
  /** The original wrapper of these elements, until it is stored on the first of them. */
  source: OOJSON | undefined;
  /** Whether these elements replace their wrapper in the list of the frame below. */
  isSpliced: boolean;
}

class ElementReader {
  readonly root: TypedElement;
  /**
   * The lists that are being read, from the root's to the innermost. Used instead of recursion, so that reading can
   * pause.
   */
  private readonly frames: Frame[] = [];
  /** Long values that are still to be read, before the next elements. */
  private readonly longTexts: Task<void>[] = [];
  private readonly warned = new Set<string>();

  constructor(
    element: OOJSON,
    plan: ElementPlan,
    private readonly options: SerializeOptions,
  ) {
    this.root = this.open(element, plan, undefined);
  }

  /** Reads up to `steps` elements or list items. Returns whether everything is read. */
  run(steps: number): boolean {
    const { frames, longTexts } = this;
    for (; frames.length || longTexts.length; steps--) {
      if (steps <= 0) return false;
      if (longTexts.length) {
        if (longTexts[0]!.next().done) longTexts.shift();
        continue;
      }
      const frame = frames[frames.length - 1]!;
      if (frame.next < frame.elements.length) this.readChild(frame, frame.elements[frame.next++]!);
      else this.close(frame);
    }
    return true;
  }

  private readChild(frame: Frame, element: OOJSON) {
    const { plan, processContent } = frame;
    const place = plan.elements.get(element.t_);
    if (place) {
      const ruling = plan.overruled?.get(element.t_);
      if (ruling && frame.elements.some(({ t_ }) => t_ === ruling)) return;
      this.place(frame, place, this.open(element, place.plan, place.field, processContent));
      return;
    }
    if (element.t_ === ALTERNATE_CONTENT && this.options.processAlternateContent !== false) {
      const branch = chosenBranch(element);
      if (!branch) this.reportNoBranch(element);
      return this.splice(frame, element, branch);
    }
    if (processContent && isProcessContent(processContent, element.t_)) {
      return this.splice(frame, element, element);
    }
    const { wildcard } = plan;
    if (wildcard) this.place(frame, wildcard, this.open(element, wildcard.plan, undefined, processContent));
    else this.placeUnknown(frame, this.open(element, unknownPlan, undefined, processContent));
  }

  private place(frame: Frame, { field, plan }: ElementPlace, child: TypedElement) {
    const { parent } = frame;
    this.nameSource(frame, child);
    if (field.repeatable) parent.children!.push(child);
    else {
      const key = field.key === AnyKey ? `${child.__prefix}:${child.__tag}` : field.key;
      if (plan.continues) Object.assign(child, parent[key]);
      parent[key] = child;
    }
    frame.order = field.order;
  }

  private placeUnknown(frame: Frame, child: TypedElement) {
    this.nameSource(frame, child);
    if (frame.order !== undefined) child.__sourceChildOrder = frame.order;
    (frame.parent.children ??= []).push(child);
  }

  private nameSource(frame: Frame, child: TypedElement) {
    if (!frame.source) return;
    child.__source = frame.source;
    frame.source = undefined;
  }

  /** Reads the content of a branch, or of the wrapper itself, as if it were in place of the wrapper. */
  private splice(frame: Frame, wrapper: OOJSON, branch: OOJSON | undefined) {
    const around = processContentInside(wrapper, frame.processContent);
    this.frames.push({
      ...frame,
      elements: branch?.c_ ?? [],
      next: 0,
      processContent: branch ? processContentInside(branch, around) : around,
      source: frame.source ?? wrapper,
      isSpliced: true,
    });
    frame.source = undefined;
  }

  private close(frame: Frame) {
    this.frames.pop();
    if (!frame.isSpliced) return this.finish(frame.parent, frame.plan);
    const around = this.frames[this.frames.length - 1]!;
    around.order = frame.order;
    if (!frame.source) return;
    // The wrapper has no content, so it is kept as an unknown element.
    const [prefix, tag] = splitName(frame.source.t_);
    this.placeUnknown(frame, { __type: CT_Unknown_Type.__type, __tag: tag, __prefix: prefix });
  }

  /** Creates the typed element with its attributes and text. Its child elements are read next. */
  private open(element: OOJSON, plan: ElementPlan, field: ElementField | undefined, around?: ProcessContent) {
    const tag = element.t_;
    // The strings of the field are shared by all elements, while splitting the tag would create new ones.
    const [prefix, name] = field ? [field.prefix, field.name] : splitName(tag);
    const typed: TypedElement = {
      __type: plan.type,
      __tag: plan.hasQualifiedTag ? tag : name,
      __prefix: prefix || plan.prefix,
    };
    let processContent = around;
    for (const name in element) {
      const field = plan.attributes.get(name);
      if (field) {
        const ruling = plan.overruled?.get(name);
        const value = ruling && element[ruling] !== undefined ? undefined : element[name];
        if (value !== undefined && (value !== "" || isText(field))) {
          this.readMember(typed, field.key, String(value), field, plan, name);
        }
      } else if (name !== "t_" && name !== "c_" && name !== "v_" && !name.startsWith("__")) {
        typed[plan.memberOf(name)] = String(element[name]);
        if (name === PROCESS_CONTENT) processContent = processContentInside(element, around);
      }
    }
    if (plan.isToggle) typed.val ??= true;
    if (this.options.strict) assertAttributes(typed, plan, qualifiedTag(typed));
    if (element.v_ !== undefined) {
      const { content } = plan.entry;
      if (content) this.readMember(typed, "content", element.v_, content, plan, "text");
      else typed.content = element.v_;
    }
    if (plan.hasChildren) typed.children = [];
    if (element.c_?.length) {
      this.frames.push({
        parent: typed,
        plan,
        elements: element.c_,
        next: 0,
        order: undefined,
        processContent,
        source: undefined,
        isSpliced: false,
      });
    } else this.finish(typed, plan);
    return typed;
  }

  /** Checks an element after everything in it was read, including its child elements. */
  private finish(element: TypedElement, plan: ElementPlan) {
    if (!this.options.strict) return;
    const tag = qualifiedTag(element);
    assertChildren(element, plan, tag);
    assertProperties(element, plan, tag);
    assertContent(element, plan, tag);
  }

  /** Reads an attribute or the element's text, whose name in the file is `name`, into the member `key`. */
  private readMember(typed: TypedElement, key: string, text: string, type: ValueType, plan: ElementPlan, name: string) {
    const isLong = text.length > LONG_TEXT;
    // Reserves the position of the member until a long value is read.
    const value = isLong ? text : parseValue(text, type);
    if (value !== undefined) typed[key] = value;
    else this.keepText(typed, key, text, type, plan, name);
    if (isLong) this.longTexts.push(this.readLongMember(typed, key, text, type, plan, name));
  }

  private *readLongMember(
    typed: TypedElement,
    key: string,
    text: string,
    type: ValueType,
    plan: ElementPlan,
    name: string,
  ): Task<void> {
    const value = yield* parseValueDeferred(text, type);
    if (value !== undefined) {
      typed[key] = value;
      return;
    }
    delete typed[key];
    this.keepText(typed, key, text, type, plan, name);
  }

  /** Keeps an invalid value as a string under its name in the file, so that it isn't mistaken for a typed value. */
  private keepText(typed: TypedElement, key: string, text: string, type: ValueType, plan: ElementPlan, name: string) {
    const kinds = type.kinds.join(" or ");
    if (this.options.strict) {
      throw new PrimitiveParseError("Value {text} cannot be parsed as {type}", { additional: { text, type: kinds } });
    }
    typed[key === "content" ? key : plan.memberOf(name)] = text;
    const place = `${name} of ${plan.type}`;
    if (this.warned.has(place)) return;
    this.warned.add(place);
    this.options.warn?.(`"${text.slice(0, 100)}" is no ${kinds}, but stands as ${place}`);
  }

  private reportNoBranch({ c_: branches }: OOJSON) {
    const message = branches?.length
      ? "Element mc:AlternateContent has no mc:Fallback element"
      : "Empty mc:AlternateContent received";
    if (this.options.strict) throw new MissingElementError(message);
    this.options.warn?.(message);
  }
}

function isText({ kinds }: ValueType): boolean {
  return kinds.includes("string") || kinds.includes("rawString");
}

function splitName(name: string): [prefix: string, local: string] {
  const colon = name.indexOf(":");
  return [name.slice(0, Math.max(colon, 0)), name.slice(colon + 1)];
}

function qualifiedTag({ __prefix: prefix, __tag: tag }: TypedElement): string {
  return prefix && !tag?.includes(":") ? `${prefix}:${tag}` : `${tag}`;
}
