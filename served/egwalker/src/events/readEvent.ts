/*
 * Checks the shape of an unknown value and builds a new event from the members it knows. A
 * malformed `frontier`, `undoOf` or `ops` rejects the whole event, while a wrong `actionName` is
 * dropped and a flag other than `true` doesn't count.
 */
import { isPlainObject } from "@zorvy/utils";
import type { EditEvent, Op } from "./EditEvent.ts";
import { isValidEventId } from "./eventIds.ts";

/** Returns a received value as an event, without unknown members, or `undefined` if it isn't a valid event. */
export function readEvent<EventOp extends Op>(value: unknown): EditEvent<EventOp> | undefined {
  if (!isPlainObject(value)) return undefined;
  const { id, frontier, undoable, actionName, undoOf, ops, sideEffect } = value;
  // The order matters: `isValidEventId` gets `frontier` only once it is known to be a list of
  // strings.
  if (!isListOf(frontier, isText) || !isValidEventId(id, frontier)) return undefined;
  if (!(undoOf === undefined || isText(undoOf)) || !(ops === undefined || isListOf(ops, Array.isArray)))
    return undefined;
  return {
    id,
    frontier,
    undoable: undoable === true,
    ...(isText(actionName) && { actionName }),
    ...(undoOf !== undefined && { undoOf }),
    ...(ops !== undefined && { ops: ops as unknown as EventOp[] }),
    ...(sideEffect === true && { sideEffect }),
  };
}

function isText(value: unknown): value is string {
  return typeof value === "string";
}

function isListOf<Member>(value: unknown, test: (member: unknown) => member is Member): value is Member[] {
  return Array.isArray(value) && value.every(test);
}
