import { elementTagOf, moveElementWithAuthor, SheetOp } from "@zorvy/instructions";
import { fromA1Text, limitRangeToGrid, type RangePath, rangeOf, toA1Text } from "@zorvy/ranges";
import { isEqual } from "@zorvy/utils";
import { cloneFrom, type ModelPath, valueAt } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";

/**
 * Returns the paths inside a value that match a pattern: fields separated by dots, "*" for any item of a list, "a|b"
 * for either field.
 */
export function findMatchingPaths(value: unknown, pattern: string): ModelPath[] {
  const steps = pattern.split(".");
  const paths: ModelPath[] = [];
  const search = (held: any, path: ModelPath) => {
    if (held === undefined || held === null) return;
    const step = steps[path.length];
    if (step === undefined) paths.push(path);
    else for (const key of step === "*" ? held.keys() : step.split("|")) search(held[key], [...path, key]);
  };
  search(value, []);
  return paths;
}

/** A node or field of the workbook that is being edited. */
export class EditedField<Value = any> {
  constructor(
    readonly context: InstructionContext,
    readonly path: ModelPath = [],
  ) {}

  /** The current value. */
  get value(): Value {
    return valueAt(this.context.model, this.path) as Value;
  }

  /** The index of the sheet that contains the field, or -1. */
  get sheet(): number {
    return this.path[0] === "worksheet" ? (this.path[1] as number) : -1;
  }

  get parent(): EditedField {
    return new EditedField(this.context, this.path.slice(0, -1));
  }

  /** The range that the text of the field refers to. */
  get range(): RangePath | undefined {
    const range = typeof this.value === "string" ? fromA1Text(this.value) : undefined;
    return range && [this.sheet, ...range];
  }

  at<Inner = any>(...steps: ModelPath): EditedField<Inner> {
    return new EditedField(this.context, [...this.path, ...steps]);
  }

  /**
   * Returns all fields inside this one that match a pattern of `findMatchingPaths`, in reverse order, so that each can
   * be removed in turn.
   */
  each<Inner = any>(pattern: string): EditedField<Inner>[] {
    return findMatchingPaths(this.value, pattern)
      .reverse()
      .map((path) => this.at(...path));
  }

  /** Sets the value, or removes the field if it is `undefined`. Does nothing if the value is the same. */
  set(value: Value | undefined): void {
    if (!isEqual(this.value, value)) this.setAnew(value);
  }

  /** Like `set`, but also adds an instruction if the value looks the same. Needed if its meaning has changed. */
  setAnew(value: Value | undefined): void {
    // A raw XML element can only be replaced as a whole.
    const field = this.path.at(-1)!;
    if ((field === "content" || field === "v_") && elementTagOf(this.parent.value))
      this.parent.setAnew({ ...this.parent.value, [field]: value });
    else this.context.update(this.path.slice(0, -1), field, value);
  }

  /** Sets a value that only has to stay consistent with the rest of the workbook, as a side effect. */
  adapt(v: Value | undefined): void {
    const [path, prop] = [this.path.slice(0, -1), `${this.path.at(-1)}`];
    if (!isEqual(this.value, v))
      this.context.add({ t: SheetOp.UpdateElement, path, prop, ...(v !== undefined && { v }), sideEffect: true });
  }

  /** Sets the text of a range. Keeps its notation if the cells are the same. */
  setRange(this: EditedField<string>, path: RangePath): void {
    const [old, next] = [this.range, limitRangeToGrid(rangeOf(path))];
    if (!old || !isEqual(limitRangeToGrid(rangeOf(old)), next)) this.set(toA1Text(next));
  }

  /**
   * Removes an item from its list. In an extension, also removes parents that would be empty, which isn't allowed
   * there.
   */
  remove(): void {
    const isLast = this.parent.value.length === 1;
    const outer = this.path.findLastIndex((step, at) => typeof step === "number" && at < this.path.length - 1);
    const isInExtension = outer > this.path.indexOf("ext") && this.path.includes("ext");
    if (isLast && isInExtension) new EditedField(this.context, this.path.slice(0, outer + 1)).remove();
    else this.context.remove(this.path);
  }

  /** Adds an item to the corresponding list of another sheet, and creates missing parents of that list. */
  addAlike(sheet: number, item: unknown): void {
    if (sheet === this.sheet) {
      this.context.append(this.parent.path, item);
      return;
    }
    const { context, path } = this;
    const own = (length: number): any => valueAt(context.model, path.slice(0, length));
    /** Returns the value at the first `length` steps of the path, containing only the new item. */
    const holding = (length: number): unknown => {
      if (length === path.length) return item;
      const step = path[length]!;
      const inner = holding(length + 1);
      return typeof step === "number"
        ? [inner]
        : { ...cloneFrom({ ...own(length), [step]: undefined }), [step]: inner };
    };
    let target = new EditedField(context, ["worksheet", sheet]);
    for (let at = 2; at < path.length; at++) {
      let step = path[at]!;
      if (typeof step === "number") {
        const list: readonly { uri?: string }[] = target.value;
        step = path[at - 1] === "ext" ? list.findIndex(({ uri }) => uri === own(at + 1).uri) : -1;
        if (step < 0) {
          context.append(target.path, holding(at + 1));
          return;
        }
      }
      target = target.at(step);
      if (target.value === undefined) {
        target.set(holding(at + 1));
        return;
      }
    }
  }

  /** Moves an item to the same list of another sheet, and returns its new field. */
  moveTo(sheet: number, index?: number): EditedField<Value> {
    const list = this.path.slice(0, -1).with(1, sheet);
    const newPath = [...list, index ?? (valueAt(this.context.model, list) as readonly unknown[]).length];
    this.context.add(
      ...moveElementWithAuthor(this.context.model, { t: SheetOp.MoveElement, path: this.path, newPath }),
    );
    return new EditedField(this.context, newPath);
  }

  /** Moves an item to another sheet, where it gets a new relationship. */
  carryTo(sheet: number): void {
    if (sheet === this.sheet) return;
    const item: any = cloneFrom(this.value);
    if (typeof item.id === "string") delete item.id;
    this.addAlike(sheet, item);
    this.remove();
  }
}
