import { field } from "../../common/fields.ts";
import { Color } from "./Color.ts";
import { UnderlineStyleIdentity } from "./identities.ts";

/** The underline of a run, with its colour. */
@UnderlineStyleIdentity.identifyAndRegister
export class UnderlineStyle extends Color {
  /** The kind of line as files name it, "single" or "wave". */
  @field accessor val: string | undefined;
}
