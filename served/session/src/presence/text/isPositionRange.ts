import type { PositionRange } from "@zorvy/document-editor/editing";
import { CursorDirection } from "@zorvy/zizove";

/** Whether a received value is a well-formed range of text. Its nodes may not exist here. */
export function isPositionRange(value: unknown): value is PositionRange {
  return Array.isArray(value) && value.length === 2 && value.every(isPosition);
}

function isPosition(value: unknown): boolean {
  if (!Array.isArray(value)) return false;
  const [id, index, direction] = value;
  const isPlace = typeof id === "string" && Number.isSafeInteger(index) && index >= 0;
  return isPlace && Object.values(CursorDirection).includes(direction);
}
