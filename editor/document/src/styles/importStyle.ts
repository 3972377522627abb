import { builtinDefaultStyles, type StyleClass, type StyleDefinition, type StyleKind } from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";
import { ensureUniqueStyle } from "./ensureUniqueStyle.ts";

/**
 * The document's style of a kind with an id or a name, within a command. One that it lacks is brought in from the
 * definitions, after those that it builds on. Files name their styles as they like, so a style of the same name counts
 * as the same style.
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
