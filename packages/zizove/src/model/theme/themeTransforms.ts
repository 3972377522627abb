/*
 * Converts the theme of a document between its typed XML form and the model, in both directions.
 * Reading splits off the name and the colour scheme and keeps the remaining content as
 * `unsupported`, which writing merges back in. The `notations` table drives both directions for
 * single colours: an element name selects the class on reading, and the class selects the element
 * name on writing.
 */
import { logger } from "@zorvy/signals";
import type { Typed, TypedElement } from "@zorvy/xsd-types";
import type { Snapshot } from "../../common/SnapshotOptions.ts";
import { unsimplify } from "../../elements/simplify.ts";
import { ColorScheme } from "./ColorScheme.ts";
import {
  type ColorValue,
  HslColorValue,
  PresetColorValue,
  SchemeColorValue,
  ScrgbColorValue,
  SrgbColorValue,
  SystemColorValue,
} from "./ColorValue.ts";
import { DocumentTheme } from "./DocumentTheme.ts";

/** The notations of colours by their element names. */
const notations: readonly (readonly [string, new () => ColorValue])[] = [
  ["srgbClr", SrgbColorValue],
  ["scrgbClr", ScrgbColorValue],
  ["sysClr", SystemColorValue],
  ["prstClr", PresetColorValue],
  ["hslClr", HslColorValue],
  ["schemeClr", SchemeColorValue],
];

export function readTheme({ name, themeElements, ...rest }: Typed<"a:CT_OfficeStyleSheet">): DocumentTheme {
  // A theme without `themeElements` gets an empty typed element here, so that the destructuring
  // works and `others` still carries its type and tag.
  const { clrScheme, ...others } = themeElements ?? { __type: "a:CT_BaseStyles", __tag: "themeElements" };
  const theme = DocumentTheme.new({ name, unsupported: { ...rest, themeElements: others } });
  if (clrScheme) theme.colorScheme = readColorScheme(clrScheme);
  return theme;
}

export function writeTheme({ name, colorScheme, unsupported }: DocumentTheme): Typed<"a:CT_OfficeStyleSheet"> {
  const themeElements = { ...unsupported.themeElements, clrScheme: writeColorScheme(colorScheme) };
  return unsimplify({ unsupported, name, themeElements }, "a:CT_OfficeStyleSheet", "theme");
}

function readColorScheme({ name, ...members }: Typed<"a:CT_ColorScheme">): ColorScheme {
  const scheme = ColorScheme.new({ name });
  const unsupported: Snapshot = {};
  for (const [key, member] of Object.entries(members as Snapshot)) {
    // Slots are recognised by the type of the member, not by a list of names, so the key itself
    // becomes the slot name.
    if (member?.__type === "a:CT_Color") scheme.setColor(key, readColorValue(member));
    else unsupported[key] = member;
  }
  scheme.unsupported = unsupported;
  return scheme;
}

function writeColorScheme({ name, colors, unsupported }: ColorScheme): TypedElement {
  const slots = Object.fromEntries(Array.from(colors, ([slot, color]) => [slot, writeColorValue(color)]));
  return unsimplify({ unsupported, name, ...slots }, "a:CT_ColorScheme", "clrScheme");
}

/** Reads the colour in an element, in any notation. */
export function readColorValue(holder: TypedElement): ColorValue {
  for (const [name, Class] of notations) if (holder[name]) return new Class().update(holder[name] as Snapshot);
  logger.warn("Unsupported color value", "model", { additional: { holder } });
  return new SrgbColorValue();
}

/** Returns the plain values for the element of a colour. */
function writeColorValue(color: ColorValue): Snapshot {
  // The `!` relies on each concrete colour class being listed in `notations`: a class that isn't
  // there would make this destructuring throw.
  const [name] = notations.find(([, Class]) => color instanceof Class)!;
  // The type name is left out because the key already tells the notation. Values of the model come
  // last, so they win over unsupported ones with the same key.
  return { [name]: { ...color.unsupported, ...color.data({ withTypeName: false }) } };
}
