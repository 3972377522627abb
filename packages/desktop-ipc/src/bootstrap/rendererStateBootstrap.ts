import { isPlainObject, toVError, VError } from "@zorvy/utils";

const SWITCH = "--zorvy-renderer-state-bootstrap=";
const MAX_SIZE = 16_384;

/**
 * Returns the command-line switch with the initial state of a new window. Throws if the state isn't valid JSON or is
 * too long.
 */
export function rendererStateBootstrap(state: object): string {
  const text = SWITCH + encodeURIComponent(toJson(state));
  if (text.length > MAX_SIZE) {
    throw new VError("Renderer state bootstrap exceeds the size limit", {
      additional: { size: text.length, maxSize: MAX_SIZE },
    });
  }
  return text;
}

/** Returns the initial state from a window's arguments, or an empty object if it is missing or malformed. */
export function readRendererStateBootstrap(pageArguments: readonly string[]): Record<string, unknown> {
  const text = pageArguments.find((argument) => argument.startsWith(SWITCH));
  if (text === undefined || text.length > MAX_SIZE) return {};
  try {
    const state: unknown = JSON.parse(decodeURIComponent(text.slice(SWITCH.length)));
    return isPlainObject(state) ? state : {};
  } catch {
    return {};
  }
}

function toJson(state: object): string {
  try {
    return JSON.stringify(state);
  } catch (error) {
    throw toVError(error, "Renderer state bootstrap is not serializable");
  }
}
