import { AtomSet, logger } from "@zorvy/signals";
import { hasType, reference, serialize } from "../../common/fields.ts";
import { TextIdentity } from "../../common/identities.ts";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import type { Snapshot } from "../../common/SnapshotOptions.ts";
import type { SpellingError } from "./SpellingError.ts";
import { TextNodeBase } from "./TextNodeBase.ts";

/** Matches text with white space at either end, which needs `xml:space` in files. */
export const isSpaceSensitive = /^\s|\s$/;

const noErrors: ReadonlySet<SpellingError> = new Set();

/** Text with uniform formatting. */
@TextIdentity.identifyAndRegister
export class TextNode extends TextNodeBase {
  @reference accessor #text = "";
  /** `undefined` if there are no errors, as in most text nodes. */
  @reference accessor #spellingErrors: AtomSet<SpellingError> | undefined;

  @serialize
  @hasType("string")
  get value(): string {
    return this.#text;
  }
  set value(text: string) {
    this.setValue(text);
  }

  /** Sets the text. Removes the spelling errors in it, and marks those in adjacent text as outdated. */
  setValue(text: string): this {
    if (text === this.#text) return this;
    this.#text = text;
    this.markChanged();
    this.deleteSpellingErrors();
    this.invalidateSiblingsSpellingErrors();
    return this;
  }

  /** A digest of the formatting, independent of the text. Wait for `modelHasher` first. */
  get hash(): string {
    return this.styles.snapHashWithRevisions();
  }

  /** The value of `xml:space` in files. It is derived from the text. */
  get space(): "preserve" | undefined {
    return isSpaceSensitive.test(this.value) ? "preserve" : undefined;
  }
  set space(_: "preserve" | undefined) {
    logger.info("someone tries to set space, delete this setter in future", "model");
  }

  get hasSpellingErrors(): boolean {
    return this.#spellingErrors !== undefined;
  }

  get spellingErrors(): ReadonlySet<SpellingError> {
    return this.#spellingErrors ?? noErrors;
  }

  addSpellingError(error: SpellingError): this {
    (this.#spellingErrors ??= new AtomSet()).add(error);
    error.nodes.add(this);
    return this;
  }

  deleteSpellingError(error: SpellingError): this {
    const errors = this.#spellingErrors;
    if (!errors?.delete(error)) return this;
    error.nodes.delete(this);
    if (!errors.size) this.#spellingErrors = undefined;
    return this;
  }

  deleteSpellingErrors(): this {
    for (const error of [...this.spellingErrors]) this.deleteSpellingError(error);
    return this;
  }

  invalidateSpellingErrors(): this {
    for (const error of this.spellingErrors) error.invalidated = true;
    return this;
  }

  /** Called when the checker has found the same word again. */
  restoreSpellingError(error: SpellingError): this {
    error.invalidated = false;
    return this;
  }

  /** A word can continue in the text node before or after this one. */
  invalidateSiblingsSpellingErrors(): this {
    for (const sibling of [nextNonEmptySibling(this), prevNonEmptySibling(this)]) {
      if (TextIdentity.is(sibling)) sibling.invalidateSpellingErrors();
    }
    return this;
  }

  override positionalSnap(): Snapshot {
    const { _typeName, _id, value } = this;
    return { _typeName, _id, _value: value };
  }

  override prettyExtra(): string {
    return this.value;
  }

  protected override siblingsChanged(): void {
    if (this.#spellingErrors) this.invalidateSpellingErrors();
  }
}

/** Returns the next sibling that takes up space in the text. Bookmarks and other markers don't. */
function nextNonEmptySibling(node: ModelTreeNode): ModelTreeNode | undefined {
  let sibling = node.nextSibling;
  while (sibling && !sibling.length) sibling = sibling.nextSibling;
  return sibling;
}

/** Returns the previous sibling that takes up space in the text. */
function prevNonEmptySibling(node: ModelTreeNode): ModelTreeNode | undefined {
  let sibling = node.prevSibling;
  while (sibling && !sibling.length) sibling = sibling.prevSibling;
  return sibling;
}
