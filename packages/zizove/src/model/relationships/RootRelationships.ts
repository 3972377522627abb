import { BasedNode } from "../../common/BasedNode.ts";
import { serialize } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { OwnedNodes } from "../../common/OwnedNodes.ts";
import { Relationship } from "./Relationship.ts";

/** The relationships of a part of the file, sorted by id. */
@registerNodeType
export class RootRelationships extends BasedNode {
  static override _typeName: string | undefined = "RootRelationships";

  readonly value = new OwnedNodes<string, Relationship>(
    this,
    () => Relationship,
    (relationship) => relationship.id,
  );
  @serialize readonly collection = this.value.collection;

  get(id: string | undefined): Relationship | undefined {
    return id ? this.value.get(id) : undefined;
  }

  /** Adds a relationship. Replaces an existing one with the same id. */
  add(relationship: Relationship): this {
    this.value.add(relationship);
    return this;
  }

  /** Removes a relationship and destroys its content. */
  remove(id: string | undefined): this {
    this.value.remove(id);
    return this;
  }
}
