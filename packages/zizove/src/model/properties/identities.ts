import { Identity } from "../../common/Identity.ts";
import type { BorderStyle } from "./BorderStyle.ts";
import type { Font } from "./Font.ts";
import type { PageBorderStyle } from "./PageBorderStyle.ts";
import type { ShadingStyle } from "./ShadingStyle.ts";
import type { UnderlineStyle } from "./UnderlineStyle.ts";

/** The kinds of property records that are shared by paragraphs, text, tables and pages. */
export const BorderStyleIdentity = new Identity<BorderStyle>("BorderStyle");
export const FontIdentity = new Identity<Font>("Font");
export const PageBorderStyleIdentity = new Identity<PageBorderStyle>("PageBorderStyle");
export const ShadingStyleIdentity = new Identity<ShadingStyle>("ShadingStyle");
export const UnderlineStyleIdentity = new Identity<UnderlineStyle>("UnderlineStyle");
