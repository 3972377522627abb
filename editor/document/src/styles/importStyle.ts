import { builtinDefaultStyles, type StyleClass, type StyleDefinition, type StyleKind } from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";
import { ensureUniqueStyle } from "./ensureUniqueStyle.ts";

/**
 * Returns the document's style with an id or name, within a command. If there is none, adds it and the styles that it
 * is based on from `definitions`. Ids differ between files, so a style of the same name counts as the same style.
 */
export function importStyle(
  kind: StyleKind,
  key: string,
  definitions: readonly StyleDefinition[] = builtinDefaultStyles,
): StyleClass | undefined {
  const { styles } = commandManager.document;
  const known = [...definitions, ...builtinDefaultStyles].filter(({ type }) => type === kind);
  const definition = known.find(({ styleId, name }) => styleId === key || name.toLowerCase() === key.toLowerCase());
  if (!definition) return styles.find(key, kind);
  return (
    styles.find(definition.name, kind) ??
    styles.find(definition.styleId, kind) ??
    ensureUniqueStyle(definition, (other) => importStyle(kind, other, known)?.styleId)
  );
}
