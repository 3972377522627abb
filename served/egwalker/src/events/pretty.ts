/*
 * Turns events into forms for error reports and for reading in a console. `prettyEvents` picks
 * members by name, so that anything it doesn't list, such as `undoOf`, is left out too.
 * `printEvent` writes the ops as branches of a tree and formats their parts with `printPart`.
 */
import type { EditEvent } from "./EditEvent.ts";

/** Returns events without their ops, which contain the user's text. */
export function prettyEvents(events: Iterable<EditEvent>) {
  return Array.from(events, ({ id, frontier, undoable, name, actionName }) => ({
    id,
    frontier: [...frontier],
    undoable,
    name,
    actionName,
  }));
}

const [RESET, EMPH, YELLOW, CYAN] = ["\u001B[0m", "\u001B[1m", "\u001B[33m", "\u001B[36m"];

/** Returns an event with its ops as several lines, for debugging in a console. */
export function printEvent({ id, frontier, undoable, actionName, undoOf, ops = [] }: EditEvent): string {
  const parents = frontier.map((parent) => `${YELLOW}${parent}${RESET}`).join(", ");
  return [
    `\n${EMPH}Event${RESET} id: ${CYAN}${id}${RESET}, `,
    undoOf === undefined ? "" : `undoOf: ${CYAN}${undoOf}${RESET}, `,
    `actionName: ${CYAN}${actionName}${RESET}, frontier: [${parents}], undoable: ${undoable}\n`,
    ...ops.map((op, at) => `${at < ops.length - 1 ? "├" : "└"}── ${op.map(printPart).join(", ")}\n`),
  ].join("");
}

function printPart(part: unknown): unknown {
  if (typeof part !== "object" || part === null) return part;
  const json = JSON.stringify(part, (key, value) => {
    if (key === "unsupported") return undefined;
    // `JSON.stringify` passes the outermost value with an empty key, so a node nested in another
    // object is written out with its members.
    const isNode = key === "" && value?._typeName !== undefined && value._id !== undefined;
    return isNode ? `${value._typeName} (${value._id})` : value;
  });
  // For example, {a:[1,2]} becomes { a:[ 1, 2 ] }.
  return json.replaceAll('"', "").replace(/[{[,]/g, "$& ").replace(/[}\]]/g, " $&");
}
