import { ObservableSkipMap } from "@zorvy/signals";
import { BasedNode } from "../../common/BasedNode.ts";
import { collection } from "../../common/Collection.ts";
import { serialize, toNode } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { Relationship } from "./Relationship.ts";

/** The relationships of one part of the file, in the order of their ids. */
@registerNodeType
export class RootRelationships extends BasedNode {
  static override _typeName: string | undefined = "RootRelationships";

  readonly value = new ObservableSkipMap<string, Relationship>();

  /** The relationships by id, as snapshots write and read them. */
  @serialize readonly collection = collection<string, Relationship>({
    get: (id) => this.value.get(id),
    has: (id) => this.value.has(id),
    entries: () => this.value.entries(),
    set: (_, relationship) => this.add(toNode(relationship, Relationship) as Relationship),
    remove: (id) => this.remove(id),
  });

  get(id: string | undefined): Relationship | undefined {
    return id ? this.value.get(id) : undefined;
  }

  /** Takes a relationship in; it replaces the one with its id. */
  add(relationship: Relationship): this {
    const { id } = relationship;
    const previous = this.value.get(id);
    this.value.set(id, relationship.setBase(this));
    if (previous !== relationship) previous?.destroy();
    return this;
  }

  /** Ends a relationship and what it leads to. */
  remove(id: string | undefined): this {
    const relationship = this.get(id);
    if (!relationship) return this;
    this.value.delete(relationship.id);
    relationship.destroy();
    this.markChanged();
    return this;
  }
}
