import { field } from "../../common/fields.ts";
import { BorderSet } from "../properties/BorderSet.ts";
import { SectionBordersIdentity } from "./identities.ts";

/** The border around the pages of a section. */
@SectionBordersIdentity.identifyAndRegister
export class SectionBorders extends BorderSet {
  /** Which pages have it. */
  @field accessor display = "allPages";
  /** Whether its distance counts from the page's edge or from the text. */
  @field accessor offsetFrom = "page";
  /** Whether it lies in front of the text or behind it. */
  @field accessor zOrder = "front";
}
