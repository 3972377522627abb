import { buildStyleGraph, type StyleClass, type StyleDefinition } from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";
import { edit } from "../editing/TrackingSwitch.ts";

/**
 * Returns the document's style with the name and type of `definition`, within a command. If there is none, adds it. If
 * a different style already uses its name or id, the new one gets a number after both. `idOf` finds the styles that
 * `definition` refers to.
 */
export function ensureUniqueStyle(
  definition: StyleDefinition,
  idOf = (key: string) => commandManager.document.styles.find(key, definition.type)?.styleId,
): StyleClass {
  const { document } = commandManager;
  const { present, name, styleId } = lookUp(definition);
  if (present) return present;
  const { basedOn, next, link, ...rest } = definition;
  const referTo = (key: string | undefined) => key && (key === definition.styleId ? styleId : idOf(key));
  const references = { basedOn: referTo(basedOn), next: referTo(next) };
  const style = buildStyleGraph([{ ...rest, name, styleId, default: undefined }]).get(styleId)!;
  edit().setNodeAsProperty(document, style.update(references), ["styles", "collection", styleId]);
  return document.styles.getById(styleId)!;
}

/** Returns the style that `ensureUniqueStyle` would return, or `undefined` if it would add one. */
export function findUniqueStyle(definition: StyleDefinition): StyleClass | undefined {
  return lookUp(definition).present;
}

function lookUp(definition: StyleDefinition): { present?: StyleClass; name: string; styleId: string } {
  const { styles } = commandManager.document;
  for (let attempt = 0; ; attempt++) {
    const name = attempt ? `${definition.name} (${attempt})` : definition.name;
    const styleId = attempt ? `${definition.styleId}_${attempt}` : definition.styleId;
    const present = styles.find(name, definition.type);
    if (present) return { present, name, styleId };
    if (!styles.find(name) && !styles.getById(styleId)) return { name, styleId };
  }
}
