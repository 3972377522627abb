import { isTracking } from "@zorvy/signals";
import { nodeField } from "../../common/fields.ts";
import { Identical } from "../../common/Identical.ts";
import { ModelLeafNode, ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { isUnchangedSince, takeTimestamp } from "../../common/modelClock.ts";
import { trackWholeDocument } from "../../common/trackWholeDocument.ts";
import type { FontString } from "../fonts/FontString.ts";
import { RunTreeStyle } from "../styles/RunTreeStyle.ts";
import { findRenderStyle } from "./findRenderStyle.ts";

const mark = Symbol("TextNodeBaseMixin");

type Constructor<T> = abstract new (...args: any[]) => T;

/** Adds run formatting to a class of leaves: `styles`, and the resolved formatting. */
export function TextNodeBaseMixin<Base extends Constructor<ModelTreeNode>>(Parent: Base) {
  abstract class TextLike extends Parent {
    /** The direct formatting of the run, and access to inherited formatting. */
    @nodeField(() => RunTreeStyle, { keepsNode: true, madeOnUse: true }) accessor styles!: RunTreeStyle;

    #renderStyle: FontString | undefined;
    #seen = 0;

    /** The text that represents the node in its paragraph. */
    abstract get value(): string;

    get [mark](): true {
      return true;
    }

    override get length(): number {
      return this.value.length;
    }

    /** The resolved formatting for drawing. All text nodes with the same formatting share one object. */
    get renderStyle(): FontString {
      if (isTracking()) return trackWholeDocument(this, () => this.renderStyle);
      if (this.#renderStyle && isUnchangedSince(this.#seen)) return this.#renderStyle;
      this.#renderStyle = findRenderStyle(this);
      this.#seen = takeTimestamp();
      return this.#renderStyle;
    }

    get fontFamily(): string {
      return this.renderStyle.fontFamily;
    }
    get fontSize(): number {
      return this.renderStyle.fontSize;
    }
    get fontStyle() {
      return this.renderStyle.fontStyle;
    }
    get fontWeight() {
      return this.renderStyle.fontWeight;
    }
    get fontVariant() {
      return this.renderStyle.fontVariant;
    }
    get fontString(): string {
      return this.renderStyle.fontString;
    }
    get fontStringWithoutVertAlign(): string {
      return this.renderStyle.fontStringWithoutVertAlign;
    }
    get underline() {
      return this.renderStyle.underline;
    }
    get strike() {
      return this.renderStyle.strike;
    }
    get vertAlign(): string {
      return this.renderStyle.vertAlign;
    }
    get color(): string {
      return this.renderStyle.color;
    }
    get shd() {
      return this.renderStyle.shd;
    }
    get spacing() {
      return this.renderStyle.spacing;
    }

    get styleId(): string | undefined {
      return this.styles.getCharStyle("styleId") ?? this.styles.defaultCharStyleClass?.styleId;
    }
    get bold(): boolean {
      return this.renderStyle.fontWeight === "bold";
    }
    get italic(): boolean {
      return this.renderStyle.fontStyle === "italic";
    }
    get caps() {
      return this.renderStyle.caps;
    }
    get overprint() {
      return this.styles.getCharStyle("overprint");
    }
    get vanish() {
      return this.renderStyle.vanish;
    }
    get lang() {
      return this.renderStyle.lang;
    }
    get noProof() {
      return this.renderStyle.noProof;
    }
  }
  return TextLike;
}

/** A leaf with run formatting: text, and the characters that files store as elements. */
export abstract class TextNodeBase extends TextNodeBaseMixin(ModelLeafNode) {
  /** `TextNodeBase.is` accepts every leaf with run formatting, including paragraph marks. */
  static override is<T extends Identical>(this: any, value: unknown): value is T {
    return this._typeName ? Identical.is.call(this, value) : isTextNodeBase(value);
  }
}

/** Whether the value is a leaf with run formatting, including paragraph marks. */
export function isTextNodeBase(value: unknown): value is TextNodeBase {
  return value instanceof ModelTreeNode && mark in value;
}
