import type { NodeRef, TreeInstruction } from "@zorvy/document-editor/editing";
import type { EditEvent, EventManager } from "@zorvy/egwalker";
import { groupBy } from "@zorvy/utils";
import { updatedFields } from "./replica/FieldRenewals.ts";

/** Fields that have to be updated once more, and the user's event that has updated them. */
export interface MixedFields {
  readonly event: string;
  readonly fields: readonly NodeRef[];
}

/**
 * Knows which fields the user has updated at the same moment as others. Each page had other headings then, and what they have written stands
 * side by side. Whoever comes later to the server updates them once more: that is one page, and it knows the edits of both.
 */
export class FieldUpdates {
  /** By the field: the user's last event that has updated it, until the server has stored that. */
  readonly #own = new Map<NodeRef, string>();

  constructor(private readonly events: EventManager<TreeInstruction, never>) {}

  /** Has to be told of each event of the user. */
  note(event: EditEvent<TreeInstruction>): void {
    for (const field of this.#updatedBy(event)) this.#own.set(field, event.id);
  }

  /** The server has stored these events. What comes from others now is later. */
  confirm(ids: readonly string[]): void {
    for (const [field, event] of this.#own) if (ids.includes(event)) this.#own.delete(field);
  }

  findMixed(): MixedFields[] {
    if (!this.#own.size) return [];
    const updates = this.events.events.map((event) => [event.id, this.#updatedBy(event)] as const);
    const isMixed = ([field, own]: [NodeRef, string]) =>
      updates.some(([id, fields]) => fields.includes(field) && !this.#areInOrder(id, own));
    const mixed = groupBy([...this.#own].filter(isMixed), ([, event]) => event);
    return Array.from(mixed, ([event, own]) => ({ event, fields: own.map(([field]) => field) }));
  }

  #areInOrder(first: string, second: string): boolean {
    return this.events.isKnownTo(first, second) || this.events.isKnownTo(second, first);
  }

  #updatedBy(event: EditEvent<TreeInstruction> | undefined): NodeRef[] {
    const { undoOf, ops = [] } = event ?? {};
    if (undoOf !== undefined) return this.#updatedBy(this.events.get(undoOf));
    return updatedFields(ops);
  }
}
