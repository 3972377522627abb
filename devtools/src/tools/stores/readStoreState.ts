import { type Member, membersOf, readWithoutSideEffects } from "@zorvy/signals/inspecting";
import { previewInline, previewTree } from "../../values/preview.ts";

const TREE_DEPTH = 3;
const MAX_TEXT_LENGTH = 20_000;

export interface StateRow {
  key: string;
  preview: string;
  /** Whether the preview leaves out a part of the value. */
  canExpand: boolean;
  derived: boolean;
  isMethod: boolean;
}

/**
 * Returns the members of a store: its state, sorted by name, and then its methods. For a getter that throws, the error
 * is the preview.
 */
export function readStoreState(store: object): StateRow[] {
  const rows = readWithoutSideEffects(() => membersOf(store).map(readMember));
  return rows.sort((first, second) => +first.isMethod - +second.isMethod || first.key.localeCompare(second.key));
}

/** Returns a member's value as formatted JSON. */
export function formatMember(store: object, key: string): string {
  return readWithoutSideEffects(() => {
    try {
      const text = JSON.stringify(previewTree(Reflect.get(store, key), TREE_DEPTH), null, 2);
      return text.length > MAX_TEXT_LENGTH ? `${text.slice(0, MAX_TEXT_LENGTH)}…` : text;
    } catch (error) {
      return errorText(error);
    }
  });
}

function readMember({ key, isComputed, read }: Member): StateRow {
  try {
    const value = read();
    const preview = previewInline(value, 2);
    const canExpand = typeof value === "object" && value !== null && !/(\{\}|\[\])$/.test(preview);
    return { key, preview, canExpand, derived: isComputed, isMethod: typeof value === "function" };
  } catch (error) {
    return { key, preview: errorText(error), canExpand: false, derived: isComputed, isMethod: false };
  }
}

function errorText(error: unknown): string {
  return `<error: ${error}>`;
}
