/*
 * Holds three id-keyed collections, for lists, list definitions and bullet pictures, and
 * serializes each through its own collection field. A list id from a paragraph style is resolved
 * here by `getNumById`, and the definition's levels then supply the formatting. To create an
 * entry, get the next id, set it on the node and then add the node, because the key is read from
 * the node itself.
 */
import { logger } from "@zorvy/signals";
import { BasedNode } from "../../common/BasedNode.ts";
import { serialize } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { OwnedNodes } from "../../common/OwnedNodes.ts";
import { AbstractNumbering } from "./AbstractNumbering.ts";
import { Numbering } from "./Numbering.ts";
import { NumberingBulletPicture } from "./NumberingBulletPicture.ts";

/** The lists of a document, and their definitions. */
@registerNodeType
export class DocNumbering extends BasedNode {
  static override _typeName: string | undefined = "DocNumbering";

  readonly nums = new OwnedNodes<number, Numbering>(
    this,
    () => Numbering,
    (list) => list.numId,
  );
  readonly abstractNums = new OwnedNodes<number, AbstractNumbering>(
    this,
    () => AbstractNumbering,
    (definition) => definition.abstractNumId,
  );
  readonly bulletPictures = new OwnedNodes<number, NumberingBulletPicture>(
    this,
    () => NumberingBulletPicture,
    (picture) => picture.numPicBulletId,
  );
  /**
   * These three fields must stay below the `OwnedNodes` fields, because initializers run in order
   * and read them.
   */
  @serialize readonly numsCollection = this.nums.collection;
  @serialize readonly abstractNumsCollection = this.abstractNums.collection;
  @serialize readonly bulletPicturesCollection = this.bulletPictures.collection;

  /**
   * A definition or picture that no list uses still counts as content.
   */
  get isEmpty(): boolean {
    return !this.nums.size && !this.abstractNums.size && !this.bulletPictures.size;
  }

  /** Returns the list with this id. An id of 0 means that a paragraph isn't in a list. */
  getNumById(id: number | undefined): Numbering | undefined {
    return id ? this.nums.get(id) : undefined;
  }
  addNumbering(list: Numbering): this {
    // A failed add is only logged, and the chain continues without an exception.
    if (!this.nums.add(list)) logger.error("numId is not defined but required", "model");
    return this;
  }
  removeNumbering(id: number | undefined): this {
    this.nums.remove(id);
    return this;
  }
  /** Returns an unused list id that is greater than `lowest`. */
  getNextNumId(lowest = 0): number {
    // Gaps aren't filled: ids 2 and 5 give 6. Without lists the result is 1, so 0 stays free.
    // Nothing is reserved, so add the list before asking again.
    return Math.max(lowest, ...this.nums.keys()) + 1;
  }

  getAbstractNumsById(id: number | undefined): AbstractNumbering | undefined {
    // Unlike for lists, 0 is a valid id here, so only `undefined` is excluded.
    return id === undefined ? undefined : this.abstractNums.get(id);
  }
  addAbstractNumbering(definition: AbstractNumbering): this {
    if (!this.abstractNums.add(definition)) logger.error("abstractNumId is not defined but required", "model");
    return this;
  }
  removeAbstractNumbering(id: number | undefined): this {
    this.abstractNums.remove(id);
    return this;
  }
  getNextAbstractNumId(lowest = -1): number {
    // The default of -1 makes 0 the first id.
    return Math.max(lowest, ...this.abstractNums.keys()) + 1;
  }

  getBulletPictures(id: number | undefined): NumberingBulletPicture | undefined {
    return id === undefined ? undefined : this.bulletPictures.get(id);
  }
  addBulletPictures(picture: NumberingBulletPicture): this {
    if (!this.bulletPictures.add(picture)) {
      logger.error("numPicBulletId is not defined but required, but bulletPicture is not supported, so np", "model");
    }
    return this;
  }
  removeBulletPictures(id: number | undefined): this {
    this.bulletPictures.remove(id);
    return this;
  }
}
