import { nodeField } from "../../common/fields.ts";
import { RootRelationships } from "../relationships/RootRelationships.ts";
import { LocalRootNode } from "./LocalRootNode.ts";

/** The root of content that files keep in a part of its own, with relationships of its own. */
export abstract class PartRootNode extends LocalRootNode {
  @nodeField(() => RootRelationships, { keepsNode: true }) accessor rels: RootRelationships = new RootRelationships();

  override get currentRels(): RootRelationships {
    return this.rels;
  }
}
