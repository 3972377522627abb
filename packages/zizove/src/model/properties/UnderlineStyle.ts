import { field, hasType } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { Color } from "./Color.ts";

/** The underline of a run, with its colour. */
@registerNodeType
export class UnderlineStyle extends Color {
  static override _typeName: string | undefined = "UnderlineStyle";

  /** The kind of line, as in files: "single", "wave" and others. */
  @field @hasType("string") accessor val: string | undefined;
}
