/*
 * Creates the `Identity` constants for the property objects of a section, each from a type name.
 * The classes are imported as types, so this module doesn't load them at run time and adds no
 * import cycles.
 */
import { Identity } from "../../common/Identity.ts";
import type { SectionBorders } from "./SectionBorders.ts";
import type { SectionColumns } from "./SectionColumns.ts";
import type { SectionMargins } from "./SectionMargins.ts";
import type { SectionReference } from "./SectionReference.ts";
import type { SectionSize } from "./SectionSize.ts";

export const SectionBordersIdentity = new Identity<SectionBorders>("SectionBorders");
export const SectionMarginsIdentity = new Identity<SectionMargins>("SectionMargins");
export const SectionSizeIdentity = new Identity<SectionSize>("SectionSize");
export const SectionColumnsIdentity = new Identity<SectionColumns>("SectionColumns");
export const SectionReferenceIdentity = new Identity<SectionReference>("SectionReference");
