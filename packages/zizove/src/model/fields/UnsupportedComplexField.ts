import { field, hasType } from "../../common/fields.ts";
import { UnsupportedComplexFieldIdentity } from "../../common/identities.ts";
import { FieldLockNode } from "./FieldLockNode.ts";
import { readFormField } from "./readFormField.ts";

/** A field that the program can't calculate. Its last result can be edited, and its instruction is kept unchanged. */
@UnsupportedComplexFieldIdentity.identifyAndRegister
export class UnsupportedComplexField extends FieldLockNode {
  @field @hasType(["string"]) override accessor instrText: readonly string[] = [];

  override get isAtomic(): boolean {
    return readFormField(this.unsupported) !== undefined;
  }
}
