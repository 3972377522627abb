/*
 * Converts latent styles between their XML elements and plain data. Reading copies the members of
 * an element, moves the known attributes out of the copy, and keeps what is left as `unsupported`;
 * writing puts both together again. The defaults have other names in XML than in the model, so
 * `DEFAULT_ATTRIBUTES` maps them in both directions. Values of the defaults are written only where
 * they differ from `latentStyleDefaults`, but an exception writes every value that it has.
 */
import { ensureIdented, get, type Typed } from "@zorvy/xsd-types";

/** The latent values of styles: how they appear in lists of styles if the document doesn't define them. */
export interface LatentStyleDefaults {
  /**
   * Read and written like the other defaults; it is not derived from the number of exceptions.
   */
  count: number;
  locked: boolean;
  qFormat: boolean;
  semiHidden: boolean;
  uiPriority: number;
  unhideWhenUsed: boolean;
}

/** The values if the document doesn't set any. */
export const latentStyleDefaults: Readonly<LatentStyleDefaults> = {
  count: 20,
  locked: false,
  qFormat: false,
  semiHidden: false,
  uiPriority: 99,
  unhideWhenUsed: false,
};

/**
 * The `satisfies` clause makes the compiler demand an attribute name for each new member of
 * `LatentStyleDefaults`, and reading and writing then handle it without further changes.
 */
const DEFAULT_ATTRIBUTES = {
  count: "count",
  locked: "defLockedState",
  qFormat: "defQFormat",
  semiHidden: "defSemiHidden",
  uiPriority: "defUIPriority",
  unhideWhenUsed: "defUnhideWhenUsed",
} as const satisfies Record<keyof LatentStyleDefaults, string>;

const DEFAULT_KEYS = Object.keys(DEFAULT_ATTRIBUTES) as (keyof LatentStyleDefaults)[];
const EXCEPTION_KEYS = ["name", "locked", "uiPriority", "semiHidden", "unhideWhenUsed", "qFormat"] as const;

/** A built-in style with other latent values than the defaults. */
export interface LatentStyleData {
  name?: string;
  locked?: boolean;
  uiPriority?: number;
  semiHidden?: boolean;
  unhideWhenUsed?: boolean;
  qFormat?: boolean;
  /** Unknown attributes. */
  unsupported?: Record<string, unknown>;
}

export interface LatentStylesData {
  defaults: LatentStyleDefaults;
  exceptions: Iterable<LatentStyleData>;
  unsupported?: Record<string, unknown>;
}

export function readLatentStyleDefaults(element: Typed<"w:CT_LatentStyles">): Omit<LatentStylesData, "exceptions"> {
  const defaults: Record<string, unknown> = { ...latentStyleDefaults };
  const unsupported = membersOf(element);
  for (const key of DEFAULT_KEYS) {
    const attribute = DEFAULT_ATTRIBUTES[key];
    // `??` replaces only a missing value, so an explicit `false` or 0 in the element is kept.
    defaults[key] = unsupported[attribute] ?? defaults[key];
    // Deletes from the copy that `membersOf` made, so the element itself stays intact.
    delete unsupported[attribute];
  }
  return { defaults: defaults as unknown as LatentStyleDefaults, unsupported };
}

export function readLatentStyle(element: Typed<"w:CT_LsdException">): LatentStyleData {
  const unsupported = membersOf(element);
  const style: Record<string, unknown> = { unsupported };
  for (const key of EXCEPTION_KEYS) {
    // A value that is not set is left out rather than filled with a default, so that it can still
    // be told apart from one that was set.
    if (unsupported[key] !== undefined) style[key] = unsupported[key];
    delete unsupported[key];
  }
  return style;
}

export function writeLatentStyle(style: LatentStyleData): Typed<"w:CT_LsdException"> {
  const element: Record<string, unknown> = { ...style.unsupported };
  // Known values are assigned after the unknown attributes and win if both have the same key.
  for (const key of EXCEPTION_KEYS) if (style[key] !== undefined) element[key] = style[key];
  return ensureIdented(element, get("w:CT_LsdException"), "lsdException");
}

/** Returns the element with all latent styles, or `undefined` if it would only contain default values. */
export function writeLatentStyles(styles: LatentStylesData): Typed<"w:CT_LatentStyles"> | undefined {
  const { defaults, unsupported } = styles;
  const children = Array.from(styles.exceptions, writeLatentStyle);
  const attributes: Record<string, unknown> = {};
  for (const key of DEFAULT_KEYS) {
    if (defaults[key] !== latentStyleDefaults[key]) attributes[DEFAULT_ATTRIBUTES[key]] = defaults[key];
  }
  // Unknown attributes are not considered here, so they are lost if there is no exception and no
  // differing default to go with them.
  if (!children.length && !Object.keys(attributes).length) return undefined;
  return ensureIdented({ ...unsupported, ...attributes, children }, get("w:CT_LatentStyles"), "latentStyles");
}

/**
 * Leaves out the `__` members that identify an element and its child lists, so that only
 * attributes can end up in `unsupported`. The result is a new object that callers may change.
 */
function membersOf(element: object): Record<string, unknown> {
  return Object.fromEntries(
    Object.entries(element).filter(([key]) => !key.startsWith("__") && key !== "children" && key !== "content"),
  );
}
