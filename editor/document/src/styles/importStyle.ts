import { buildStyleGraph, builtinDefaultStyles, type StyleClass, type StyleDefinition } from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";
import { edit } from "../editing/TrackingSwitch.ts";

/**
 * The document's style with an id or a name, within a command. One that it lacks is brought in from the definitions, after
 * those that it builds on. Files name their styles as they like, so a style of the same name counts as the same style.
 */
export function importStyle(
  key: string,
  definitions: readonly StyleDefinition[] = builtinDefaultStyles,
): StyleClass | undefined {
  const { document } = commandManager;
  const { styles } = document;
  const known = [...definitions, ...builtinDefaultStyles];
  const definition = known.find(({ styleId, name }) => styleId === key || name.toLowerCase() === key.toLowerCase());
  if (!definition) return styles.getById(key) ?? styles.find(key);
  const present = styles.find(definition.name) ?? styles.getById(definition.styleId);
  if (present) return present;

  const { styleId, basedOn, next, link, ...rest } = definition;
  const idOf = (other: string | undefined) => other && (other === styleId ? other : importStyle(other, known)?.styleId);
  const style = buildStyleGraph([{ ...rest, styleId, default: undefined }]).get(styleId)!;
  edit().setNodeAsProperty(document, style.update({ basedOn: idOf(basedOn), next: idOf(next), link }), [
    "styles",
    "collection",
    styleId,
  ]);
  return styles.getById(styleId);
}
