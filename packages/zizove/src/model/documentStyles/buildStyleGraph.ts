/*
 * Turns plain style definitions into style objects and checks their references on the way. The
 * definitions are sorted so that a base, next or linked style is built before the style that names
 * it, and each reference is then resolved and checked for its kind. The resolved styles serve
 * these checks alone: a new style gets the ids from its definition, not the objects. The result is
 * a new map in build order; `existing` is read but not changed.
 */
import { type Edge, topoSort, VError } from "@zorvy/utils";
import type { StyleClass, StyleKind } from "./StyleClass.ts";
import { ParagraphStyleClass, TableStyleClass, TextStyleClass } from "./styleClasses.ts";

/** The plain data of a style. */
export interface StyleDefinition {
  styleId: string;
  name: string;
  type: StyleKind;
  basedOn?: string;
  next?: string;
  link?: string;
  default?: boolean;
  qFormat?: boolean;
  autoRedefine?: boolean;
  uiPriority?: number;
  hidden?: boolean;
  semiHidden?: boolean;
  unhideWhenUsed?: boolean;
  ownStyles?: object;
}

type References = Partial<Record<"basedOn" | "next" | "link", StyleClass>>;

/**
 * Creates styles from definitions, each after the styles that it refers to. References to `existing` styles are
 * allowed, too. Throws if a referenced style is missing or of the wrong kind.
 */
export function buildStyleGraph(
  definitions: Iterable<StyleDefinition>,
  existing: ReadonlyMap<string, StyleClass> = new Map(),
): Map<string, StyleClass> {
  // If two definitions share an id, the later one replaces the earlier one.
  const byId = new Map(Array.from(definitions, (definition) => [definition.styleId, definition]));
  const edges: Edge<string>[] = [];
  for (const { styleId, basedOn, next, link } of byId.values()) {
    // An edge puts the referenced id before the referring one. A style that names itself, such as
    // a paragraph style that is its own `next`, would be a cycle, and ids outside the definitions
    // have no place in the sort, so neither gets an edge.
    for (const id of [basedOn, next, link]) if (id && id !== styleId && byId.has(id)) edges.push([id, styleId]);
  }

  const built = new Map<string, StyleClass>();
  const resolve = (id: string | undefined, referring: StyleDefinition) => {
    // A reference to the style itself can't be resolved yet, because the style is not in `built`
    // until after this call. It counts as no reference, so its kind isn't checked either.
    if (!id || id === referring.styleId) return undefined;
    const style = built.get(id) ?? existing.get(id);
    if (!style) throw new VError("Style '{id}' is not defined", { additional: { id } });
    return style;
  };
  for (const id of topoSort(byId.keys(), edges)) {
    const definition = byId.get(id)!;
    const style = build(definition, {
      basedOn: resolve(definition.basedOn, definition),
      next: resolve(definition.next, definition),
      link: resolve(definition.link, definition),
    });
    // List styles yield no object, so a reference to one from the definitions fails as not defined
    // unless `existing` has that id.
    if (style) built.set(id, style);
  }
  return built;
}

function build(definition: StyleDefinition, { basedOn, next, link }: References): StyleClass | undefined {
  switch (definition.type) {
    case "paragraph":
      assertKind(basedOn, "paragraph", "Base style must be paragraph style");
      assertKind(next, "paragraph", "Next style must be paragraph style");
      assertKind(link, "character", "Linked style must be text style");
      return ParagraphStyleClass.new({ ...definition });
    case "character":
      assertKind(basedOn, "character", "Base style must be text style");
      assertKind(link, "paragraph", "Linked style must be paragraph style");
      return TextStyleClass.new({ ...definition });
    case "table":
      assertKind(basedOn, "table", "Base style must be table style");
      return TableStyleClass.new({ ...definition });
    case "numbering":
      return undefined;
  }
}

function assertKind(style: StyleClass | undefined, kind: StyleKind, message: string): void {
  if (style && style.type !== kind) throw new VError(message);
}
