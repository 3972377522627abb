import { registerNodeType } from "../../common/nodeTypes.ts";
import { RootRelationships } from "./RootRelationships.ts";

/** The relationships of the document's main part. */
@registerNodeType
export class DocRelationships extends RootRelationships {
  static override _typeName: string | undefined = "DocRelationships";
}
