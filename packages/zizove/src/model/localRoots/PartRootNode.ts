import { nodeField } from "../../common/fields.ts";
import { RootRelationships } from "../relationships/RootRelationships.ts";
import { LocalRootNode } from "./LocalRootNode.ts";

/** The root of content that is stored in a separate part of the file, with its own relationships. */
export abstract class PartRootNode extends LocalRootNode {
  @nodeField(() => RootRelationships, { keepsNode: true }) accessor rels: RootRelationships = new RootRelationships();

  override get currentRels(): RootRelationships {
    return this.rels;
  }
}
