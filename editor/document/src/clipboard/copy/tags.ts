/*
 * Builds markup strings from plain records: values become CSS declarations or attributes, and
 * these become tags.
 */
import { pixelsToPoints } from "@zorvy/graphics";
import { escapeXml, roundToStep } from "@zorvy/utils";

/** Attributes or CSS properties. Those without a value are omitted. */
export type TagValues = Record<string, string | number | false | undefined>;

export function cssPoints(pixels: number): string {
  return `${roundToStep(pixelsToPoints(pixels), 0.01)}pt`;
}

/**
 * Omits every falsy value, including 0. The string "0pt" from cssPoints is kept.
 */
export function cssDeclarations(values: TagValues): string {
  return Object.entries(values)
    .flatMap(([property, value]) => (value ? `${property}:${value}` : []))
    .join(";");
}

/** Converts names from camel case to `data-` attributes. */
export function dataAttributes(values: TagValues): TagValues {
  // For example, wrapType becomes data-wrap-type.
  const nameOf = (key: string) => `data-${key.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`)}`;
  return Object.fromEntries(Object.entries(values).map(([key, value]) => [nameOf(key), value]));
}

/**
 * Unlike in cssDeclarations, 0 and empty strings are written here. Values are escaped, so callers
 * pass them raw.
 */
export function openingTag(tag: string, attributes: TagValues): string {
  const written = Object.entries(attributes).flatMap(([name, value]) =>
    value === undefined || value === false ? [] : ` ${name}="${escapeXml(String(value))}"`,
  );
  return `<${tag}${written.join("")}>`;
}

/**
 * The content is inserted as it is, so text must already be escaped.
 */
export function element(tag: string, attributes: TagValues, content: string): string {
  return `${openingTag(tag, attributes)}${content}</${tag}>`;
}
