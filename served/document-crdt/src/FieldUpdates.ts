import { type NodeRef, type TreeInstruction, TreeOp } from "@zorvy/document-editor/editing";
import { type EditEvent, type EventManager, pageOf } from "@zorvy/egwalker";
import { groupBy } from "@zorvy/utils";
import { opsOf } from "./opsOf.ts";
import type { DocumentReplica } from "./replica/DocumentReplica.ts";
import { findFieldUpdates } from "./replica/findFieldUpdates.ts";

/** Fields that have to be updated once more, and the user's event that has updated them. */
export interface MixedFields {
  readonly event: string;
  readonly fields: readonly NodeRef[];
  /** Those in which others have written what the user hasn't. */
  readonly extended?: readonly NodeRef[];
}

/**
 * Knows which fields the user has updated at the same moment as others. Each page had other headings then, and what they have written stands
 * side by side. Whoever comes later to the server updates them once more: that is one page, and it knows the edits of both.
 */
export class FieldUpdates {
  /** By the field: the user's last event that has updated it, until the server has stored that. */
  readonly #own = new Map<NodeRef, string>();

  constructor(
    private readonly events: EventManager<TreeInstruction, never>,
    private readonly replica: DocumentReplica,
  ) {}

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
    const mixed = [...this.#own].flatMap(([field, own]) => {
      const others = this.events.events.filter(
        (event) => this.#isChanging(event, field) && !this.#areInOrder(event.id, own),
      );
      const written = this.#writtenBy(this.events.get(own), field);
      const isExtended = others.some((other) => this.#writtenBy(other, field).some((id) => !written.includes(id)));
      return others.length ? [{ field, own, isExtended }] : [];
    });
    const updates = groupBy(mixed, ({ own }) => own);
    return Array.from(updates, ([event, parts]) => ({
      event,
      fields: parts.map(({ field }) => field),
      extended: parts.filter(({ isExtended }) => isExtended).map(({ field }) => field),
    }));
  }

  /**
   * Returns the fields of which these events have changed what they are to show, as far as others have updated them since. What these have written
   * stays when the user undoes that, or does it again, and has to follow.
   */
  findOutdated(ids: readonly string[]): NodeRef[] {
    const isUpdatedAfter = (own: string, field: NodeRef) =>
      this.events.events.some(
        ({ id, ops = [] }) =>
          pageOf(id) !== pageOf(own) &&
          [...findFieldUpdates(ops).values()].includes(field) &&
          this.events.isKnownTo(own, id) &&
          !this.events.isUndone(id),
      );
    return ids.flatMap((own) => {
      const ops = opsOf(this.events, this.events.get(own));
      const changed = new Set(ops.flatMap(([op, id]) => (op === TreeOp.Update ? id : [])));
      return [...findFieldUpdates(ops).values()].filter((field) => changed.has(field) && isUpdatedAfter(own, field));
    });
  }

  #areInOrder(first: string, second: string): boolean {
    return this.events.isKnownTo(first, second) || this.events.isKnownTo(second, first);
  }

  /**
   * An update leaves the lines alone that are right. Others who don't know of it may have deleted some of them. What they have put in the place of
   * words there stays.
   */
  #isChanging(event: EditEvent<TreeInstruction>, field: NodeRef): boolean {
    const { results } = this.replica;
    const ops = opsOf(this.events, event);
    const isReplaced = (previous: NodeRef | undefined) =>
      ops.some(([op, target]) => op === TreeOp.Insert && target === previous);
    const isShortening = (edit: TreeInstruction) =>
      edit[0] === TreeOp.Delete && results.fieldOf(edit[1]) === field && !isReplaced(edit[2]);
    return this.#updatedBy(event).includes(field) || ops.some(isShortening);
  }

  #writtenBy(event: EditEvent<TreeInstruction> | undefined, field: NodeRef): NodeRef[] {
    const { results } = this.replica;
    return opsOf(this.events, event).flatMap((instruction) =>
      instruction[0] === TreeOp.Insert && results.fieldOf(instruction[2]._id) === field ? instruction[2]._id : [],
    );
  }

  #updatedBy(event: EditEvent<TreeInstruction>): NodeRef[] {
    return [...findFieldUpdates(opsOf(this.events, event)).values()];
  }
}
