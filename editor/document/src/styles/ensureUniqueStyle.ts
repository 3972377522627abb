import { buildStyleGraph, type StyleClass, type StyleDefinition } from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";
import { edit } from "../editing/TrackingSwitch.ts";

/**
 * The document's style of a definition's name and type, within a command. One that it lacks is added, and where its name or its id
 * means another style there, with a number behind both.
 */
export function ensureUniqueStyle(definition: StyleDefinition): StyleClass {
  const { document } = commandManager;
  const { present, name, styleId } = lookUp(definition);
  if (present) return present;
  const { basedOn, next, link, ...rest } = definition;
  const idOf = (key: string | undefined) => document.styles.find(key)?.styleId ?? key;
  const style = buildStyleGraph([{ ...rest, name, styleId }]).get(styleId)!;
  style.update({ basedOn: idOf(basedOn), next: idOf(next), link: idOf(link) });
  edit().setNodeAsProperty(document, style, ["styles", "collection", styleId]);
  return document.styles.getById(styleId)!;
}

/** The style that `ensureUniqueStyle` would return, if the document has it. */
export function findUniqueStyle(definition: StyleDefinition): StyleClass | undefined {
  return lookUp(definition).present;
}

function lookUp(definition: StyleDefinition): { present?: StyleClass; name: string; styleId: string } {
  const { styles } = commandManager.document;
  for (let attempt = 0; ; attempt++) {
    const name = attempt ? `${definition.name} (${attempt})` : definition.name;
    const styleId = attempt ? `${definition.styleId}_${attempt}` : definition.styleId;
    const named = styles.find(name);
    if (named?.type === definition.type) return { present: named, name, styleId };
    if (!named && !styles.getById(styleId)) return { name, styleId };
  }
}
