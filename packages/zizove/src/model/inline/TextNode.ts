import { AtomSet, logger } from "@zorvy/signals";
import { holds, reference, serialize } from "../../common/fields.ts";
import { TextIdentity } from "../../common/identities.ts";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import type { Snapshot } from "../../common/SnapshotOptions.ts";
import type { SpellingError } from "./SpellingError.ts";
import { TextNodeBase } from "./TextNodeBase.ts";

/** White space at either end of a text, which files lose unless it is marked. */
export const isSpaceSensitive = /^\s|\s$/;

const noErrors: ReadonlySet<SpellingError> = new Set();

/** A stretch of text with one formatting. */
@TextIdentity.identifyAndRegister
export class TextNode extends TextNodeBase {
  @reference accessor #text = "";
  /** Exists only while the node has marks: most texts have none. */
  @reference accessor #spellingErrors: AtomSet<SpellingError> | undefined;

  @serialize
  @holds("string")
  get value(): string {
    return this.#text;
  }
  set value(text: string) {
    this.setValue(text);
  }

  /** Writes the text. What the spelling checker has found in it, and in the words that it touches, is out of date. */
  setValue(text: string): this {
    if (text === this.#text) return this;
    this.#text = text;
    this.markChanged();
    this.deleteSpellingErrors();
    this.invalidateSiblingsSpellingErrors();
    return this;
  }

  /** A digest of the formatting, whatever the text. Wait for `modelHasher` before. */
  get hash(): string {
    return this.styles.snapHashWithRevisions();
  }

  /** What files say of the text's white space. It follows from the text. */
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

  /** The checker has found the same word again. */
  restoreSpellingError(error: SpellingError): this {
    error.invalidated = false;
    return this;
  }

  /** A word may go on in the next text on either side. */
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

/** The nearest sibling after the node that takes a place in the text, which bookmarks and the ends of ranges don't. */
function nextNonEmptySibling(node: ModelTreeNode): ModelTreeNode | undefined {
  let sibling = node.nextSibling;
  while (sibling && !sibling.length) sibling = sibling.nextSibling;
  return sibling;
}

/** The nearest one before it. */
function prevNonEmptySibling(node: ModelTreeNode): ModelTreeNode | undefined {
  let sibling = node.prevSibling;
  while (sibling && !sibling.length) sibling = sibling.prevSibling;
  return sibling;
}
