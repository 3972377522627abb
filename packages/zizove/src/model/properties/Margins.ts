import { BasedNode } from "../../common/BasedNode.ts";
import { field } from "../../common/fields.ts";

/** Distances on the four sides of something, in pixels. */
export abstract class Margins extends BasedNode {
  @field accessor left = 0;
  @field accessor top = 0;
  @field accessor right = 0;
  @field accessor bottom = 0;
}
