import { BasedNode } from "../../common/BasedNode.ts";
import { serialize } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { OwnedNodes } from "../../common/OwnedNodes.ts";
import { Relationship } from "./Relationship.ts";

/** The relationships of one part of the file, in the order of their ids. */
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

  /** Takes a relationship in; it replaces the one with its id. */
  add(relationship: Relationship): this {
    this.value.add(relationship);
    return this;
  }

  /** Ends a relationship and what it leads to. */
  remove(id: string | undefined): this {
    this.value.remove(id);
    return this;
  }
}
