/*
 * Gives subclasses four optional sides, each holding a `BorderStyle` node, or `undefined` while
 * nothing has been set for it.
 */
import { BasedNode } from "../../common/BasedNode.ts";
import { nodeField } from "../../common/fields.ts";
import { BorderStyle } from "./BorderStyle.ts";

/** The borders on four sides. */
export abstract class BorderSet extends BasedNode {
  @nodeField(() => BorderStyle) accessor left: BorderStyle | undefined;
  @nodeField(() => BorderStyle) accessor top: BorderStyle | undefined;
  @nodeField(() => BorderStyle) accessor right: BorderStyle | undefined;
  @nodeField(() => BorderStyle) accessor bottom: BorderStyle | undefined;
}
